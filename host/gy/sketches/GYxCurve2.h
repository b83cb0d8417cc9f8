#pragma once

#include "host/gy/sketches/GYxPoint2.h"

#include <memory>

class KyGeCurve3d;

class GYxCurve2 : public GYxGeometry2 {
  OZE_PERSISTENT(GYxCurve2)

public:
  GYxCurve2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch, OzeRef<GYxPoint2> start,
            OzeRef<GYxPoint2> end);
  explicit GYxCurve2(OzeStream const* stream) : GYxGeometry2(stream) {}

  // Empty on a closed curve.
  OzeRef<GYxPoint2> GetStartPoint() const { return IsClosed() ? nullptr : m_start; }
  OzeRef<GYxPoint2> GetEndPoint() const { return IsClosed() ? nullptr : m_end; }
  virtual bool IsClosed() const { return false; }
  // Start and end, also those that a closed curve keeps for when it opens again. Either may be empty.
  std::pair<OzeRef<GYxPoint2>, OzeRef<GYxPoint2>> GetOwnPoints() const { return {m_start, m_end}; }
  void ReplaceStartPoint(OzeRef<GYxPoint2> const& point) { Change(m_start, point); }
  void ReplaceEndPoint(OzeRef<GYxPoint2> const& point) { Change(m_end, point); }
  virtual std::vector<OzeRef<GYxPoint2>> GetAllPointUses() const;

  // The curve in model space, from start to end. Null when it has lost a point or has no length.
  virtual std::unique_ptr<KyGeCurve3d> MakeKyGeCurve3d() const = 0;
  Links GetLinks() const override;
  void SetLinks(Links const& links) override;

protected:
  bool HasDistinctEnds() const;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPoint2> m_start;
  OzeRef<GYxPoint2> m_end;
};

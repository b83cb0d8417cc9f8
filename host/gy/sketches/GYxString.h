// Texts in a sketch. There are no fonts: a text is its letters, their height, and what places it.
//
//   point or curve -> positioning constraint -> text -> sketch
#pragma once

#include <optional>

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/sketches/GYxCurve2.h"
#include "host/gy/sketches/GYxSketchOccGeom.h"

class GYxString : public GYxState {
  OZE_PERSISTENT(GYxString)

public:
  // A document may hold others; such a text has no place.
  enum Placement : std::int32_t { kAtPoint = 0, kAlongCurve = 1, kInBox = 2 };

  // In model space: where its base line begins, and unit vectors along that and towards the top of the
  // letters.
  struct Frame {
    KyGePoint3d origin;
    KyGeVector3d along, up;
  };

  GYxString(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch, std::wstring text,
            double height, Placement placement = kAtPoint);
  explicit GYxString(OzeStream const* stream) : GYxState(stream) {}

  std::wstring const& GetText() const { return m_text; }
  void SetText(std::wstring const& text) { Change(m_text, text); }
  double GetHeight() const { return m_height; }
  void SetHeight(double height) { Change(m_height, height); }
  Placement PlacementKind() const { return m_placement; }
  OzeRef<GYxPlanarSketch> GetSketch() const { return m_sketch; }
  void SetSketch(OzeRef<GYxPlanarSketch> const& sketch) { m_sketch = sketch; }
  // None when what placed it is gone.
  std::optional<Frame> GetFrame() const;

  // Letters, height and the kind of placement; the target stays in its sketch.
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPlanarSketch> m_sketch;
  std::wstring m_text;
  double m_height = 0;
  Placement m_placement = kAtPoint;
};

// The text begins at the point, turned counter-clockwise from the sketch's x axis by the angle.
class GYxTextPointConstraint : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxTextPointConstraint)

public:
  GYxTextPointConstraint(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPoint2> point, OzeRef<GYxString> text,
                         double angle = 0);
  explicit GYxTextPointConstraint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  OzeRef<GYxPoint2> GetPoint() const { return m_point; }
  double GetAngle() const { return m_angle; }
  void SetAngle(double angle);

  void GetDependencies(GYxDependencies* inputs) const override { inputs->insert(m_point); }
  void GetDependents(GYxDependencies* outputs) const override { outputs->insert(m_text); }
  bool IsPassive() const override { return true; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPoint2> m_point;
  OzeRef<GYxString> m_text;
  double m_angle = 0;
};

// The text begins on the curve and runs the way that does there.
class GYxTextCurveConstraint : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxTextCurveConstraint)

public:
  struct Position {
    bool reversed = false;  // from the curve's end backwards
    bool below = false;     // it hangs from the curve instead of standing on it
    double share = 0;       // of the curve's range that lies before it
    double offset = 0;      // from the curve, towards the top of the letters

    friend bool operator==(Position const&, Position const&) = default;
  };

  GYxTextCurveConstraint(OzeRef<GYxFragment> const& fragment, OzeRef<GYxCurve2> curve,
                         OzeRef<GYxString> text);
  explicit GYxTextCurveConstraint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  OzeRef<GYxCurve2> GetCurve() const { return m_curve; }
  Position const& GetPosition() const { return m_position; }
  void SetPosition(Position const& position);

  void GetDependencies(GYxDependencies* inputs) const override { inputs->insert(m_curve); }
  void GetDependents(GYxDependencies* outputs) const override { outputs->insert(m_text); }
  bool IsPassive() const override { return true; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxCurve2> m_curve;
  OzeRef<GYxString> m_text;
  Position m_position;
};

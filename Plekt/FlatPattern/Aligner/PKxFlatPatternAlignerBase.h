#pragma once

#include <optional>

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxFeature;
class GYxMatchedEdge;
class GYxMatchedVertex;

// What both aligners do: turn the blank about the z axis, its normal, until a line on it lies along x or y.
//
//   horizontal  flip    the line then points along
//      yes       no        +x
//      yes       yes       -x
//      no        no        -y
//      no        yes       +y
//
// An aligner lives in the flat-pattern part and moves the blank together with all other results of the
// flat-pattern feature. It remembers the turn that it made last and makes the next one in its place, so turns
// never add up; the feature clears that memory when it makes a new blank. When the line can't be found the
// aligner is sick, answers a warning and moves nothing.
class PKxFlatPatternAlignerBase : public GYxDirectedConstraint {
public:
  OzeRef<GYxFeature> GetFeature() const { return m_feature; }
  void GetCurrentTransform(KyGeMatrix3d& transform) const { transform = m_currentTransform; }
  void SetCurrentTransform(KyGeMatrix3d const& transform) { m_currentTransform = transform; }
  void ClearCurrentTransform() { m_currentTransform = KyGeMatrix3d::kIdentity; }

  // What a compute would answer now, without moving anything.
  BLxResult Check() const;
  BLxResult Compute(GYxComputeContext*) final;
  void AddComputeContextAttribute(GYxComputeContext*) override;
  bool ModifiesBRep() const override { return true; }

protected:
  // A line on the blank, as the blank lies now.
  struct Line {
    KyGePoint3d middle;
    KyGeVector3d direction;
  };
  struct Alignment {
    std::optional<Line> line;
    bool horizontal = true;
    bool flip = false;
    bool aboutOrigin = false;  // else the middle of the line stays in its place
    double furtherAngle = 0;   // counter-clockwise, seen from +z
  };

  PKxFlatPatternAlignerBase(OzeRef<GYxFragment> const& fragment, OzeRef<GYxFeature> const& feature)
      : GYxDirectedConstraint(fragment), m_feature(feature)
  {
  }
  explicit PKxFlatPatternAlignerBase(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  virtual Alignment WantedAlignment() const = 0;

  // In the first of the part's bodies that has it; may be a bend line.
  TJxEDGE FindEdge(OzeRef<GYxMatchedEdge> const&) const;
  static TJxVERTEX FindVertex(OzeRef<GYxMatchedVertex> const&);
  // An edge runs as the outline of its broad face does.
  static std::optional<Line> LineAlong(TJxEDGE const&);
  static std::optional<Line> LineThrough(TJxVERTEX const& start, TJxVERTEX const& end);

  OzeRef<GYxFeature> m_feature;
  KyGeMatrix3d m_currentTransform;

private:
  std::optional<KyGeMatrix3d> TurnFor(Alignment const&) const;
  void MoveResults(KyGeMatrix3d const& motion, TJxBODY const& blank) const;
};

// One computing of a rip's strip: from the points to a curve on the face, and from the curve to the pieces of
// the skin that lie within one gap of it (PKxRipTube).
//
// A centred slot is a slot to one side of another curve: of the one that runs half a gap beside the rip
// curve.
#pragma once

#include "Plekt/Util/Rip/PKxRipFeatureUtil.h"
#include "Plekt/Util/Rip/PKxRipTube.h"

class PKxRipFeature {
public:
  PKxRipFeature(WDxFeatureIdentifier featureId, PKxRipInput const& input);

  // Once.
  BLxResult ComputeRip(TJxBODY& sheet, bool& goesPastEnds);

private:
  // An end of the rip, and what of the face lies there.
  struct End {
    KyGePoint3d point;
    TJxEDGE edge{};
    TJxVERTEX vertex{};
  };

  // By how much the slot goes on past the ends of the face.
  struct Overruns {
    double before = 0, beyond = 0;
  };

  // ---- From the points to the curve (PKxRipFeatureCurves.cpp)
  BLxResult ProcessInputs_SinglePointRip();
  BLxResult ProcessInputs_TwoPointRip();
  BLxResult Locate(End& end, std::uint32_t offBorder, std::uint32_t onHole) const;
  BLxResult LocatePickedPoints();
  BLxResult GetInnerFace(TJxFACE& inner) const;
  BLxResult MoveToInnerFace();
  void FollowCommonEdge();
  BLxResult MakeCurveThroughPoints();
  bool RunsAlongBorder() const;
  BLxResult MakeCurveThroughPoint();
  BLxResult MakeCurveFromSmoothCorner();
  BLxResult MakeCurveSquareToEdge();
  BLxResult MakeCurveAlongSmoothEdge(TJxEDGE const& edge);
  BLxResult BoundCurveByFace(KyGeVector3d const& direction);
  BLxResult RunStraightTo(KyGePoint3d const& end);

  // ---- From the curve to the sheet
  BLxResult RipBetweenTwoPoints();
  BLxResult RipBetweenTwoPoints_Midplane();
  BLxResult FindProbe(PKxRipTube::Side side, KyGePoint3d& probe) const;
  PKxRipTube::Curves RipCurve() const;
  BLxResult CutStrip(PKxRipTube::Curves along, double width, PKxRipTube::Side side, KyGePoint3d const& probe);
  bool MeetsHole() const;
  bool ReachesBothEnds() const;
  BLxResult FindOverruns(Overruns& overruns) const;
  bool RunsStraight(PKxRipTube::Piece const& piece) const;
  BLxResult JoinRipFaces(TJxBODY& sheet, bool& goesPastEnds) const;
  void NameEntities(TJxBODY const& sheet) const;
  void NameSide(std::vector<TJxEDGE> edges, std::uint32_t side) const;

  WDxFeatureIdentifier m_featureId;
  TJxFACE m_face;  // of a bend the inner one, once the points are located
  End m_start, m_end;
  double m_dGap, m_dThickness;
  PKxRipType::Value m_ripType;
  PKxOffsetDirectionType::Value m_offsetDirection;

  std::unique_ptr<KyGeCurve3d> m_pRipCurve;  // from the start to the end
  TJxCOEDGE m_commonCoedge;                  // when that is an edge of the face
  std::unique_ptr<PKxRipTube> m_tube;
  std::vector<PKxRipTube::Piece> m_ripFaces;  // the tube's
};

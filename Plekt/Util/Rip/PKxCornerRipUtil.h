// The tool that opens the corners of a closed sheet along some of its edges, all of one body. Each edge gets
// its pieces from the builder for its kind: straight, between a plate and a bend, or between two bends.
//
//      kGap              kOverlap          kAutoMiter          seen along a straight edge,
//    -----.             ---------.         ------.             the first wall lying
//    -----'             ---------'         ------'
//           .--.              .--.                .--.
//           |  |              |  |                |  |
//
//   PKxCornerRipUtil rip(edges, feature, &rules);
//   rip.SetThicknessValue(0.1);
//   rip.SetDistance1Value(0.05);
//   BLxResult const result = rip.ComputeRipBodies();
//
// The part is only read. What is to be taken from it is the tool body less the keep body.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/Util/Rip/PKxCornerRipUtils.h"
#include "host/wd/WDxFeatureIdentifier.h"

class KyGeCurve3d;
class PKxBendZone;
class SheetMetalVariableData;

class PKxCornerRipUtil {
public:
  // The rule data say how long bends are in the flat; without them two bends that meet in a point aren't
  // ripped.
  PKxCornerRipUtil(std::vector<TJxEDGE> edges, WDxFeatureIdentifier identifier,
                   SheetMetalVariableData const* ruleData);
  ~PKxCornerRipUtil();

  void SetThicknessValue(double thickness) { m_thickness = thickness; }
  // The gap, 0 or more. Where two bends meet in a point it isn't read.
  void SetDistance1Value(double gap) { m_gap = gap; }
  // The walls of every edge change places.
  void SetReverse(bool reverse) { m_reverse = reverse; }
  // Curved edges know only kGap and kOverlap.
  void SetCornerType(PKxCornerTypeEnum::Value type) { m_cornerType = type; }

  // Stops at the first edge that fails, mostly with a bare status; the bodies then hold what came before. A
  // second run adds to the first.
  BLxResult ComputeRipBodies();
  // Empty when nothing was built.
  TJxBODY GetToolBody() const { return m_tool.body; }
  TJxBODY GetKeepBody() const { return m_keep.body; }
  // Of the last run: the edge at which it stopped, and those that it doesn't open although nothing failed.
  TJxEDGE GetFailedEdge() const { return m_failedEdge; }
  std::vector<TJxEDGE> const& GetEdgesLeftClosed() const { return m_leftClosed; }

  // Outlines of the openings; edges between two bends have none. They stay the utility's, until the next
  // call.
  BLxResult GetPreviewCurves(std::vector<KyGeCurve3d*>& curves);

private:
  // A body that grows by pieces. They are united at the end of a run, and only those that are near each
  // other: one by one the time would grow with the square of their number.
  struct Growing {
    BLxResult UnitePieces();

    TJxBODY body;
    std::vector<TJxBODY> pieces;
  };
  struct EndPlanes {
    KyGePlane start, end;
  };
  struct StraightCorner;
  struct PlateAndBend;
  struct TwoBends;
  struct Strip;
  struct MitredBend;

  void CollectSideFaces();
  bool IsOfFirstWall(TJxFACE const& face) const { return m_side1Faces.contains(face) != m_reverse; }
  BLxResult ComputeEdgeRip(TJxEDGE const& edge);
  // Empty when there is none.
  TJxEDGE PartnerOf(TJxEDGE const& edge);
  // Names the faces of a curved piece by this number.
  void Tag(TJxBODY const& piece, std::uint32_t number) const;

  // ---- PKxCornerRipUtilStraight.cpp
  BLxResult ComputeLinearEdgeRip(TJxEDGE const& edge);
  BLxResult PreviewSlots(StraightCorner const& corner);
  BLxResult AddPrisms(TJxEDGE const& edge, StraightCorner const& corner);
  BLxResult ComputeRipEndPlanes(TJxEDGE const& edge, TJxFACE const& face, EndPlanes& planes);
  BLxResult FindEndPlane(TJxCOEDGE const& coedge, TJxVERTEX const& end, KyGePlane& plane);
  TJxEDGE FindAdjoiningRipEdge(TJxEDGE const& edge, TJxVERTEX const& end);
  bool StaysJoinedAtEnds(TJxEDGE const& edge);

  // ---- PKxCornerRipUtilPlateBend.cpp
  BLxResult ComputePlateBendRip(TJxEDGE const& edge, std::vector<TJxFACE> faces);
  BLxResult ComputeBendZoneBodies(PlateAndBend const& corner);
  BLxResult ComputePlateEnd(PlateAndBend const& corner);
  BLxResult ComputeBendFaceBodies(PlateAndBend const& corner);
  void PreviewDiagonals(TJxEDGE const& edge);
  void AddCurvedPiece(TJxBODY const& piece, Growing& to);

  // ---- PKxCornerRipUtilBends.cpp
  // A mitre between two bends that runs out in the corner of a plate.
  static bool EndsInPlate(TJxEDGE const& edge);
  BLxResult ComputeBendEdgeRip(TJxEDGE const& edge, std::vector<TJxFACE> faces);
  BLxResult ComputeRipAcrossBends(TwoBends const& corner, TJxVERTEX const& vertex,
                                  std::vector<TJxBODY>& tools) const;
  // Of the first wall and the second; empty when no plate meets both.
  std::vector<Strip> FlatStripsAt(TwoBends const& corner, TJxVERTEX const& vertex) const;
  BLxResult MakeToolOfStrip(TwoBends const& corner, Strip const& own, Strip const& other,
                            TJxBODY& tool) const;
  BLxResult ComputeBendRipByType(TwoBends corner, std::vector<TJxBODY>& tools) const;
  // The bend ends square at the inner edge of the mitre.
  BLxResult MakeToolAlongRim(TwoBends const& corner, MitredBend const& bend, MitredBend const& other,
                             TJxBODY& tool) const;
  // The bend of that side ends a gap before the other. The other's tool must leave what is kept of it, if
  // that isn't empty.
  BLxResult MakeToolAtGap(TwoBends const& corner, std::vector<MitredBend> const& bends, int side,
                          TJxBODY& tool, TJxBODY& kept) const;

  std::vector<TJxEDGE> m_edges;
  WDxFeatureIdentifier m_identifier;
  SheetMetalVariableData const* m_ruleData;
  double m_thickness = 0, m_gap = 0;
  bool m_reverse = false;
  PKxCornerTypeEnum::Value m_cornerType = PKxCornerTypeEnum::kGap;

  std::set<TJxFACE> m_side1Faces, m_side2Faces;  // along a chain of edges a wall stays on its side
  std::map<TJxEDGE, TJxEDGE> m_partners;
  std::set<TJxEDGE> m_ripped;  // the edges and their partners
  Growing m_tool, m_keep;
  std::uint32_t m_faceTagCounter = 0;
  TJxEDGE m_failedEdge;
  std::vector<TJxEDGE> m_leftClosed;

  bool m_previews = false;
  std::vector<std::unique_ptr<KyGeCurve3d>> m_previewCurves;
};

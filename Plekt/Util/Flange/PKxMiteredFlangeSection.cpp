// One end of a flange laid flat. Each piece of the profile is carried along the edge into the end's cut
// plane; flat, it keeps that shift along the edge, and takes its own length outwards: a bend that of its
// neutral layer.

#include "Plekt/Util/Flange/PKxMiteredFlange.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxMiteredFlangeCodes.h"
#include "host/kyge/KyGeCone.h"
#include "host/kyge/KyGeEllipArc3d.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/entities/TJxCodes.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlange.h"
#include "host/wd/WDxNameUtil.h"

namespace {

// The corner pieces number their edges apart from the flange and from each other; a bend has three at most.
constexpr std::uint32_t kStartPiecePath = 3;
constexpr std::uint32_t kEndPiecePath = 6;

// The arc of a coedge, running with it from angle 0.
KyGeCircArc3d ArcAlong(TJxCOEDGE const& coedge)
{
  // Not through three points: those of a slight bend lie in a line, as far as the tolerance can tell.
  TJxEDGE const edge = tjx::get_edge(coedge);
  KyGePoint3d const centre = tjx::make_cirarc(edge)->center();
  KyGeVector3d const radial = tjx::coedge_start_position(coedge) - centre;
  return {centre,
          radial.normal().crossProduct(tjx::coedge_start_direction(coedge)),
          radial.normal(),
          radial.length(),
          0,
          tjx::edge_length(edge) / radial.length()};
}

KyGeVector3d TangentAt(KyGeCircArc3d const& arc, double angle)
{
  return arc.normal().crossProduct(arc.evalPoint(angle) - arc.center()).normal();
}

// The arc carried along its axis into a plane that is slanted to it.
KyGeEllipArc3d SlantedSection(KyGeCircArc3d const& arc, KyGePlane const& plane)
{
  KyGeVector3d const axis = arc.normal();
  KyGeVector3d const minor = axis.crossProduct(plane.normal()).normal();
  KyGeVector3d const uphill = minor.crossProduct(axis);
  KyGePoint3d const centre = arc.center().project(plane, axis);
  KyGeVector3d const major = (arc.center() + uphill * arc.radius()).project(plane, axis) - centre;
  double const phase = uphill.angleTo(arc.refVec(), axis);
  return {centre,
          major.normal(),
          minor,
          major.length(),
          arc.radius(),
          phase + arc.startAng(),
          phase + arc.endAng()};
}

}  // namespace

BLxResult PKxMiteredFlange::BuildEndSection(End& at)
{
  at.workEdges.clear();
  at.firstStraightWorkEdge.reset();
  at.bends.clear();
  at.sideBody = {};
  at.sideReliefBody = {};
  at.extraBendPoint.reset();

  for (std::size_t i = 0; i < m_profileCoedges.size(); ++i) {
    if (BLxResult added = AddToSection(at, i); !added.IsOk())
      return added;
  }
  return at.workEdges.empty() ? BLxResult(BLxResultCode{tjx::code::kNothing}) : BLxResult();
}

BLxResult PKxMiteredFlange::AddToSection(End& at, std::size_t coedgeIndex)
{
  TJxCOEDGE const& coedge = m_profileCoedges[coedgeIndex];
  TJxEDGE const profileEdge = tjx::get_edge(coedge);

  if (tjx::is_LinearEdge(profileEdge)) {
    PKxOutlineEdge stretch =
        MakeSectionEdge({tjx::coedge_start_position(coedge), tjx::coedge_end_position(coedge)}, at);
    MarkSectionEdge(at, coedgeIndex, 0, stretch);
    if (!at.firstStraightWorkEdge)
      at.firstStraightWorkEdge = at.workEdges.size();
    at.workEdges.push_back(stretch);
    return {};
  }
  if (!tjx::is_CircularEdge(profileEdge))
    return BLxResultCode{tjx::code::kNothing};

  KyGeCircArc3d const arc = ArcAlong(coedge);
  TJxFlange::Bend bend;
  if (BLxResult made = MakeBendRecord(arc, bend); !made.IsOk())
    return made;

  std::size_t const first = at.workEdges.size();
  std::vector<KyGeCircArc3d> const pieces = SplitProfileCurve(arc, bend.neutralRadius, at);
  // Together they are as long as the bend, whatever was left out.
  double const share = (pieces.back().endAng() - pieces.front().startAng()) / bend.angle;
  for (KyGeCircArc3d const& piece : pieces) {
    PKxOutlineEdge stretch;
    if (BLxResult made = MakeBendSectionEdge(piece, at, bend.neutralRadius / share, stretch); !made.IsOk())
      return made;
    MarkSectionEdge(at, coedgeIndex, at.workEdges.size() - first, stretch);
    at.workEdges.push_back(stretch);
  }
  bend.point = at.workEdges[first].start;
  at.bends.push_back(bend);
  return {};
}

void PKxMiteredFlange::MarkSectionEdge(End const& at, std::size_t coedgeIndex, std::size_t pieceIndex,
                                       PKxOutlineEdge& stretch) const
{
  if (!HasBendState())
    return;
  TJxEDGE const profileEdge = tjx::get_edge(m_profileCoedges[coedgeIndex]);
  std::uint32_t const passPath = start.passMode == End::PassMode::kPiece ? kStartPiecePath
                                 : end.passMode == End::PassMode::kPiece ? kEndPiecePath
                                                                         : 0;
  stretch.tag = MakeSectionEdgeTag(profileEdge, at);
  stretch.tag->SetPathNumber(stretch.tag->second + static_cast<std::uint32_t>(pieceIndex) + passPath);

  if (at.passMode != End::PassMode::kFree) {
    // The first bend at a corner belongs to the corner relief; any other slanted one has a transition.
    bool const inCornerRelief = coedgeIndex == 0 && at.cornerRelation != End::CornerRelation::kNone;
    if (!stretch.IsStraight() && !inCornerRelief && coedgeIndex + 1 < m_profileCoedges.size())
      stretch.transition = Transition();
    return;
  }
  bool const notched =
      at.reliefKind == End::ReliefKind::kInBase || at.reliefKind == End::ReliefKind::kInBaseOpen ||
      at.reliefKind == End::ReliefKind::kInFlange || at.reliefKind == End::ReliefKind::kInFlangeOpen;
  stretch.noBendRelief = notched && settings.bendReliefType == PKxReliefType::kTear &&
                         !tjx::is_LinearEdge(profileEdge) &&
                         std::ranges::none_of(at.workEdges, &PKxOutlineEdge::noBendRelief);
}

BLxResult PKxMiteredFlange::MakeBendRecord(KyGeCircArc3d const& arc, TJxFlange::Bend& bend) const
{
  // Flat, the profile runs outwards: the bend turns about the same axis as it does folded.
  bend.flatDirection = -inwardDirection;
  bend.direction =
      arc.normal().crossProduct(bend.flatDirection).dotProduct(baseNormal) > 0 ? baseNormal : -baseNormal;
  bend.angle = arc.endAng() - arc.startAng();

  KyGeVector3d const toCentre = arc.center() - arc.evalPoint(arc.startAng());
  bool const onOuterSkin = toCentre.dotProduct(SheetSideOf(TangentAt(arc, arc.startAng()))) > 0;
  bend.innerRadius = onOuterSkin ? arc.radius() - settings.thickness : arc.radius();
  if (bend.innerRadius < tjx::get_resabs())
    return BLxError(PKxCode::kProfileNotRounded, "Util/PKxMiteredFlange");
  bend.neutralRadius = NeutralRadius(bend.innerRadius, bend.angle);
  return {};
}

OzeRef<PKxSheetMetalUnfoldStyle> PKxMiteredFlange::UnfoldStyleInForce() const
{
  if (settings.unfoldStyle || !HasBendState())
    return settings.unfoldStyle;
  auto const part = PKxUtil::GetMetalBendSettings(settings.bendConnectionState);
  return part ? part->GetSheetMetalUnfoldStyle() : nullptr;
}

double PKxMiteredFlange::NeutralRadius(double innerRadius, double angle) const
{
  constexpr double kMiddleOfSheet = 0.5;
  auto const style = UnfoldStyleInForce();
  auto const part = HasBendState() ? PKxUtil::GetMetalBendSettings(settings.bendConnectionState) : nullptr;
  if (!style || !part)
    return innerRadius + kMiddleOfSheet * settings.thickness;

  std::uint32_t status = 0;
  double const kFactor = style->k_factor(innerRadius, settings.thickness, angle, part->GetFragment(),
                                         part->GetUnitManager(), status, true);
  // A table or an equation may put the neutral layer outside the sheet. That is for the blank to follow: the
  // flange can be folded only about a layer of its own, and all but its corner reliefs come out the same.
  return innerRadius + std::clamp(kFactor, 0.0, 1.0) * settings.thickness;
}

PKxOutlineEdge::TransitionMark PKxMiteredFlange::Transition() const
{
  if (!HasBendState())
    return {};
  return {static_cast<std::int32_t>(settings.bendConnectionState->GetTransitionType()),
          settings.bendConnectionState->GetTransitionRadius()};
}

// Where the radius of a bend points along the corner's axis, its two skins change places in the mitre. The
// bend may all but end there, as that of a rim round a leaning tray whose angle was typed with a few
// decimals. What is too short for an edge is left out, so the wall begins where the skins meet.
std::vector<KyGeCircArc3d> PKxMiteredFlange::SplitProfileCurve(KyGeCircArc3d const& arc, double neutralRadius,
                                                               End const& at) const
{
  std::vector<double> angles{arc.startAng(), arc.endAng()};
  if (baseCoedge && at.cornerAxis.isPerpendicularTo(arc.normal())) {
    for (KyGeVector3d const& radial : {at.cornerAxis, -at.cornerAxis}) {
      double const angle = arc.refVec().angleTo(radial, arc.normal());
      if (angle > arc.startAng() && angle < arc.endAng())
        angles.push_back(angle);
    }
  }
  std::ranges::sort(angles);

  std::vector<KyGeCircArc3d> pieces(angles.size() - 1, arc);
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    pieces[i].setAngles(angles[i], angles[i + 1]);
    double const halfway = std::midpoint(angles[i], angles[i + 1]);
    KyGePoint3d const middle = arc.evalPoint(halfway);
    pieces[i].setRadius(
        arc.center().distanceTo(middle + ChooseSheetSide(middle, TangentAt(arc, halfway), at)));
  }

  auto const isTooShort = [&](KyGeCircArc3d const& piece) {
    double const angle = piece.endAng() - piece.startAng(), outwards = neutralRadius * angle;
    double const along = (OntoAlongEdge(piece.evalPoint(piece.endAng()), at.cutPlane) -
                          OntoAlongEdge(piece.evalPoint(piece.startAng()), at.cutPlane))
                             .dotProduct(edgeDirection);
    return std::hypot(along, outwards) < kThinnestTool ||
           std::min(piece.radius() * angle, outwards) < tjx::get_resabs();
  };
  if (pieces.size() > 1 && isTooShort(pieces.back()))
    pieces.pop_back();
  if (pieces.size() > 1 && isTooShort(pieces.front()))
    pieces.erase(pieces.begin());
  return pieces;
}

// The end of a sheet is square to its skins, so only one of them can lie in a slanted cut plane: the one that
// comes there first, else the flange would stick through. Answers the way from the profile to that skin.
KyGeVector3d PKxMiteredFlange::ChooseSheetSide(KyGePoint3d const& middle, KyGeVector3d const& tangent,
                                               End const& at) const
{
  KyGeVector3d const through = SheetSideOf(tangent) * settings.thickness;
  double const lead = (OntoAlongEdge(middle, at.cutPlane) - OntoAlongEdge(middle + through, at.cutPlane))
                          .dotProduct(at.outward);
  return !at.HasOverlapSeam() && lead > tjx::get_resabs() ? through : KyGeVector3d();
}

// Where the next stretch of the section begins, given where it begins on the folded flange: the first on the
// line of the profile's start, each other where the one before it ended.
KyGePoint3d PKxMiteredFlange::LaySectionEdgeFlat(KyGePoint3d const& foldedStart, End const& at) const
{
  return at.workEdges.empty() ? LevelWith(profileStart, foldedStart) : at.workEdges.back().end;
}

PKxOutlineEdge PKxMiteredFlange::MakeSectionEdge(KyGeLineSeg3d const& piece, End const& at) const
{
  auto const sideAt = [&](End const& which) {
    KyGeVector3d const toSkin = ChooseSheetSide(piece.midPoint(), piece.direction(), which);
    return std::pair(OntoAlongEdge(piece.startPoint() + toSkin, which.cutPlane),
                     OntoAlongEdge(piece.endPoint() + toSkin, which.cutPlane));
  };
  auto [from, to] = sideAt(at);

  // Between two ends that lean together the wall ends in a point, though they lie on different skins.
  auto const [otherFrom, otherTo] = sideAt(Opposite(at));
  double const atFoot = (from - otherFrom).dotProduct(at.outward),
               atTop = (to - otherTo).dotProduct(at.outward);
  if (!at.workEdges.empty() && atFoot > tjx::get_resabs() && atTop < 0)
    to = from + (to - from) * (atFoot / (atFoot - atTop));

  KyGePoint3d const flatStart = LaySectionEdgeFlat(from, at);
  return {flatStart, LevelWith(flatStart - inwardDirection * (to - from).dotProduct(piece.direction()), to)};
}

BLxResult PKxMiteredFlange::MakeBendSectionEdge(KyGeCircArc3d const& piece, End const& at,
                                                double neutralRadius, PKxOutlineEdge& stretch) const
{
  stretch.start = LaySectionEdgeFlat(OntoAlongEdge(piece.evalPoint(piece.startAng()), at.cutPlane), at);
  stretch.end =
      LevelWith(stretch.start - inwardDirection * (neutralRadius * (piece.endAng() - piece.startAng())),
                OntoAlongEdge(piece.evalPoint(piece.endAng()), at.cutPlane));
  if (at.cutPlane.normal().isParallelTo(edgeDirection))
    return {};

  TJxEDGE const folded = tjx::make_edge(SlantedSection(piece, at.cutPlane), settings.partition);
  if (!folded)  // the inner skin of a sharp bend has no length: flat, it is a straight line
    return {};
  TJxEDGE flat;
  KyGeEllipCone const neutral(neutralRadius, piece.center(), edgeDirection);
  if (!tjx::unfold_edge(folded, true, neutral, flat, stretch.start, -inwardDirection).IsOk() || !flat)
    return BLxResultCode{tjx::code::kNothing};
  stretch.curve = tjx::make_curve3d(flat);
  return {};
}

WDxGenTag PKxMiteredFlange::MakeSectionEdgeTag(TJxEDGE const& profileEdge, End const& at) const
{
  auto const name = WDxNameUtil::FindNameTagAttrib(profileEdge);
  if (!name)
    return {};

  WDxGenTag const drawn = WDxNameUtil::GetGenTag(name);
  WDxGenTag tag = at.TagLike(drawn);
  if (drawn.IsSMFBend())
    tag.SetSMFBend();
  if (at.passMode != End::PassMode::kFree)
    tag.SetSMFCorner();
  return tag;
}

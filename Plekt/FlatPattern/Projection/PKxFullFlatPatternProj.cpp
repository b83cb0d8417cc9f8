/*
 * Keeps the flat blank of a whole sheet-metal part in step with the folded part. Compute looks for
 * the sheet, and Project unfolds it, moves and redraws the sketch through the base class and calls
 * MakeBlank. That sorts the loops into the profile state, makes wires of the bend lines and
 * updates the separate flat-pattern part, whose extrusion reads them; profile, thickness and wires
 * must therefore be set before the update. Where the way to a blank breaks off, WithdrawBlank
 * empties the profile, so that no outdated blank is left.
 */
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"

#include "Plekt/FlatPattern/Bridge/PKxUnfoldAnalyzer.h"
#include "Plekt/FlatPattern/PKxASide.h"
#include "Plekt/FlatPattern/PKxFlatPatternAttributes.h"
#include "Plekt/FlatPattern/PKxFlatPatternStatus.h"
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "Plekt/FlatPattern/Projection/PKxLoopClassifier.h"
#include "Plekt/FlatPattern/Projection/PKxProfileState.h"
#include "Plekt/FlatPattern/Projection/PKxProjectionMigrators.h"
#include "Plekt/FlatPattern/Projection/PKxSkinArea.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxDiagOfFeature.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/features/PKxFlatPatternBrowserRep.h"
#include "host/gy/sketches/GYxGeometry2Group.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "host/tjx/entities/TJxCodes.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

OZE_CLASS(PKxFullFlatPatternProj, PKxFlatPatternProj, 5, 0xF18, "{E4E57EF8-54E9-11D3-B71B-0060B0FBA64A}")

using enum PKxFlatPatternSketchAttribute::CurveType;

namespace {

constexpr std::uint32_t kBrowserLabel = 0x6026059A;
// Relative to the area: at 20000 a difference below 0.002 passes as the same.
constexpr double kSameArea = 1e-7;
constexpr std::uint32_t kHighlighted = 0x80000 | 0x8000;  // flags of sketch geometry

void HighlightProfiles(PKxDrawnOutline const& outline)
{
  // An edge without length has its place in a loop but no geometry, so the lookup can come back
  // empty.
  for (PKxDMLoop const& loop : outline.loops)
    for (std::size_t const edge : loop.edges)
      if (auto const shown = outline.geometry.find(edge); shown != outline.geometry.end())
        shown->second->SetGeomFlags(kHighlighted, true);
}

}  // namespace

// The sketch decides where the blank lives: the profile state is made in its fragment, and the
// flat-pattern part is the one that holds it. The extrusion, the distance and the feature list
// aren't set here; while one of them is lacking, Compute makes the node comatose.
PKxFullFlatPatternProj::PKxFullFlatPatternProj(OzeRef<GYxFragment> const& fragment,
                                               OzeRef<GYxBodySet> const& bendWires,
                                               OzeRef<GYxPlanarSketch> const& sketch,
                                               OzeRef<GYxBody> const& body)
    : PKxFlatPatternProj(fragment, body, sketch),
      m_profileState(OzeNew<PKxProfileState>(sketch, sketch->GetFragment(), OzeRefTo(this))),
      m_bendWires(bendWires),
      m_flatPatternPart(GYxPart::Of(*sketch))
{
}

PKxFullFlatPatternProj::PKxFullFlatPatternProj(OzeStream const* stream) : PKxFlatPatternProj(stream) {}

PKxFullFlatPatternProj::~PKxFullFlatPatternProj() = default;

void PKxFullFlatPatternProj::Fields(OzeFields& fields)
{
  fields(m_profileState, m_extrusionFeature, m_bendWires, m_browserRep);
  // The blocks follow the order of the stored data, so the one for version 2 has to stay before
  // the one for version 1.
  if (fields.Version() >= 2)
    fields(m_flatPatternPart, m_distance, m_featureList);
  if (fields.Version() >= 1)
    fields(m_alignmentEdge, m_horizontallyAligned);
  if (fields.Version() >= 5)
    fields(m_bendWireTagMap);
}

BLxResult PKxFullFlatPatternProj::PostRestoreMigrate(OzeMetaContext& context)
{
  std::uint32_t const stored = context.GetMT()->GetVersion();
  // The node is entered for each step from its stored version up to 4, but for none below 2.
  // Versions 0, 1 and 2 get steps 2, 3 and 4, version 3 gets 3 and 4, and version 5 gets none.
  for (std::uint32_t step = std::max(stored, 2u); step <= 4; ++step)
    Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), step)->Add(this);
  if (m_flatPatternPart)
    EnsurePartBodyContainer(*m_flatPatternPart);
  if (stored == 4 && m_flatPatternPart && m_flatPatternPart->GetStoredSolidBody())
    m_flatPatternPart->GetStoredSolidBody()->SetFlag(GYxBody::kFlatPatternSolid);
  return {};
}

OzeRef<GYxFragment> PKxFullFlatPatternProj::GetFlatPatternFragment() const
{
  return m_flatPatternPart ? m_flatPatternPart->GetFragment() : nullptr;
}

TJxFACE PKxFullFlatPatternProj::GetStartQRNFace() const
{
  // The chosen start face in the current body. It is empty when the face is suppressed, when there
  // is no body or when the body no longer has the face.
  OzeRef<GYxFace> const start = GetStartFace();
  return start && !start->IsIndirectlySuppressed() && GetBody()
             ? PKxFirstFaceOf(start, GetBody()->GetModelerBody())
             : TJxFACE();
}

// The choice itself is kept, so that the blank lies as before when the face is back.
TJxFACE PKxFullFlatPatternProj::GetStationaryFace() const
{
  TJxFACE const chosen = GetStartQRNFace();
  // The choice holds as long as it is planar and has a face opposite at the sheet's thickness.
  if (CanStay(chosen))
    return chosen;
  TJxFACE const standIn = PKxQRNFlatPattern::SelectDefaultFace(GetBody()->GetModelerBody(), GetFragment(),
                                                               GYxPart::Of(*this), Thickness(), true);
  // If the default face is no better, the choice is answered after all, perhaps empty, and Unfold
  // tells the user what is wrong with it.
  if (!CanStay(standIn))
    return chosen;
  TJxFACE const twin = PKxUtil::FindOpposingSheetMetalFace(standIn, Thickness(), 2 * tjx::get_resabs());
  return IsShown(twin) && CanStay(twin) ? twin : standIn;
}

// The unfolder takes whatever lies behind the face for the sheet, also across it from a side face.
bool PKxFullFlatPatternProj::CanStay(TJxFACE const& face) const
{
  return tjx::is_PlanarFace(face) &&
         PKxUtil::FindOpposingSheetMetalFace(face, Thickness(), 2 * tjx::get_resabs());
}

// The sketch has curves that stand for its edges.
bool PKxFullFlatPatternProj::IsShown(TJxFACE const& skin) const
{
  // The names are resolved in the same body that the skin belongs to, otherwise the edges could
  // not be compared.
  PKxBrepNames const names(GetFragment(), GetBody()->GetModelerBody());
  std::vector<TJxEDGE> const edges = tjx::get_all_edges(skin);
  return std::ranges::any_of(GetGeometries(), [&](OzeRef<GYxGeometry2> const& geometry) {
    return std::ranges::count(edges, FindSource(geometry, names)) > 0;
  });
}

double PKxFullFlatPatternProj::Thickness() const
{
  // Needs the bend settings; Compute tests for them before it calls Project.
  return PKxUtil::GetMetalBendSettings(GetFragment())->GetThickness();
}

// ---- Health

void PKxFullFlatPatternProj::SetSick()
{
  // The three states go the same way: the node first, then the extrusion if there is one, then
  // what is shown of the flat pattern's health.
  PKxFlatPatternProj::SetSick();
  if (m_extrusionFeature)
    m_extrusionFeature->SetSick();
  PKxShowFlatPatternHealth(*this, GYxFlag::kSick);
}

void PKxFullFlatPatternProj::SetComatose()
{
  PKxFlatPatternProj::SetComatose();
  if (m_extrusionFeature)
    m_extrusionFeature->SetComatose();
  PKxShowFlatPatternHealth(*this, GYxFlag::kComatose);
}

void PKxFullFlatPatternProj::SetHealthy()
{
  PKxFlatPatternProj::SetHealthy();
  if (m_extrusionFeature)
    m_extrusionFeature->SetHealthy();
  PKxShowFlatPatternHealth(*this, 0);
}

// ---- Its place in the graph

void PKxFullFlatPatternProj::MakeDefaultBrowserLabel()
{
  SetBrowserLabel(BLx::LoadBLxMessage(kBrowserLabel));
}

void PKxFullFlatPatternProj::GetDependencies(GYxDependencies* dependencies) const
{
  // The sketch's aligner is not watched, unlike in the base class, since the alignment edge gives
  // the direction here.
  for (OzeRef<GYxFace> const& face : m_faces)
    dependencies->insert(face);
  if (m_alignmentEdge)
    dependencies->insert(m_alignmentEdge->GetEdge());
  AddSettings(*dependencies);
  // All solids are watched and not just m_body, because each compute looks for the sheet again and
  // may settle on another one.
  if (OzeRef<GYxPart> const part = GYxPart::Of(*this))
    for (OzeRef<GYxBody> const& solid : part->GetSolidBodies()) {
      dependencies->insert(solid);
      dependencies->insert(PKxUtil::GetSheetMetalRuleState(solid));
    }
}

// It outlives all that it only watches.
bool PKxFullFlatPatternProj::IsPurgeable(GYxNodeSet const& purged, GYxNodeSet*) const
{
  // The base class would also let it go with the last of its curves; here neither the curves nor
  // the nominees count.
  return purged.contains(GetFlatPatternSketch());
}

void PKxFullFlatPatternProj::PreDeleteNotify(GYxNodeSet const& deleted)
{
  if (deleted.contains(OzeRefTo(this)))
    return;
  // References to deleted nodes are let go. Without an alignment edge, Alignment answers the
  // identity, and the blank is still made.
  std::erase_if(m_faces, [&](OzeRef<GYxFace> const& face) { return deleted.contains(face); });
  if (deleted.contains(m_alignmentEdge))
    m_alignmentEdge = nullptr;
}

// ---- Computing

BLxResult PKxFullFlatPatternProj::Compute(GYxComputeContext* context)
{
  OzeRef<GYxBody> sheet;
  if (BLxResult const found = PKxQRNFlatPattern::FindSheet(GYxPart::Of(*this), sheet); !found.IsOk()) {
    // The blank goes first, so that a refused part doesn't keep showing the one of an earlier
    // compute.
    WithdrawBlank();
    return PKxRefuseFlatPattern(this, found, context);
  }
  m_body = sheet;  // a bend may have joined the first one into another
  // Takes back the state of the last compute, also on the extrusion, whose health Project reads at
  // the end.
  SetHealthy();
  // Without a sketch or bend wires there is nothing to project, and that is no failure.
  if (!GetFlatPatternSketch() || !m_bendWires)
    return {};
  if (!m_profileState || !m_extrusionFeature || !m_flatPatternPart || !m_distance || !m_featureList ||
      !PKxUtil::GetMetalBendSettings(GetFragment())) {
    SetComatose();
    return BLxResultCode{tjx::code::kNothing};
  }
  return Project(context);
}

BLxResult PKxFullFlatPatternProj::Project(GYxComputeContext* context)
{
  PKxProjectionPass pass{{GetFragment(), GetBody() ? GetBody()->GetModelerBody() : TJxBODY()}};
  // The list of faces is empty because Unfold ignores it here and starts from the stationary face.
  BLxResult result = DoCompute(pass, {});
  if (pass.first.loops.empty()) {
    // DoCompute has left the sketch alone in this case, so its curves are still there to be
    // matched when the part unfolds again.
    WithdrawBlank();
  } else if (BLxResult const drawn = Redraw(pass); !drawn.IsOk()) {
    // An edge that couldn't be drawn leaves a gap in the outline, so no blank is made from it.
    result.KeepFirst(pass.problems.emplace_back(drawn));
    WithdrawBlank();
  } else {
    result.KeepFirst(MakeBlank(pass));
  }

  ReportProblems(pass, context);
  // Unfold passes this code through unchanged for the sake of this comparison.
  if (result == PKxCode::kProjectionOverlaps)
    PKxDiagnose::Report(CreateSelfIntersectingDiagnosis(pass.first, context), this);
  // One warning among the problems is enough. A body of two lumps can give an ok result and a
  // blank, and the node is shown as sick all the same.
  if (!result.IsOk() || !pass.problems.empty() || m_extrusionFeature->IsSick() ||
      m_extrusionFeature->IsComatose())
    SetSick();
  return result;
}

// Warnings of the library are no concern of the blank's, but for an overlap.
BLxResult PKxFullFlatPatternProj::Unfold(PKxProjectionPass& pass, std::vector<TJxFACE> const&)
{
  TJxFACE const startFace = GetStationaryFace();
  // No face at all is a warning, a face without an opposite one an error. In both cases the skins
  // stay without loops, and Project withdraws the blank.
  if (!startFace)
    return pass.problems.emplace_back(BLxWarning(PKxCode::kStartFaceLost, PKxCode::kProjectionSource));
  if (!PKxUtil::FindOpposingSheetMetalFace(startFace, Thickness(), 2 * tjx::get_resabs()))
    return pass.problems.emplace_back(BLxError(PKxCode::kNoOppositeFace, PKxCode::kProjectionSource));
  if (!GetStartQRNFace())
    PutUpWithLostStartFace();

  PKxUnfoldAnalyzer bridge(Alignment(startFace).inverse(), GetBody());
  // MakeBlank sets the updating flag, so the unfolder is told of an update once a blank has been
  // attempted. The flag isn't stored with the node.
  PKxUnfoldOptions options{.m_thickness = Thickness(), .m_isUpdate = IsUpdating()};
  BLxResult result = bridge.FillOptions(options);
  if (result.IsOk())
    result = bridge.UnfoldBody(pass.first, pass.second, startFace, options);
  pass.problems = bridge.Problems();
  // The unfolding starts from one face, so further lumps don't come into the blank. The warning is
  // added after the assignment above, which would wipe it out.
  if (!result.IsError() && tjx::get_all_lumps(GetBody()->GetModelerBody()).size() > 1)
    pass.problems.push_back(BLxWarning(PKxCode::kPiecesLeftOut, PKxCode::kProjectionSource));
  // These two codes keep their meaning for the caller. Other errors are answered as one general
  // code and other warnings as success; both still stand in pass.problems.
  if (result == PKxCode::kEquationsNotProjected || result == PKxCode::kProjectionOverlaps)
    return result;
  return result.IsError() ? BLxError(PKxCode::kProjectionFailed, PKxCode::kProjectionSource) : BLxResult();
}

// Nobody has to pick it again.
void PKxFullFlatPatternProj::PutUpWithLostStartFace()
{
  OzeRef<GYxFace> const start = GetStartFace();
  auto const identifier = GetFragment()->ImmediatePredecessor<GYxFaceId>(start);
  // Only a comatose identifier is healed. The start face itself isn't replaced, so GetStartQRNFace
  // takes it up again as soon as the body has it.
  if (!identifier || !identifier->IsComatose())
    return;
  GetFragment()->RemoveDiagnosis(GetFragment()->FindDiagnosis(identifier));
  identifier->SetHealthy();
  start->SetHealthy();
}

// From the blank to the folded part; the identity without a straight edge that gives a direction on the face.
KyGeMatrix3d PKxFullFlatPatternProj::Alignment(TJxFACE const& startFace) const
{
  std::vector<TJxEDGE> edges;
  if (m_alignmentEdge && m_alignmentEdge->GetEdge())
    m_alignmentEdge->GetEdge()->GetEdgeForPreview(GetBody()->GetModelerBody(), edges);
  // With several edges the first one counts. A curved edge gives no single direction.
  if (edges.empty() || !tjx::is_LinearEdge(edges.front()))
    return {};

  KyGeVector3d const normal = tjx::face_normal(startFace, tjx::edge_start_position(edges.front()));
  // The direction is brought into the plane of the face. An edge at right angles to the face
  // leaves a zero vector, which can't span a coordinate system.
  KyGeVector3d const along = tjx::edge_start_direction(edges.front()).orthoProject(normal).normal();
  if (along.isZeroLength())
    return {};
  // The edge becomes the x axis of the blank, or else its y axis. With normal (0,0,1) and edge
  // direction (0,1,0) the second case gives x = (1,0,0) and y = (0,1,0).
  KyGeVector3d const x = m_horizontallyAligned ? along : along.crossProduct(normal);
  // Normal times x gives a right-handed system, so the blank is turned but not mirrored.
  return KyGeMatrix3d().setCoordSystem({}, x, normal.crossProduct(x), normal);
}

// When the features made anew open something that is closed in the part, the outline shows their openings.
BLxResult PKxFullFlatPatternProj::MakeBlank(PKxProjectionPass& pass)
{
  HighlightProfiles(pass.first);
  m_distance->SetValue(Thickness());
  SetIsUpdating(true);
  // Where the sheet overlaps itself, the area within the outline and that of the solid needn't
  // agree, so the comparison of areas below is passed over.
  m_mayOverlap = std::ranges::any_of(pass.Matched().edges, &PKxEdge::collision);

  BLxResult result, shown;
  // The first attempt leaves features to be made anew by the extrusion, the second goes by the
  // outline. The second is needed only if the first would cut something twice or gives a blank
  // whose area differs from the outline's.
  for (auto const preference : {PKxLoopClassifier::kAnew, PKxLoopClassifier::kByOutline}) {
    PKxLoopClassifier classifier(GetFragment(), GetFlatPatternSketch(), m_featureList, Thickness(),
                                 {&pass.first, &pass.second}, preference);
    // A punch or a pocket may show on the other skin alone.
    classifier.CheckOuterLoop(pass.Other(), false);
    // Loop 0 is the outer one, which CheckOuterLoop has just taken.
    for (std::size_t i = 1; i < pass.Other().loops.size(); ++i)
      classifier.LoopType(pass.Other().loops[i], pass.Other().edges, false);
    std::set<std::size_t> profileEdges;
    double const area = UpdateProfileState(pass.Matched(), profileEdges, classifier);
    // The answer is known once the loops have been sorted, and it spares an update of the part.
    // The second attempt doesn't ask, so at least one attempt gets as far as the part.
    if (preference == PKxLoopClassifier::kAnew && classifier.CutsTwice())
      continue;
    shown = classifier.Finish();
    UpdateDimensions();
    // The bend wires are an input of the extrusion and have to be in place before the part is
    // updated.
    if (BLxResult const tagged = UpdateBendWires(pass.Matched(), profileEdges); !tagged.IsOk()) {
      WithdrawBlank();
      return pass.problems.emplace_back(tagged);
    }

    result = UpdateFlatPatternPart();
    // An area that agrees ends the loop. On the second attempt a difference is only told, and the
    // blank stays.
    if (m_mayOverlap || std::abs(AreaOfShownSkin(pass.fromFirstSet) - area) < kSameArea * area)
      break;
    // This replaces what the classifier had to say. A sick extrusion is left out, as Project
    // already shows that on this node.
    if (preference == PKxLoopClassifier::kByOutline && !m_extrusionFeature->IsSick())
      shown = BLxWarning(PKxCode::kBlankDiffers, PKxCode::kProjectionSource);
  }
  if (!shown.IsOk())
    pass.problems.push_back(shown);
  return result;
}

double PKxFullFlatPatternProj::AreaOfShownSkin(bool isUpper) const
{
  // The first skin lies at z = 0 and faces up, the second lies one thickness below and faces down.
  // For a sheet of 2 that is z = -2.
  TJxBODY const blank = m_flatPatternPart->GetStoredSolidBody()->GetModelerBody();
  return isUpper ? AreaOfSkin(blank, 0, KyGeVector3d::kZAxis)
                 : AreaOfSkin(blank, -Thickness(), -KyGeVector3d::kZAxis);
}

// Answers the area that the outline gives the skin.
double PKxFullFlatPatternProj::UpdateProfileState(PKxDrawnOutline const& outline,
                                                  std::set<std::size_t>& usedEdges,
                                                  PKxLoopClassifier& classifier)
{
  using enum PKxLoopClassifier::InnerProfileType;
  // A second attempt must not add its loops to those of the first.
  m_profileState->ClearLoops();
  classifier.CheckOuterLoop(outline, true);
  double area = 0;
  for (PKxDMLoop const& loop : outline.loops) {
    bool const isOuter = &loop == outline.loops.data();
    // The outer loop is the first in the list. It takes the type kInnerProfile so that it is kept
    // as a profile below.
    auto const type = isOuter ? kInnerProfile : classifier.LoopType(loop, outline.edges, true);
    // The outer loop counts as positive, openings as negative, and a loop that is no profile not
    // at all. An outline of 100 with an opening of 10 and a non-profile loop of 5 gives 90.
    if (type != kNonProfileLoop)
      area += AreaWithin(loop, outline) * (isOuter ? 1 : -1);
    // The extrusion makes transferred features anew, so their loops stay out of the profile, or
    // the opening would be cut twice. Their area has been taken off above, because the finished
    // blank has the opening.
    OzeRef<PKxProfileLoop> const kept =
        type == kTransferredFeatures ? nullptr : m_profileState->AddLoop(type == kInnerProfile);

    for (std::size_t const edge : loop.edges) {
      auto const shown = outline.geometry.find(edge);
      if (shown == outline.geometry.end())
        continue;
      // In the outer outline the members of a polyline group are marked as well as the group
      // itself.
      if (auto const group = OzeCast<GYxGeometry2Group>(shown->second); group && isOuter)
        for (OzeRef<GYxGeometry2> const& member : group->GetMembers(true))
          PKxFlatPatternSketchAttribute::MarkOnce(member, kOuterOutline);
      PKxFlatPatternSketchAttribute::MarkOnce(shown->second, isOuter                 ? kOuterOutline
                                                             : type == kInnerProfile ? kInnerOutline
                                                                                     : kFeatureOutline);
      if (kept)
        kept->AppendGeometry(shown->second);
      // This includes edges of loops that weren't kept, otherwise UpdateBendWires would take the
      // outline of a transferred feature for bend lines.
      usedEdges.insert(edge);
    }
  }
  return area;
}

// ---- Bend wires

BLxResult PKxFullFlatPatternProj::UpdateBendWires(PKxDrawnOutline const& outline,
                                                  std::set<std::size_t> const& profileEdges)
{
  // The tags are given out anew, so a number must not lead to a curve from an earlier outline.
  m_bendWireTagMap.clear();
  BLxResult result;
  std::vector<TJxBODY> wires;
  for (auto const& [index, geometry] : outline.geometry) {
    if (profileEdges.contains(index))
      continue;
    // What is left over is a line of a bend: its middle line if the edge was made from faces, a
    // tangent line otherwise.
    bool const isMiddle = outline.edges[index].fromFaces;
    PKxFlatPatternSketchAttribute::MarkOnce(geometry, isMiddle ? kBendMiddleLine : kBendTangentLine);
    if (TJxBODY const wire = MakeBendWire(geometry)) {
      // The wire runs straight between two points and so has a single edge to tag. Only the first
      // failure is kept, and the other wires are still made.
      result.KeepFirst(TagBendWire(tjx::get_all_edges(wire).front(), geometry, isMiddle ? kMiddleLine : 0));
      wires.push_back(wire);
    }
  }
  m_bendWires->SetBodies(wires);
  return result;
}

BLxResult PKxFullFlatPatternProj::TagBendWire(TJxEDGE const& edge, OzeRef<GYxGeometry2> const& curve,
                                              std::uint32_t flags)
{
  std::uint32_t const number = curve->GetProfileTag().first;
  // The number shares the tag with the flag for a middle line, and a larger one would not fit
  // beside it.
  if (number > kCurveNumber)
    return BLxError(PKxCode::kSketchNumbersUsedUp, PKxCode::kProjectionSource);
  // A curve with number 0 leaves its wire without a tag, which is no failure. Number 7 on a middle
  // line is stored as 7 | kMiddleLine, while the map is keyed by 7 alone.
  if (number != 0) {
    WDxNameUtil::SetWireTag(edge, number | flags);
    SetSketchGeomFromBendWireTag(curve, static_cast<std::uint16_t>(number));
  }
  return {};
}

OzeRef<GYxGeometry2> PKxFullFlatPatternProj::GetSketchGeomFromBendWireTag(std::uint16_t tag) const
{
  // Expects the plain curve number without the flag, and answers null for a number that wasn't
  // given out.
  auto const entry = m_bendWireTagMap.find(tag);
  return entry == m_bendWireTagMap.end() ? nullptr : entry->second;
}

void PKxFullFlatPatternProj::SetSketchGeomFromBendWireTag(OzeRef<GYxGeometry2> const& geometry,
                                                          std::uint16_t tag)
{
  m_bendWireTagMap[tag] = geometry;
}

// ---- The flat-pattern part

// The extrusion reads more than its arguments: the features that it makes anew. So it always computes.
BLxResult PKxFullFlatPatternProj::UpdateFlatPatternPart()
{
  // Both marks are needed because the profile may be equal to the last one while a feature of the
  // folded part has changed.
  m_profileState->MarkEdited();
  m_extrusionFeature->MarkEdited();
  GYxComputeContext nested(true);
  return m_flatPatternPart->UpdateComponent(&nested);
}

// Without loops the extrusion refuses, and so takes the old blank away. The reason is told by this node.
void PKxFullFlatPatternProj::WithdrawBlank()
{
  // Compute calls this for a part without a sheet before it has tested these members.
  if (!m_profileState || !m_extrusionFeature || !m_flatPatternPart)
    return;
  m_profileState->ClearLoops();
  // Opened before the update, so that the messages which the empty profile brings about can be
  // dropped after it.
  BLxResultMessageParent repeated;
  UpdateFlatPatternPart();
  repeated.AbortMessages();
}

OzeRef<BLxDiagnosis> PKxFullFlatPatternProj::CreateSelfIntersectingDiagnosis(PKxOutlineSet const& outline,
                                                                             GYxComputeContext* context)
{
  std::vector<TJxEDGE> edges;
  GYxNodeSet makers;
  for (PKxEdge const& edge : outline.edges) {
    // Only a collision that can be traced to an edge of the folded body can be shown there.
    if (!edge.collision || !edge.edge)
      continue;
    edges.push_back(edge.edge);
    // The face noted with the edge is preferred, because it tells which feature the overlap comes
    // from.
    TJxFACE const face = edge.face ? edge.face : tjx::get_face(edge.edge);
    if (OzeRef<GYxFeature> const maker = PKxNameUtil::GetOwnerFeatureNode(GetFragment(), face)) {
      // A feature inside a collector is represented by the collector. As the makers form a set,
      // two colliding edges of one feature give one entry.
      OzeRef<GYxNode> const collector = GYxBrowserCollector::ParentOf(*maker);
      makers.insert(collector ? collector : maker);
    }
  }

  auto const overlap = PKxDiagnose::NewIfWanted<PKxDiagFlatComputeFailures>(context, OzeRefTo(this), edges);
  // Without a wanted diagnosis the answer is empty.
  if (!overlap)
    return {};
  BLxResult const reason = BLxWarning(PKxCode::kFeatureOverlapsInBlank, PKxCode::kProjectionSource);
  for (OzeRef<GYxNode> const& maker : makers) {
    // A collector is named by its node and a feature by its id, so the two need different kinds of
    // diagnosis.
    if (auto const collector = OzeCast<GYxBrowserCollector>(maker))
      overlap->AddChild(
          PKxDiagnose::New<PKxDiagBrowserCollectorModelingFailure>(collector, GetFragment(), reason).Get());
    else
      overlap->AddChild(PKxDiagnose::New<GYxDiagFeatureModelingFailure>(WDxFeatureTag{maker->GetNodeId()},
                                                                        GetFragment(), reason)
                            .Get());
  }
  return overlap;
}

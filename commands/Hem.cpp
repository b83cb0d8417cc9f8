#include "commands/Hem.h"

#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/Main/Hem/PKxHem.h"
#include "Plekt/diagnoses/PKxHemCodes.h"
#include "commands/FeatureParts.h"
#include "commands/Parameters.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/sketches/GYxBoundaryExtractor.h"
#include "host/gy/sketches/GYxProfile.h"

//   parameters -> hem profile -> sketch -> ... -> wire -------------+
//   picked edge -> edge set, extent -> direction -------------------+-> hem
//   parameters -> connection, relief, transition and unfold style --+
namespace commands {
namespace {

OzeRef<PKxHemProfile> NewProfile(SheetMetalPart const& part, HemOptions const& options,
                                 BendParameters const& bend)
{
  PKxHemProfile::Parameters const parameters{
      .thickness = bend.thickness,
      .radius = bend.radius,
      .length = part.NewLength(options.length),
      .gap = part.NewLength(options.gap, meaning::kGap),
      .angle = part.NewAngle(options.angle.value_or(options.shape == kTearDrop ? 210 : 270)),
      .reverseSide = NewFlag(part, options.reversed)};
  switch (options.shape) {
    case kDouble:
      return part.New<PKxDoubleHemProfile>(parameters);
    case kRolled:
      return part.New<PKxRolledHemProfile>(parameters);
    case kTearDrop:
      return part.New<PKxTearDropHemProfile>(parameters);
    default:
      return part.New<PKxHemProfile>(parameters);
  }
}

OzeRef<GYxWire> DrawSection(SheetMetalPart const& part, PKxHemProfile& profile, TJxEDGE const& edge)
{
  OzeRef<GYxProfile> region;
  OzeRef<GYxPlanarSketch> sketch;
  Require(profile.CreateSketchAndProfile(edge, part.Part(), region, sketch));
  auto const wire = part.New<GYxWire3d>();
  part.New<GYxBoundaryExtractor>(region->GetWireSet(), wire);
  return wire;
}

// The two arguments that say where along which edge the hem lies.
struct Stretch {
  Stretch(SheetMetalPart const& part, BendParameters const& bend, FlangeEdge const& picked,
          OzeRef<GYxMatchedBody> const& body)
  {
    OzeRef<GYxEdgeId> const id = NewEdgeId(part, picked.edge);
    OzeRef<PKxFlangeExtent> const extent = NewExtent(part, bend, picked.edge, id, picked.extent);
    extent->SetMatchedBody(body);
    direction = extent->GetExtentDir();
    edges = NewCollectedSet<GYxEdgeSet>(part, {id->GetEdge()});
  }

  OzeRef<GYxVector3> direction;
  OzeRef<GYxEdgeSet> edges;
};

GYxNodeSet Unread(GYxNodeSet const& nodes)
{
  GYxNodeSet unread;
  for (OzeRef<GYxNode> const& node : nodes) {
    if (GYxNodeSet readers;
        node && node->GetFragment()->GetImmediateDependents(node, readers).IsOk() && readers.empty())
      unread.insert(node);
  }
  return unread;
}

OzeRef<GYxFeature> NewHem(SheetMetalPart const& part, HemOptions const& options)
{
  OzeRef<GYxBody> const body = part.BodyOf(options.edge.edge);
  OzeRef<GYxMatchedBody> const matched = NewMatchedBody(part, body);
  BendParameters bend = NewBendParameters(part, body, options.radius, options.relief);
  OzeRef<PKxHemProfile> const profile = NewProfile(part, options, bend);
  profile->SetMatchedBody(matched);
  OzeRef<GYxWire> const wire = DrawSection(part, *profile, options.edge.edge);
  Stretch const stretch(part, bend, options.edge, matched);

  // The sheet is cut back by the thickness and this radius, and just there the section must begin.
  if (options.shape == kSingle || options.shape == kDouble)
    bend.radius = part.NewLength(profile->GetGap()->GetName() + L" / 2", meaning::kHemBendRadius);
  return NewPrimitive(
      part, PKxHem::g_guid,
      {
          {PKxHem::kProfile, wire},
          {PKxHem::kDirection, stretch.direction},
          {PKxHem::kThickness, bend.thickness},
          {PKxHem::kConnection, NewConnection<PKxHemConnectionState>(part, bend, PKxBendType::kSingleBend)},
          {PKxHem::kEdges, stretch.edges},
          {PKxHem::kRelief, NewRelief(part, bend, options.relief)},
          {PKxHem::kBody, matched},
          {PKxHem::kDimensions, part.New<GYxFeatureDimInfoState>()},
          {PKxHem::kTransition, NewTransition(part, body, {})},
          {PKxHem::kUnfoldStyle, NewUnfoldStyleState(part, body, options.unfoldStyle)},
      });
}

}  // namespace

Hem::Hem(OzeRef<GYxNode> const& entry) : m_feature(FeatureOfKind(entry, PKxHem::g_guid)) {}

OzeRef<PKxHemProfile> Hem::Profile() const
{
  return Alive(PKxHem::FindHemProfile(Feature()->GetState<GYxWire>(PKxHem::kProfile)));
}

BLxResult Hem::SetEdge(SheetMetalPart& part, FlangeEdge const& edge)
{
  part.RequireOwn(m_feature);
  auto const matched = Alive(m_feature->GetState<GYxMatchedBody>(PKxHem::kBody));
  auto const connection = Alive(m_feature->GetState<PKxHemConnectionState>(PKxHem::kConnection));
  if (part.BodyOf(edge.edge) != matched->GetBody())
    throw Refusal(BLxError(PKxCode::kHemStaysOnItsBody));
  auto const direction = m_feature->GetState<GYxVector3>(PKxHem::kDirection);
  OzeRef<PKxFlangeExtent> const extent = PKxHem::FindFlangeExtent(direction);
  GYxNodeSet const former{direction, extent, m_feature->GetState<GYxEdgeSet>(PKxHem::kEdges)};

  Transaction transaction(part);
  Stretch const stretch(
      part, {.thickness = connection->GetThickness(), .reliefWidth = connection->GetReliefWidth()}, edge,
      matched);
  Require(Profile()->EditSketchAndProfile(edge.edge, part.Part()));
  m_feature->SetState(PKxHem::kDirection, stretch.direction);
  m_feature->SetState(PKxHem::kEdges, stretch.edges);
  transaction.Commit();
  GYxNodeSet inputs;
  if (extent)
    Require(part.Fragment()->GetImmediateDependencies(extent, inputs));
  Require(GYxFeatureUtil::DeleteNodes(former, true));
  Require(GYxFeatureUtil::DeleteNodes(Unread(inputs), true));
  return part.Update();
}

Hem AddHem(SheetMetalPart& part, HemOptions const& options)
{
  Transaction transaction(part);
  OzeRef<GYxFeature> const hem = NewHem(part, options);
  Finish(part, hem, transaction);
  return Hem(hem);
}

}  // namespace commands

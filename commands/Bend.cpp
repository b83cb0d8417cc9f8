//   a bend     picked edges ----------------------------------+
//              parameters -> connection, relief, transition --+-> bend
//
//   of a face  picked edges -> plate -> the edges it has trimmed --+
//              the same states --^---------------------------------+-> bend
#include "commands/Bend.h"

#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Flange/PKxFlangeFeature.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "commands/FeatureParts.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/tjx/queries/TJxQueries.h"

namespace commands {
namespace {

OzeRef<GYxEdgeSet> NewPickedEdges(SheetMetalPart const& part, std::vector<TJxEDGE> const& edges)
{
  GYxStates picks;
  for (TJxEDGE const& edge : edges)
    picks.emplace_back(NewEdgeId(part, edge)->GetEdge());
  return NewCollectedSet<GYxEdgeSet>(part, picks);
}

OzeRef<PKxBendConnectionState> NewJoint(SheetMetalPart const& part, BendParameters const& bend,
                                        BendOptions const& options)
{
  auto const connection = NewConnection(part, bend, PKxBendType::kUndetermined);
  connection->SetJoggleType(static_cast<PKxBendType::PKxBendTypeValue>(options.doubleBend));
  connection->GetFlipFixedEdge()->SetValue(options.flipFixedEdge);
  connection->GetBendExtendAligned()->SetValue(options.extendAligned);
  if (!options.edges.empty())
    connection->GetReferenceDirection()->SetVector(tjx::edge_start_direction(options.edges.front()));
  return connection;
}

OzeRef<GYxFeature> NewBend(SheetMetalPart const& part, OzeRef<GYxEdgeSet> const& edges,
                           OzeRef<GYxBody> const& body, BendOptions const& options)
{
  BendParameters const bend = NewBendParameters(part, body, options.radius, options.relief);
  return NewPrimitive(part, PKxBend::g_guid,
                      {
                          {PKxBend::kEdges, edges},
                          {PKxBend::kRadius, bend.radius},
                          {PKxBend::kThickness, bend.thickness},
                          {PKxBend::kConnection, NewJoint(part, bend, options)},
                          {PKxBend::kRelief, NewRelief(part, bend, options.relief)},
                          {PKxBend::kDimensions, part.New<GYxFeatureDimInfoState>()},
                          {PKxBend::kTransition, NewTransition(part, body, options.transition)},
                          {PKxBend::kUnfoldStyle, NewUnfoldStyleState(part, body, options.unfoldStyle)},
                          {PKxBend::kBodies, NewBodySet(part, body)},
                      });
}

OzeRef<GYxNode> BendOf(OzeRef<GYxNode> const& entry)
{
  auto const face = OzeCast<PKxFaceFeature>(entry);
  return face && face->GetBend() ? face->GetBend() : entry;
}

}  // namespace

Bend::Bend(OzeRef<GYxNode> const& entry) : m_feature(FeatureOfKind(BendOf(entry), PKxBend::g_guid)) {}

OzeRef<GYxReal> Bend::Radius() const
{
  return Feature()->GetState<GYxReal>(PKxBend::kRadius);
}

Bend AddBend(SheetMetalPart& part, BendOptions const& options)
{
  if (options.edges.empty())
    throw Refusal(BLxError(code::kEmptySelection));
  Transaction transaction(part);
  OzeRef<GYxFeature> const bend =
      NewBend(part, NewPickedEdges(part, options.edges), part.BodyOf(options.edges.front()), options);
  Finish(part, bend, transaction);
  return Bend(bend);
}

OzeRef<GYxFeature> NewBendOfPlate(SheetMetalPart const& part, OzeRef<GYxFeature> const& plate,
                                  OzeRef<GYxBody> const& body, BendOptions const& options)
{
  auto const trimmedEdges = part.New<GYxEdgeSet>();
  plate->SetState(PKxPlate::kTrimmedEdges, trimmedEdges);
  if (!options.edges.empty())
    plate->SetState(PKxPlate::kEdges, NewPickedEdges(part, options.edges));

  OzeRef<GYxFeature> const bend = NewBend(part, trimmedEdges, body, options);
  plate->SetState(PKxPlate::kConnection, bend->GetState<GYxState>(PKxBend::kConnection));
  plate->SetState(PKxPlate::kRelief, bend->GetState<GYxState>(PKxBend::kRelief));
  plate->SetState(PKxPlate::kTransition, bend->GetState<GYxState>(PKxBend::kTransition));
  return bend;
}

}  // namespace commands

/*
 * Stores an alignment of the blank as nodes in the flat part's fragment, then updates the part.
 * The picked line, two switches and an angle become input states, gathered under one data node. A
 * single aligner per fragment points to the data in force through its choice. A new alignment is
 * chosen first and checked after, so a refusal has to put the earlier choice back. Only once the
 * new one is committed are the earlier data and their inputs deleted.
 */
#include "commands/AlignBlank.h"

#include <numbers>

#include "Plekt/FlatPattern/Aligner/PKxQRNFlatPatternAlignerData.h"
#include "Plekt/FlatPattern/Aligner/PKxQRNFlatPatternNamedAligner.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/bodies/GYxMatchedVertex.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxChosenState.h"
#include "host/gy/features/GYxFeature.h"

namespace commands {
namespace {

using Aligner = PKxQRNFlatPatternNamedAligner;
using Data = PKxQRNFlatPatternAlignerData;

// What the user is told about any node of an alignment stands under this name.
constexpr wchar_t kLabel[] = L"Alignment";

template <class Node, class... Arguments>
OzeRef<Node> New(OzeRef<GYxPart> const& flatPart, Arguments&&... arguments)
{
  OzeRef<Node> const node =
      OzeNew<Node>(flatPart, flatPart->GetFragment(), std::forward<Arguments>(arguments)...);
  node->SetBrowserLabel(kLabel);
  return node;
}

template <class Matched, class Identifier, class Entity>
OzeRef<GYxState> Picked(OzeRef<GYxPart> const& flatPart, Entity const& entity)
{
  // An entity that belongs to no body of the flat part is refused here, before any node is made
  // for it.
  OzeRef<GYxBody> const body = flatPart->GetBody(entity);
  if (!body)
    throw Refusal(BLxError(code::kNotOfThePart));
  // What a later feature makes is not there yet when the blank is turned.
  if (auto const maker = flatPart->GetFragment()->ImmediatePredecessor<GYxFeature>(body);
      maker && maker->GetPrevious())
    throw Refusal(BLxError(code::kAlignedByCosmeticLine));
  OzeRef<Matched> const matched = New<Matched>(flatPart);
  // The identifier is not returned: it hangs on the matched state, and DeleteWithInputs finds it
  // again as that state's predecessor.
  New<Identifier>(flatPart, body, entity, matched);
  return matched;
}

GYxStates PickedLine(OzeRef<GYxPart> const& flatPart, std::variant<TJxEDGE, TwoVertices> const& line)
{
  if (auto const* const edge = std::get_if<TJxEDGE>(&line))
    return {Picked<GYxMatchedEdge, GYxEdgeId>(flatPart, *edge)};
  // Two vertices give two states, start before end, where an edge gives one. The data thus have
  // five inputs or four.
  auto const& [start, end] = std::get<TwoVertices>(line);
  return {Picked<GYxMatchedVertex, GYxVertexId>(flatPart, start),
          Picked<GYxMatchedVertex, GYxVertexId>(flatPart, end)};
}

OzeRef<Data> NewData(OzeRef<GYxPart> const& flatPart, AlignOptions const& options)
{
  GYxStates inputs = PickedLine(flatPart, options.line);
  inputs.push_back(New<GYxBool>(flatPart, options.horizontal));
  inputs.push_back(New<GYxBool>(flatPart, options.reversed));
  // Degrees are only the unit of the parameter; its value is stored in radians, so 90 goes in as
  // 1.5708.
  inputs.push_back(New<GYxReal>(flatPart, flatPart->GetFragment()->GetDimensionName(),
                                options.degrees * std::numbers::pi / 180,
                                GYxUnitComplex(GYxUnit::Symbol::kDegree)));

  OzeRef<Data> const data = New<Data>(flatPart);
  auto const collector = OzeNew<PKxQRNFlatPatternAlignerDataCollector>(data, data, flatPart->GetFragment());
  collector->SetBrowserLabel(kLabel);
  for (OzeRef<GYxState> const& input : inputs) {
    // Collector and data get the same inputs in the same order: line, horizontal, reversed, angle.
    // The collector's list is what DeleteWithInputs later walks through.
    collector->Add(input);
    data->Add(input);
  }
  return data;
}

void DeleteWithInputs(OzeRef<Data> const& data)
{
  OzeRef<GYxStateCollector> const collector = data ? data->GetCollector() : nullptr;
  // Without an earlier alignment `data` is null and the loop has nothing to do. Each identifier
  // goes before its input, because it can be found only through that input.
  for (OzeRef<GYxState> const& input : collector ? collector->States() : GYxStates()) {
    Oze::Delete(data->GetFragment()->ImmediatePredecessor<GYxBrepId>(input));
    Oze::Delete(input);
  }
  Oze::Delete(collector);
  Oze::Delete(data);
}

}  // namespace

void AlignBlank(FlatPattern const& pattern, AlignOptions const& options)
{
  OzeRef<GYxPart> const flatPart = pattern.Part();
  Transaction transaction(flatPart->GetFragment());
  OzeRef<Data> const data = NewData(flatPart, options);
  OzeRef<Aligner> aligner = flatPart->GetFragment()->FirstNode<Aligner>();
  if (!aligner)
    aligner =
        New<Aligner>(flatPart, pattern.Feature(), New<GYxChosenState>(flatPart), Aligner::kCurrentBirthday);

  // Must be read before the choice changes, as it is needed both to undo a refusal and to clean up
  // after success.
  OzeRef<Data> const earlier = aligner->GetChosenAlignerData();
  aligner->GetChoice()->SetChosenState(data);
  if (BLxResult const possible = aligner->Check(); !possible.IsOk()) {
    aligner->GetChoice()->SetChosenState(earlier);
    throw Refusal(possible);
  }
  transaction.Commit();
  DeleteWithInputs(earlier);

  BLxResultMessageParent messages;
  // Comes after commit and clean-up, so the blank is computed with the new alignment alone.
  flatPart->UpdateComponent();
  messages.AbortMessages();
}

}  // namespace commands

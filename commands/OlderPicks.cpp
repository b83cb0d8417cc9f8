// Gives the picks of faces in older documents today's names when they are loaded.

#include <algorithm>
#include <ranges>

#include "commands/Parameters.h"
#include "commands/SheetMetalPart.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxFaceSet.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/features/GYxBrowserUtil.h"
#include "host/gy/features/GYxFeature.h"
#include "host/wd/WDxNameUtil.h"

namespace commands {
namespace {

using FacePick = OzeRef<GYxFaceId>;
using Faces = std::vector<TJxENTITY>;

std::vector<FacePick> OlderPicksIn(GYxFragment const& fragment)
{
  std::vector<FacePick> older;
  for (OzeRef<GYxNode> const& node : fragment.GetNodes())
    if (auto const pick = OzeCast<GYxFaceId>(node); pick && pick->GetBody() && !pick->HasLastingName())
      older.push_back(pick);
  return older;
}

// What made a face and those beside it was in force when that was picked. Answers what was suppressed since.
GYxNodes UnsuppressMakers(GYxFragment const& fragment, WDxName const& face)
{
  GYxNodes suppressed;
  for (std::uint32_t const maker : WDxNameUtil::GetMakers(face))
    if (OzeRef<GYxNode> const entry = EntryOf(fragment.GetNode(maker)))
      std::ranges::copy_if(WithChildren(entry), std::back_inserter(suppressed),
                           &GYxNode::IsDirectlySuppressed);
  for (OzeRef<GYxNode> const& node : suppressed)
    node->SetDirectlySuppressed(false);
  return suppressed;
}

// Notches may have parted a bend since. Of the strips that holes have left of one part, the first counts.
Faces OneOfEachPart(GYxBody const& body, Faces const& faces)
{
  Faces parts, known;
  for (TJxENTITY const& face : faces)
    if (std::ranges::count(known, face) == 0) {
      parts.push_back(face);
      std::ranges::copy(body.Match(WDxNameUtil::MakeNameOfPick(face)), std::back_inserter(known));
    }
  return parts;
}

// In a copy of the part, which this rolls back to before the feature, a face still lies where it was picked.
Faces FindInCopy(SheetMetalPart& copy, FacePick const& pick, OzeRef<GYxNode> const& entryBefore)
{
  GYxNodes const suppressed = UnsuppressMakers(*copy.Fragment(), pick->GetName());
  copy.RollBackTo(copy.Fragment()->GetNode(entryBefore->GetNodeId()));
  auto const body = OzeCast<GYxBody>(copy.Fragment()->GetNode(pick->GetBody()->GetNodeId()));
  Faces faces = OneOfEachPart(*body, body->Match(pick->GetName()));
  for (OzeRef<GYxNode> const& node : suppressed)
    node->SetDirectlySuppressed(true);
  return faces;
}

// Empty for the pick of any feature but an unfold or refold.
OzeRef<GYxStateCollector> ChosenBendsWith(FacePick const& pick)
{
  OzeRef<GYxFragment> const fragment = pick->GetFragment();
  return fragment->ImmediatePredecessor<GYxStateCollector>(fragment->FirstSuccessor<GYxFaceSet>(pick));
}

void Rename(SheetMetalPart const& part, FacePick const& pick, Faces const& faces)
{
  if (faces.empty())
    return;
  pick->Rename(WDxNameUtil::MakeNameOfPick(faces.front()));
  OzeRef<GYxStateCollector> const bends = ChosenBendsWith(pick);
  if (!bends)
    return;
  for (TJxENTITY const& face : faces | std::views::drop(1)) {
    auto const further = part.New<GYxMatchedFace>();
    part.New<GYxFaceId>(pick->GetBody(), TJxFACE(face), further);
    bends->Add(further);
  }
}

}  // namespace

void SheetMetalPart::RenameOlderPicks(std::filesystem::path const& file) const
{
  std::vector<FacePick> const older = OlderPicksIn(*Fragment());
  if (older.empty())
    return;
  SheetMetalPart copy = Open(file);
  GYxNodes const entries = GYxBrowserUtil::GetTopLevelBrowserNodes(Fragment());
  for (std::size_t i = 1; i < entries.size(); ++i)  // before the first there is no face
    for (FacePick const& pick : older)
      if (EntryOf(pick) == entries[i])
        Rename(*this, pick, FindInCopy(copy, pick, entries[i - 1]));
}

}  // namespace commands

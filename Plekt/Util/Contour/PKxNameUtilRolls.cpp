// The ends of a contour roll, parted into one face for each leg and bend of its section.

#include <cmath>
#include <map>
#include <optional>

#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

using Corners = std::pair<TJxVERTEX, TJxVERTEX>;

// Empty for an entity without a name attribute, so callers can tell it from a tag whose numbers
// are zero.
std::optional<WDxGenTag> TagOf(TJxENTITY const& entity)
{
  auto const attribute = WDxNameUtil::FindNameTagAttrib(entity);
  return attribute ? std::optional(WDxNameUtil::GetGenTag(attribute)) : std::nullopt;
}

// Front and back vertices with the same numbers, one thickness apart, that no edge joins yet.
std::vector<Corners> FindOpenTwins(TJxBODY const& body, double thickness)
{
  // Several vertices may share a pair of numbers, so each key holds a list and the distance
  // decides who belongs together.
  std::map<std::pair<std::uint32_t, std::uint32_t>, std::vector<TJxVERTEX>> fronts, backs;
  for (TJxVERTEX const& vertex : tjx::get_all_vertices(body)) {
    std::optional<WDxGenTag> const tag = TagOf(vertex);
    if (tag && tag->Has(WDxGenTag::kSheetMetal | WDxGenTag::kFrontVertex))
      fronts[{tag->first, tag->second}].push_back(vertex);
    else if (tag && tag->Has(WDxGenTag::kSheetMetal | WDxGenTag::kBackVertex))
      backs[{tag->first, tag->second}].push_back(vertex);
  }

  std::vector<Corners> twins;
  for (auto const& [numbers, vertices] : fronts)
    for (TJxVERTEX const& front : vertices)
      for (TJxVERTEX const& back : backs[numbers]) {
        double const apart = tjx::get_position(front).distanceTo(tjx::get_position(back));
        // With thickness 2, a back vertex 2 away is a twin and one with the same numbers 50 away
        // is not. Pairs already joined by an edge need no parting line.
        if (std::abs(apart - thickness) < tjx::get_resabs() && !tjx::find_common_edge(front, back))
          twins.emplace_back(front, back);
      }
  return twins;
}

// After the curve of the section that follows the parting edge round the face.
void NameEndPiece(TJxFACE const& face, TJxEDGE const& parting)
{
  // Set before the tags are looked at, so a piece that cannot be named is marked as well.
  tjx::set_no_combine_attrib(face);
  // Each of the two faces has its own coedge on the parting edge, so the same step leads to a
  // different curve in each.
  std::optional<WDxGenTag> const curve =
      TagOf(tjx::get_edge(tjx::get_next_coedge(tjx::find_coedge(parting, face))));
  std::optional<WDxGenTag> tag = TagOf(face);
  if (!curve || !tag)
    return;
  // `tag` is a copy. Its other numbers and flags are kept, and nothing changes on the face until
  // it is written back below.
  tag->SetProfileNumber(curve->first);
  tag->SetPathNumber(curve->second);
  tag->flags |= WDxGenTag::kBendEnd;
  WDxNameUtil::SetGenTag(WDxNameUtil::FindNameTagAttrib(face), *tag);
}

}  // namespace

BLxResult PKxNameUtil::TagContourRollFaces(TJxBODY const& body, double thickness)
{
  // Collected before the split, because afterwards the new edges join these pairs and they would
  // no longer be found. Without open twins there is nothing to part, and that is a success.
  std::vector<Corners> const twins = FindOpenTwins(body, thickness);
  if (twins.empty())
    return {};
  std::vector<std::unique_ptr<KyGeCurve3d>> lines;
  for (auto const& [front, back] : twins)
    lines.push_back(std::make_unique<KyGeLineSeg3d>(tjx::get_position(front), tjx::get_position(back)));
  BLxResult const result = tjx::SplitFacesWithDetailEdges(lines, body);

  for (auto const& [front, back] : twins) {
    // This edge is the one that the split has drawn between the twins.
    TJxEDGE const parting = tjx::find_common_edge(front, back);
    for (TJxFACE const& face : tjx::get_all_faces(parting))
      NameEndPiece(face, parting);
  }
  return result;
}

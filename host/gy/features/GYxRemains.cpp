#include "host/gy/features/GYxRemains.h"

#include <functional>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "host/blxdiag/BLxDiagnosis.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxFragmentContainer.h"
#include "host/gy/core/GYxScalar.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/oze/OzeAs.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeReferences.h"
#include "host/oze/OzeRoots.h"
#include "host/oze/OzeSegment.h"

namespace {

using Objects = std::vector<OzeRefBase>;
using ObjectSet = std::unordered_set<OzeRefBase>;

// Not one of the many that a feature has made for itself.
bool IsOfThePartOrUser(GYxScalar const& parameter)
{
  return parameter.IsUserParameter() || parameter.IsDocumentParameter() || parameter.IsInternalParameter() ||
         parameter.IsExportedParameter() || parameter.IsKeyParameter() || parameter.IsLinkedParameter();
}

// A child stands in the browser for as long as its collector does.
bool LastsByItself(OzeRefBase const& object, GYxNodeSet const& going)
{
  if (auto const* const parameter = OzeAs<GYxScalar>(object))
    return IsOfThePartOrUser(*parameter);
  if (auto const* const node = OzeAs<GYxNode>(object))
    return node->IsBrowserVisible() && !going.contains(GYxBrowserCollector::ParentOf(*node));
  return OzeCast<GYxFragment>(object) || dynamic_cast<GYxFragmentContainer*>(object.GetTarget());
}

// A list that follows a dead reference is taken as far as it got, as the graph does.
GYxNodeSet OutputsOf(OzeRef<GYxNode> const& node)
{
  GYxNodeSet outputs;
  try {
    if (auto const* const constraint = OzeAs<GYxDirectedConstraint>(node))
      constraint->GetDependents(&outputs);
  } catch (std::logic_error const&) {
  }
  return outputs;
}

class Search {
public:
  explicit Search(OzeSegment const& segment) : m_segment(segment) {}

  // These, and all that they lead to without entering what `isBarred` names.
  ObjectSet Reached(Objects open, std::function<bool(OzeRefBase const&)> const& isBarred)
  {
    ObjectSet reached(open.begin(), open.end());
    while (!open.empty()) {
      OzeRefBase const object = open.back();
      open.pop_back();
      for (OzeRefBase const& next : LinksOf(object))
        if (!reached.contains(next) && !isBarred(next)) {
          reached.insert(next);
          open.push_back(next);
        }
    }
    return reached;
  }

  // Those nodes among the candidates to which nothing else leads but what is going. A tool or a style finds
  // its own nodes by their ids, so these stay.
  GYxNodeSet Unneeded(ObjectSet candidates, GYxNodeSet const& going)
  {
    for (std::uint32_t const place : OzeRoots::kAll)
      candidates.erase(m_segment.GetRoot(place));
    Objects others;
    for (OzeRef<OzeVMeta> const& object : m_segment.Objects())
      if (!candidates.contains(object))
        others.push_back(object);
    ObjectSet const needed =
        Reached(others, [&](OzeRefBase const& object) { return going.contains(OzeCast<GYxNode>(object)); });

    GYxNodeSet unneeded;
    for (OzeRefBase const& object : std::set<OzeRefBase>(candidates.begin(), candidates.end())) {
      OzeRef<GYxNode> const node = OzeCast<GYxNode>(object);
      if (node && GYxPart::Of(*node) && !needed.contains(node) && !going.contains(node))
        unneeded.insert(node);
    }
    return unneeded;
  }

private:
  Objects const& LinksOf(OzeRefBase const& object)
  {
    auto const [entry, isNew] = m_links.try_emplace(object);
    if (isNew)
      entry->second = FindLinksOf(object);
    return entry->second;
  }

  static Objects FindLinksOf(OzeRefBase const& object)
  {
    // A fragment lists all its nodes, and a diagnosis names what it is about: neither needs them.
    if (OzeCast<GYxFragment>(object) || OzeCast<BLxDiagnosis>(object))
      return {};
    Objects links = Oze::ReferencesOf(*object.GetTarget());
    OzeRef<GYxNode> const node = OzeCast<GYxNode>(object);
    if (!node || !node->GetFragment())
      return links;

    GYxNodeSet linked = OutputsOf(node);
    node->GetFragment()->GetImmediateDependencies(node, linked);
    if (auto const* const sketch = OzeAs<GYxPlanarSketch>(node); sketch && sketch->IsBrowserVisible())
      linked.insert(sketch->GetOutlines());
    links.insert(links.end(), linked.begin(), linked.end());
    return links;
  }

  OzeSegment const& m_segment;
  std::unordered_map<OzeRefBase, Objects> m_links;
};

}  // namespace

GYxNodeSet GYxRemains::Of(GYxNodeSet const& going)
{
  Search search(*Oze::DatabaseOf(*going.begin())->GetMainSegment());
  ObjectSet candidates = search.Reached(
      {going.begin(), going.end()}, [&](OzeRefBase const& object) { return LastsByItself(object, going); });
  return search.Unneeded(std::move(candidates), going);
}

/*
 * The sketch keeps its geometry, constraints, texts and pictures in lists, numbers the geometry
 * with tags, and moves points until its dimensions hold. What is added or deleted ends in
 * ContentChanged, which makes the fragment ask for the dependencies again; each compute then
 * refreshes the normal and solves the dimensions. Entries of the lists turn null when their nodes
 * are deleted elsewhere, so readers filter them or test each one. Deletions first gather all that
 * must go along and then pass through DeleteContent, which may end the sketch itself.
 */
#include "host/gy/sketches/GYxPlanarSketch.h"

#include <algorithm>
#include <array>
#include <bit>
#include <map>

#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxDiagOfFeature.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/sketches/GYxBoundaryExtractor.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxPicture.h"
#include "host/gy/sketches/GYxPlaneAligner.h"
#include "host/gy/sketches/GYxProfile.h"
#include "host/gy/sketches/GYxProfileTagAttribute.h"
#include "host/gy/sketches/GYxSketch2dGeomTraverser.h"
#include "host/gy/sketches/GYxSketchCodes.h"
#include "host/gy/sketches/GYxSketchConstraints.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxString.h"
#include "host/oze/OzeClass.h"
#include "host/wd/WDxVersions.h"

OZE_CLASS(GYxPlanarSketch, GYxDirectedConstraint, 1, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000031}",
          GYxSketchOccGeom)

namespace {

constexpr std::uint32_t kSketchLabel = 0x60041801;

// Fowler-Noll-Vo.
struct CheckSum {
  std::uint32_t value = 2166136261;

  // The order of the numbers counts, because each byte is mixed into the sum so far, and the
  // product wraps at 32 bits. The bytes of the double are taken as they are, so 0.0 and -0.0 give
  // different sums though they compare equal.
  void Add(double number)
  {
    for (std::uint8_t const byte : std::bit_cast<std::array<std::uint8_t, sizeof number>>(number))
      value = (value ^ byte) * 16777619;
  }
};

// Takes the list by value, so the member it comes from keeps its null entries and its order.
template <class T>
std::vector<OzeRef<T>> Living(std::vector<OzeRef<T>> nodes)
{
  std::erase(nodes, nullptr);
  return nodes;
}

}  // namespace

GYxPlanarSketch::GYxPlanarSketch(OzeRef<GYxFragment> const& fragment, OzeRef<GYxTransform> transform)
    : GYxDirectedConstraint(fragment),
      m_transform(std::move(transform)),
      m_normal(OzeNew<GYxVector3>(this, fragment))
{
  // Without this the normal node would hold no direction of the transform until the first compute.
  RefreshNormal();
}

void GYxPlanarSketch::ResetTransform(OzeRef<GYxTransform> transform)
{
  // A different transform node means a different dependency, so the fragment has to hear of it.
  // The same node again is no change of content, but the normal is still brought up to date.
  if (std::exchange(m_transform, transform) != transform)
    ContentChanged();
  RefreshNormal();
}

OzeRef<GYxNode> GYxPlanarSketch::GetPlacementNode() const
{
  OzeRef<GYxTransformer> const aligner = GYxSketchUtil::SketchAligner(OzeRefTo(this));
  if (auto const onPlane = OzeCast<GYxPlaneAligner>(aligner))
    return onPlane->PlaneInput();
  if (auto const onFace = OzeCast<GYxFaceAligner>(aligner))
    return onFace->FaceInput();
  return {};
}

GYxNodeSet GYxPlanarSketch::Traversers() const
{
  GYxNodeSet traversers;
  if (GetFragment())
    GetFragment()->GetImmediateKindOfSuccessors(OzeRefTo(this), OzeMeta<GYxSketch2dGeomTraverser>::Get(),
                                                traversers);
  return traversers;
}

GYxNodeSet GYxPlanarSketch::GetOutlines() const
{
  // The result starts with the traversers themselves; for a profile the boundary extractors behind
  // its wire set join them. The loop walks a set of its own, since this one grows meanwhile.
  GYxNodeSet outlines = Traversers();
  for (OzeRef<GYxNode> const& traverser : Traversers())
    if (OzeRef<GYxProfile> const profile = OzeCast<GYxProfile>(traverser))
      GetFragment()->GetImmediateKindOfSuccessors(profile->GetWireSet(), OzeMeta<GYxBoundaryExtractor>::Get(),
                                                  outlines);
  return outlines;
}

bool GYxPlanarSketch::IsConsumed() const
{
  return std::ranges::any_of(Traversers(), [&](OzeRef<GYxNode> const& traverser) {
    return bool(GetFragment()->FirstSuccessor<GYxFeature>(traverser));
  });
}

void GYxPlanarSketch::MakeDefaultBrowserLabel()
{
  SetBrowserLabel(BLx::LoadBLxMessage(kSketchLabel) +
                  std::to_wstring(GetFragment()->GetCounter(GetMeta()->GetClassGuid())));
}

void GYxPlanarSketch::AddGeometry(OzeRef<GYxGeometry2> const& geometry, WDxGenTag const& tag)
{
  // Points and curves draw on one counter: two points and then a line get 1, 2 and 3.
  WDxGenTag given = tag;
  if (given == WDxGenTag() && OzeCast<GYxPoint2>(geometry))
    given.SetProfileVertexTag(m_nextTagNumber);
  else if (given == WDxGenTag())
    given.SetProfileEdgeTag(m_nextTagNumber);
  // Moves the counter past a tag that was brought along. With 4 as the next number, a tag with 9
  // makes it 10, while one with 2 leaves it at 4.
  m_nextTagNumber = std::max(m_nextTagNumber, given.first + 1);

  // A clone may still carry the tag of its source. That has to go before the new attribute is
  // made, or the geometry would have two.
  if (auto const ofClone = geometry->FindAttribute<GYxProfileTagAttribute>())
    geometry->DeleteAttribute(ofClone);
  OzeNew<GYxProfileTagAttribute>(geometry, geometry, given);
  m_geometries.push_back(geometry);
  ContentChanged();
}

bool GYxPlanarSketch::DeleteGeometry(OzeRef<GYxGeometry2> const& geometry)
{
  // The null test comes first because the list may hold null entries, among which a null geometry
  // would be found.
  if (!geometry || std::ranges::find(m_geometries, geometry) == m_geometries.end())
    return false;
  DeleteGeometries({geometry});
  return true;
}

void GYxPlanarSketch::DeleteGeometries(std::vector<OzeRef<GYxGeometry2>> const& geometries)
{
  GYxNodeSet going;
  // Null entries and geometry of other sketches are passed over, so callers may hand in mixed
  // lists.
  for (OzeRef<GYxGeometry2> const& geometry : geometries)
    if (geometry && geometry->GetPlanarSketch().Get() == this)
      going.insert(geometry);
  if (going.empty())
    return;

  auto const isGoing = [&](OzeRef<GYxPoint2> const& point) { return going.contains(point); };
  // Curves are gathered before constraints, because a coincidence may hang on a curve that goes
  // only on account of its point. Deleting A of the line AB takes the line, then the coincidences
  // on that line and the dimensions from or to A; B stays.
  for (OzeRef<GYxGeometry2> const& geometry : m_geometries)
    if (auto const curve = OzeCast<GYxCurve2>(geometry);
        curve && std::ranges::any_of(curve->GetAllPointUses(), isGoing))
      going.insert(curve);
  for (OzeRef<GYxConstraint> const& constraint : m_constraints) {
    auto const coincidence = OzeCast<GYxCoincident2>(constraint);
    if (coincidence && (going.contains(coincidence->GetCurve()) || going.contains(coincidence->GetPoint())))
      going.insert(coincidence);
    auto const dimension = OzeCast<GYxDimension2>(constraint);
    if (dimension && (isGoing(dimension->GetFrom()) || isGoing(dimension->GetTo())))
      going.insert(dimension);
  }
  DeleteContent(going);
}

void GYxPlanarSketch::DeleteOrBreakLinkGeometries(std::vector<OzeRef<GYxGeometry2>> const& geometries)
{
  std::vector<OzeRef<GYxGeometry2>> points, others, unused;
  for (OzeRef<GYxGeometry2> const& geometry : geometries)
    (OzeCast<GYxPoint2>(geometry) ? points : others).push_back(geometry);
  // Curves go first, so that those about to vanish no longer count as users of their points.
  // Suppose AB is a copy with its points A and B, and a drawn line BC starts at B: AB and A go,
  // while B stays and loses its marks as a copy.
  DeleteGeometries(others);
  if (points.empty())
    return;

  GYxNodeSet used;
  for (OzeRef<GYxGeometry2> const& geometry : m_geometries)
    if (auto const curve = OzeCast<GYxCurve2>(geometry))
      for (OzeRef<GYxPoint2> const& point : curve->GetAllPointUses())
        used.insert(point);
  // The deletion of the curves may have taken some of these points along, so the null ones are
  // dropped here.
  for (OzeRef<GYxGeometry2> const& point : Living(points)) {
    if (used.contains(point)) {
      point->UnsetCopiedURGeometry();
      point->UnsetFPCopiedSketchGeometry();
    } else {
      unused.push_back(point);
    }
  }
  DeleteGeometries(unused);
}

std::uint32_t GYxPlanarSketch::GetCheckSumValue() const
{
  CheckSum sum;
  for (OzeRef<GYxGeometry2> const& geometry : GetGeometries()) {
    // Geometry and links enter by tag number, not by node, so the sum does not hang on the
    // identity of the nodes. A null link adds 0, which keeps the number of links in the sum.
    sum.Add(geometry->GetProfileTag().first);
    sum.Add(geometry->GetGeometryEnum());
    for (double const value : geometry->GetShapeValues())
      sum.Add(value);
    for (OzeRef<GYxGeometry2> const& link : geometry->GetLinks())
      sum.Add(link ? link->GetProfileTag().first : 0);
  }
  for (OzeRef<GYxPicture> const& picture : GetPictures())
    sum.Add(picture->GetNodeId());
  return sum.value;
}

std::vector<OzeRef<GYxGeometry2>> GYxPlanarSketch::GetGeometries() const
{
  return Living(m_geometries);
}

void GYxPlanarSketch::TagInBlock(GYxSketchOccGeom const& geometry)
{
  // An empty path means that the geometry is not reached through a block. The second test keeps
  // the number of the first call when the same geometry comes again.
  if (geometry.GetSketchOccPath().empty() || GetTagInBlock(geometry) != WDxGenTag())
    return;
  // These numbers come from the same counter as those of AddGeometry, so a tag leads back to one
  // geometry, whether in a block or not.
  WDxGenTag tag;
  if (OzeCast<GYxPoint2>(geometry.GetGeometry()))
    tag.SetProfileVertexTag(m_nextTagNumber++);
  else
    tag.SetProfileEdgeTag(m_nextTagNumber++);
  m_tagsInBlocks.emplace_back(geometry, tag);
}

WDxGenTag GYxPlanarSketch::GetTagInBlock(GYxSketchOccGeom const& geometry) const
{
  auto const found =
      std::ranges::find(m_tagsInBlocks, geometry, &decltype(m_tagsInBlocks)::value_type::first);
  return found == m_tagsInBlocks.end() ? WDxGenTag() : found->second;
}

bool GYxPlanarSketch::GetGenTagOfSketchOccGeom(GYxSketchOccGeom const& geometry, WDxGenTag& tag) const
{
  bool const found = geometry.GetPlanarSketch().Get() == this && geometry.GetProfileTag() != WDxGenTag();
  if (found)
    tag = geometry.GetProfileTag();
  return found;
}

GYxSketchOccGeom GYxPlanarSketch::GetSketchOccGeom(WDxGenTag const& tag) const
{
  // The sketch's own geometry is searched before that in blocks.
  for (OzeRef<GYxGeometry2> const& geometry : m_geometries)
    if (geometry && geometry->GetProfileTag() == tag)
      return geometry;
  auto const found = std::ranges::find(m_tagsInBlocks, tag, &decltype(m_tagsInBlocks)::value_type::second);
  // The entry of deleted block geometry stays in the list with its tag, so a null one is turned
  // into an empty result here.
  return found == m_tagsInBlocks.end() || found->first.IsNull() ? GYxSketchOccGeom() : found->first;
}

void GYxPlanarSketch::AddConstraint(OzeRef<GYxConstraint> const& constraint)
{
  m_constraints.push_back(constraint);
  // Only dimensions bring a dependency, namely their distance node; other constraints leave the
  // graph as it is.
  if (OzeCast<GYxDimension2>(constraint))
    ContentChanged();
}

std::vector<OzeRef<GYxConstraint>> GYxPlanarSketch::GetConstraints() const
{
  return Living(m_constraints);
}

std::vector<OzeRef<GYxDimension2>> GYxPlanarSketch::Dimensions() const
{
  std::vector<OzeRef<GYxDimension2>> dimensions;
  for (OzeRef<GYxConstraint> const& constraint : m_constraints)
    if (auto const dimension = OzeCast<GYxDimension2>(constraint))
      dimensions.push_back(dimension);
  return dimensions;
}

// A dimension may start from a point that a later one moves. So each pass settles at least one more for good,
// unless they contradict each other.
BLxResult GYxPlanarSketch::Solve()
{
  std::vector<OzeRef<GYxDimension2>> const dimensions = Dimensions();
  // Positions are noted before the first pass, so that a failed solve can put each moved point
  // back. A point moved by two dimensions is noted once.
  std::map<OzeRef<GYxPoint2>, KyGePoint2d> before;
  for (OzeRef<GYxDimension2> const& dimension : dimensions)
    for (OzeRef<GYxPoint2> const& point : dimension->GetMoved())
      before.emplace(point, point->GetPosition());

  // For n dimensions there are up to n + 1 passes, the last to confirm that nothing moves any
  // more: two dimensions may settle in two passes and are found at rest in the third. It has to be
  // count_if, because any_of would stop at the first dimension that moves a point and leave the
  // rest of the pass undone.
  for (std::size_t pass = 0; pass <= dimensions.size(); ++pass)
    if (std::ranges::count_if(dimensions, [](auto const& dimension) { return dimension->MovePoints(); }) == 0)
      return {};
  for (auto const& [point, position] : before)
    point->SetPosition(position);
  return BLxError(kSketchDimensionsDisagree, "gy/GYxPlanarSketch");
}

void GYxPlanarSketch::AddText(OzeRef<GYxString> const& text)
{
  m_texts.push_back(text);
  ContentChanged();
}

std::vector<OzeRef<GYxString>> GYxPlanarSketch::GetText() const
{
  return Living(m_texts);
}

void GYxPlanarSketch::AddPicture(OzeRef<GYxPicture> const& picture)
{
  m_pictures.push_back(picture);
  ContentChanged();
}

std::vector<OzeRef<GYxPicture>> GYxPlanarSketch::GetPictures() const
{
  return Living(m_pictures);
}

void GYxPlanarSketch::Reset()
{
  DeleteContent(Content());
  m_tagsInBlocks.clear();
  m_nextTagNumber = 1;
}

std::uint32_t GYxPlanarSketch::GetNamingVersionNumber() const
{
  return NamingVersion_LATEST();
}

void GYxPlanarSketch::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(m_transform);
  for (OzeRef<GYxGeometry2> const& geometry : m_geometries)
    dependencies->insert(geometry);
  // A dimension enters through its distance node, so an edit of that value brings the sketch to
  // compute again.
  for (OzeRef<GYxDimension2> const& dimension : Dimensions())
    dependencies->insert(dimension->GetDistance());
  dependencies->insert(Notes());
}

void GYxPlanarSketch::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_normal);
}

GYxNodeSet GYxPlanarSketch::GetDeleteNominees() const
{
  GYxNodeSet nominees = Content();
  nominees.insert(m_transform);
  nominees.insert(m_normal);
  // Its profiles with all that is made of them, unless a feature needs them.
  GYxNodeSet made = IsConsumed() ? GYxNodeSet() : Traversers();
  // Follows the dependents to the end while the set grows under the loop. It therefore goes by
  // index and takes a copy of each reference, as an insertion may move the nodes. A set takes a
  // node once, so the loop ends.
  for (std::size_t i = 0; i < made.size(); ++i)
    GetFragment()->GetImmediateDependents(OzeRef(made.Nodes()[i]), made);
  nominees.insert(made);
  return nominees;
}

BLxResult GYxPlanarSketch::Compute(GYxComputeContext* context)
{
  PropagateHealthToSelf();
  // The normal depends on the transform alone and is refreshed before the solve, so it is right
  // even when the dimensions disagree.
  RefreshNormal();
  BLxResult solved = Solve();
  if (!solved.IsOk())
    GYxDiagOfFeature::Leave(context, this, solved);
  return solved;
}

void GYxPlanarSketch::RefreshNormal()
{
  // Made to unit length, so a scale in the transform does not show in the normal. Either node may
  // be null, and then the normal stays as it was.
  if (m_normal && m_transform)
    m_normal->SetVector((m_transform->GetTransform() * KyGeVector3d::kZAxis).normal());
}

GYxNodeSet GYxPlanarSketch::Content() const
{
  // Transform and normal are left out: Reset deletes this set and keeps the placement, while
  // GetDeleteNominees adds both itself.
  GYxNodeSet content;
  for (OzeRef<GYxConstraint> const& constraint : m_constraints)
    content.insert(constraint);
  for (OzeRef<GYxGeometry2> const& geometry : m_geometries)
    content.insert(geometry);
  content.insert(Notes());
  return content;
}

GYxNodeSet GYxPlanarSketch::Notes() const
{
  GYxNodeSet notes;
  for (OzeRef<GYxString> const& text : m_texts)
    notes.insert(text);
  for (OzeRef<GYxPicture> const& picture : m_pictures)
    notes.insert(picture);
  return notes;
}

void GYxPlanarSketch::DeleteContent(GYxNodeSet const& going)
{
  // This reference turns null if the sketch is deleted along with its content. After that no
  // member may be touched, hence the return below.
  OzeRef<GYxPlanarSketch> const self(this);
  GYxDeletion::Delete(going);
  if (!self)  // it has gone with something that stood on its content
    return;
  std::erase(m_geometries, nullptr);
  std::erase(m_constraints, nullptr);
  ContentChanged();
}

void GYxPlanarSketch::ContentChanged()
{
  // The lists changed here are the ones GetDependencies reads, so the fragment's links would be
  // out of date without this call.
  if (GetFragment())
    GetFragment()->DependencyChange(this);
  MarkEdited();
}

void GYxPlanarSketch::Fields(OzeFields& f)
{
  f(m_transform, m_normal, m_geometries, m_constraints, m_texts, m_pictures, m_nextTagNumber);
  // Data of version 0 has no such list, which then stays empty. Newer fields have to follow in the
  // same way, behind a version test.
  if (f.Version() >= 1)
    f(m_tagsInBlocks);
}

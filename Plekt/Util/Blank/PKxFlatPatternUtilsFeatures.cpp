// The features of flat patterns, those that are made anew on a blank, and the wires that show punches there.

#include <algorithm>

#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "Plekt/FlatPattern/Projection/PKxExtrusion.h"
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/PunchTool/PKGYxPunchToolFeature.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/diagnoses/PKxPunchCodes.h"
#include "host/blx/BLxGUID.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/blx/BLxResult.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxComputeContextAttributes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxPart.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/gy/patterns/PatternUtil.h"
#include "host/gy/sketches/GYxAltRepWire.h"
#include "host/gy/sketches/GYxGeometry2.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxFeatureId.h"
#include "host/wd/WDxNameUtil.h"

namespace {

BLxResult NotTransferred()
{
  return BLxWarning(PKxCode::kFeatureNotTransferred, "Util/FlatPatternUtil");
}

OzeRef<GYxBody> SheetOf(GYxPart const& part)
{
  for (OzeRef<GYxBody> const& solid : part.GetSolidBodies())
    if (tjx::get_lump(solid->GetModelerBody()))
      return solid;
  return {};
}

// The upper 16 bits are the node id, the lower 16 the array element. 0x00120003 gives node 18,
// element 3; 0x0012FFFF gives node 18 with no element.
WDxFeatureId FeatureIdOf(std::uint32_t key)
{
  return {key >> 16, std::uint16_t(key) == 0xFFFF ? WDxFeatureId::kNoElement : std::uint16_t(key)};
}

BLxResult BuildEntry(GYxComputeContext& context, PKxTransformedFeatureListState::Entry const& entry)
{
  if (!entry.feature)
    return NotTransferred();
  // For holes and punches the instance id is just the element part of the key, so 0x00120003
  // becomes 3. Other features get the whole key.
  bool const hasCentres =
      entry.feature->GetTemplateGUID() == GYxHole::g_guid || OzeCast<PKGYxPunchToolFeature>(entry.feature);
  context.GetAttribute<GYxComputeContextSurrogateAttrib>()->instanceId =
      hasCentres ? entry.key & 0xFFFF : entry.key;

  auto& tag = *context.GetAttribute<GYxComputeContextFeatureTagAttribute>();
  std::uint32_t const level = tag.GetFeatureNestingLevel();
  // The last id of the path is left out; the ones before it become the nesting in which the
  // feature is recomputed. Writing the bound as i + 1 keeps an empty path from wrapping around to
  // a huge unsigned count.
  for (std::size_t i = 0; i + 1 < entry.path.size(); ++i)
    tag.PushFeatureId(FeatureIdOf(entry.path[i]));
  BLxResult result = PKxFlatPatternUtils::ComputeTransferredFeature(&context, entry.feature, entry.transform);
  // Popping down to the remembered level, not by the number of pushes, also removes ids that the
  // recompute may have left on the stack. The next entry thus starts from the same nesting.
  while (tag.GetFeatureNestingLevel() > level)
    tag.PopFeatureId();
  return result;
}

void AppendShownEdges(GYxPart const& flatPart, std::int32_t wanted, std::vector<TJxEDGE>& edges)
{
  for (OzeRef<GYxBody> const& body : flatPart.GetBodies()) {
    std::int32_t kind = 0;
    bool visible = false;
    // A wire without the visibility mark is passed over, as is one that is marked but hidden or of
    // the other kind.
    if (body->GetType() == GYxBody::kWire && tjx::Get_FlatPatternVis(body->GetModelerBody(), kind, visible) &&
        visible && kind == wanted)
      std::ranges::copy(tjx::get_all_edges(body->GetModelerBody()), std::back_inserter(edges));
  }
}

}  // namespace

bool PKxFlatPatternUtils::IsQRNFlatPatternFeature(OzeRef<GYxFeature> const& feature)
{
  return feature && feature->GetTemplateGUID() == KindOf(PKxFeatureKind::kFlatPattern).templateGuid;
}

bool PKxFlatPatternUtils::IsDataMFlatPatternFeature(OzeRef<GYxFeature> const& feature)
{
  return feature && feature->GetTemplateGUID() == PKxExtrusion::g_guid;
}

bool PKxFlatPatternUtils::IsFlatPatternExtrusionNode(std::uint32_t nodeId, OzeRef<GYxPart> const& part)
{
  auto* const document = part ? Oze::InterfaceSet(part)->Find<IFxPart>(BLxGuidForIFxPart()) : nullptr;
  OzeRef<GYxPart> const flatPart = document ? document->GetFlatPatternPart() : nullptr;
  return flatPart && IsDataMFlatPatternFeature(OzeCast<GYxFeature>(flatPart->GetFragment()->GetNode(nodeId)));
}

bool PKxFlatPatternUtils::GetSketchGeomFromWireTag(OzeRef<GYxPart> const& flatPart, std::uint32_t wireTag,
                                                   OzeRef<GYxGeometry2>& geometry)
{
  if (auto const link =
          flatPart ? flatPart->GetFragment()->FindAttribute<PKxFlatPatternPartAttribute>() : nullptr) {
    OzeRef<PKxFullFlatPatternProj> const projection = link->GetdataMFlatPatternConstraint();
    if (!projection)
      return false;
    // The tag may carry more than the curve number, so the other bits are masked off before the
    // lookup.
    geometry = projection->GetSketchGeomFromBendWireTag(wireTag & PKxFullFlatPatternProj::kCurveNumber);
  }
  return geometry.HasTarget();
}

// ---- Features made anew

// A hole may be listed once for each edge of its rim, but is drilled only once.
BLxResult PKxFlatPatternUtils::BuildTransferredFeatureBodies(
    GYxComputeContext* context, OzeRef<PKxTransformedFeatureListState> const& list, TJxBODY& blank)
{
  // Without a list, its link or a folded part there is nothing to transfer, which counts as
  // success and leaves the blank as it came.
  auto const link = list ? list->GetFragment()->FindAttribute<PKxFlatPatternPartAttribute>() : nullptr;
  if (!link || !link->GetPart())
    return {};
  std::vector<PKxTransformedFeatureListState::Entry> const entries = list->GetEntries();
  OzeRef<GYxBody> const folded = SheetOf(*link->GetPart());
  // A missing sheet, or face ids that can't be set on the blank, matter only if something was to
  // be transferred. An empty list therefore gives no warning.
  if (!folded || !list->SetFaceIds(blank))
    return entries.empty() ? BLxResult() : NotTransferred();

  auto& tag = *context->GetAttribute<GYxComputeContextFeatureTagAttribute>();
  // From here until UnsetSurrogate the blank stands in for the folded body, so the recomputed
  // features cut the blank. Nothing may return in between, or the folded part would keep the wrong
  // body and the context would lack its own feature id.
  folded->SetSurrogate(blank);
  // The id of the running feature is taken off the tag while the entries are built, so that it
  // does not become part of their nesting. It has to go back on before the return.
  WDxFeatureId const own = tag.PopFeatureId();
  tag.AddNameSubstitutions(list->GetNameSubstitutions());
  BLxResult result;
  // Each entry is compared with those before it, and only the first of an instance is built: of A,
  // A, B the second A is skipped. A failure does not stop the loop; the rest are still built and
  // the first problem is reported.
  for (auto entry = entries.begin(); entry != entries.end(); ++entry)
    if (std::none_of(entries.begin(), entry, [&](auto const& made) { return made.IsSameInstance(*entry); }))
      result.KeepFirst(BuildEntry(*context, *entry));
  tag.PushFeatureId(own);
  blank = folded->UnsetSurrogate();
  return result;
}

BLxResult PKxFlatPatternUtils::ComputeTransferredFeature(GYxComputeContext* context,
                                                         OzeRef<GYxFeature> const& feature,
                                                         KyGeMatrix3d const& transform)
{
  // A comatose feature is skipped and counts as success. Any other failure to recompute becomes
  // the one general warning, so its own cause is not passed on.
  if (feature->IsComatose() || PatternUtil::RecomputeMoved(*context, feature, transform).IsOk())
    return {};
  return NotTransferred();
}

// ---- Wires

void PKxFlatPatternUtils::GetPunchAltrepWires(OzeRef<GYxPart> const& flatPart, std::vector<TJxEDGE>& edges)
{
  AppendShownEdges(*flatPart, PKxFlatPatternUtils::kDisplayOfPunchWires, edges);
}

void PKxFlatPatternUtils::GetPunchAltrepCenters(OzeRef<GYxPart> const& flatPart, std::vector<TJxEDGE>& edges)
{
  AppendShownEdges(*flatPart, PKxFlatPatternUtils::kDisplayOfPunchCentres, edges);
}

WDxFeatureTag PKxFlatPatternUtils::ReduceFeatureTag(WDxFeatureTag const& tag)
{
  WDxFeatureTag reduced;
  // Ids with an array element are dropped unless they come last. Node 5, node 7 element 2, node 9
  // element 4 reduces to node 5, node 9 element 4. The last one is recognised by its address, so
  // an equal id earlier in the path is not mistaken for it.
  for (WDxFeatureId const& id : tag)
    if (id.ArrayElemId() == WDxFeatureId::kNoElement || &id == &tag.back())
      reduced.push_back(id);
  return reduced;
}

OzeRef<GYxWire3d> PKxFlatPatternUtils::FindDerivedPunchWire(OzeRef<GYxPart> const& part,
                                                            WDxFeatureTag const& tag)
{
  for (OzeRef<GYxWire> const& wire : VUxDerivedPunchFolderSrcKey::GetVisiblePunchWires(part)) {
    std::vector<TJxEDGE> const edges = tjx::get_all_edges(wire->GetModelerBody());
    // The tag of the first edge speaks for the whole wire. After the reduction only node ids are
    // compared, so wires that differ just in their elements match alike, and the first of them is
    // returned.
    if (!edges.empty() && OzeCast<GYxWire3d>(wire) &&
        std::ranges::equal(
            ReduceFeatureTag(WDxNameUtil::GetFeatureTag(WDxNameUtil::FindTagAttrib(edges.front()))),
            ReduceFeatureTag(tag), {}, &WDxFeatureId::NodeId, &WDxFeatureId::NodeId))
      return OzeCast<GYxWire3d>(wire);
  }
  return {};
}

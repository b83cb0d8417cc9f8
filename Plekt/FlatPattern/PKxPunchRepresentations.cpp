// The outlines and centre marks by which a blank shows its punches.

#include <algorithm>

#include "Plekt/FlatPattern/PKxBlankPunches.h"
#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "Plekt/FlatPattern/PKxUnfoldProblems.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxPunchCodes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxFeatureVersionUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/features/GYxUserTemplates.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/gy/interfaces/IFxPunchFactory.h"
#include "host/gy/interfaces/IFxPunchToolUtil.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/gy/patterns/PatternUtil.h"
#include "host/gy/sketches/GYxAltRepWire.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxFeatureId.h"
#include "host/wd/WDxGenTag.h"
#include "host/wd/WDxNameUtil.h"

namespace {

using Key = IFxPunchFactory::Key;

constexpr double kArmOfMark = 0.25;

// A wire that a pattern has made by computing its punch anew lies at that occurrence already.
KyGeMatrix3d GetWirePatternInverse(WDxFeatureTag const& ofWire, OzeRef<GYxFragment> const& fragment)
{
  OzeRef<GYxFeature> const punch = GYxFeatureUtil::GetFeature(ofWire, fragment);
  bool const moved = PatternUtil::DetermineComputeStrategy(punch, true) == IFxFeatExtLibUtil::kRecompute;
  return moved ? GYxPattern::GetPathTransform(ofWire, fragment).inverse() : KyGeMatrix3d();
}

// From the centre at which the wire lies to that of the key. The first may have failed, and has no key then.
KyGeMatrix3d GetHoleOffset(GYxAltRepWireAttribute const& wire, Key const& key, std::vector<Key> const& keys,
                           OzeRef<GYxFeature> const& punch)
{
  WDxFeatureTag ofWire = key.path;
  ofWire.back() = {ofWire.back().NodeId(), wire.GetHoleIndex()};
  auto const there = std::ranges::find(keys, ofWire, &Key::path);
  if (there != keys.end())
    return KyGeMatrix3d::translation(key.position - there->position);
  KyGeMatrix3d frame;
  return PKxFlatPatternUtils::GetDeselCoordinates(punch, wire.GetHoleIndex(), frame)
             ? KyGeMatrix3d::translation(key.position - frame * KyGePoint3d::kOrigin)
             : KyGeMatrix3d();
}

// Vertices are numbered by their places in `points`, the centre first, and edges by their outer ends.
void TagCentreMark(TJxBODY const& cross, std::vector<KyGePoint3d> const& points, WDxFeatureTag const& tag)
{
  for (TJxVERTEX const& vertex : tjx::get_all_vertices(cross)) {
    auto const isThere = [&](KyGePoint3d const& point) { return point.isEqualTo(tjx::get_position(vertex)); };
    auto const number = static_cast<std::uint32_t>(std::ranges::find_if(points, isThere) - points.begin());
    WDxNameUtil::MakeGenTagAttrib(vertex, WithFlatPatternMark(tag),
                                  {tag.back().ArrayElemId(), number, WDxGenTag::kVertex});
    if (number != 0)
      WDxNameUtil::MakeGenTagAttrib(tjx::get_edges_from_vertex(vertex).front(), WithFlatPatternMark(tag),
                                    {tag.back().ArrayElemId(), number, WDxGenTag::kEdge});
  }
}

}  // namespace

class PKxBlankPunches::Drawing {
public:
  void AddOutline(GYxWire3d const& wire, KyGeMatrix3d const& motion, WDxFeatureTag const& tag, bool visible)
  {
    TJxBODY const outline = wire.CopyWireBody(WithFlatPatternMark(tag), {});
    if (outline && tjx::transform_body(outline, motion).IsOk())
      m_wires.Add(outline, visible);
  }

  void AddCentreMark(KyGePoint3d const& centre, WDxFeatureTag const& tag, bool visible)
  {
    std::vector<KyGePoint3d> points{centre};
    TJxBODY cross, upright;
    for (auto const& [line, axis] :
         {std::pair(&cross, KyGeVector3d::kXAxis), std::pair(&upright, KyGeVector3d::kYAxis)}) {
      points.insert(points.end(), {centre - axis * kArmOfMark, centre + axis * kArmOfMark});
      tjx::build_wire(false, {points.rbegin()[1], centre, points.back()}, {}, *line);
    }
    tjx::unite_wires(upright, cross);
    TagCentreMark(cross, points, tag);
    m_centres.Add(cross, visible);
  }

  Representations Finish(PKxPunchDisplay const& general) const
  {
    return {m_wires.Joined(general.sketch), m_centres.Joined(general.centreMark)};
  }

private:
  struct Layer {
    std::int32_t kind;
    std::vector<TJxBODY> bodies{};
    bool anyVisible = false;

    void Add(TJxBODY const& body, bool visible)
    {
      for (TJxEDGE const& edge : tjx::get_all_edges(body))
        tjx::set_FlatPatternVis_attrib(edge, kind, visible);
      bodies.push_back(body);
      anyVisible = anyVisible || visible;
    }

    TJxBODY Joined(bool visible) const
    {
      if (bodies.empty() || !tjx::heal_make_single_body(bodies, bodies.front()).IsOk())
        return {};
      tjx::set_FlatPatternVis_attrib(bodies.front(), kind, visible || anyVisible);
      return bodies.front();
    }
  };

  Layer m_wires{PKxFlatPatternUtils::kDisplayOfPunchWires},
      m_centres{PKxFlatPatternUtils::kDisplayOfPunchCentres};
};

PKxBlankPunches::Representations PKxBlankPunches::MakeRepresentations(PKxUnfoldProblems& problems) const
{
  std::vector<Key> const keys = IFxPunchFactory::Get().GetPunchKeys(m_folded, m_sheet);
  Drawing drawing;
  std::set<WDxFeatureTag> done = m_gone;
  for (Key const& key : keys)
    if (key.valid && done.insert(key.path).second)
      MakeDerivedPunchRepresentation(key, keys, drawing);
  for (auto const& [tag, punch] : m_instances) {
    if (done.contains(tag) || MakeOwnPunchRepresentation(tag, punch.listIndex, drawing))
      continue;
    OzeRef<GYxFeature> const feature = GetTagOwnerFeature(tag);
    if (feature && (DisplayOf(tag).sketch || DisplayOf(tag).centreMark))
      problems.Add(
          {BLxWarning(PKxCode::kPunchNotPlaced, PKxCode::kFlatPatternSource, {feature->GetBrowserLabel()})});
  }
  return drawing.Finish(m_options.display);
}

void PKxBlankPunches::MakeDerivedPunchRepresentation(Key const& key, std::vector<Key> const& keys,
                                                     Drawing& drawing) const
{
  WDxFeatureTag const& tag = key.path;
  drawing.AddCentreMark(key.centre, tag, DisplayOf(tag).centreMark);
  if (OzeRef<GYxWire3d> const wire = PKxFlatPatternUtils::FindDerivedPunchWire(m_folded, tag)) {
    auto const mark = wire->FindAttribute<GYxAltRepWireAttribute>();
    KyGeMatrix3d repeated;
    m_folded->GetBrepComponent().Follow(tag, repeated);
    drawing.AddOutline(*wire,
                       key.transform * repeated *
                           GetWirePatternInverse(mark->GetFeatureTag(), m_folded->GetFragment()) *
                           GetHoleOffset(*mark, key, keys, GetTagOwnerFeature(tag)),
                       tag, DisplayOf(tag).sketch);
  }
}

bool PKxBlankPunches::MakeOwnPunchRepresentation(WDxFeatureTag const& tag, int listIndex,
                                                 Drawing& drawing) const
{
  if (listIndex < 0)
    return false;
  PKxTransformedFeatureListState::Entry const entry = m_list->GetEntries().at(listIndex);
  KyGeMatrix3d frame;
  if (entry.feature->GetBirthday() >= GYxFeatureVersionUtil::VorbekFeatureBehavioralVersion() ||
      !PKxFlatPatternUtils::GetDeselCoordinates(entry.feature, entry.key, frame))
    return false;

  auto const info = entry.feature->FindAttribute<GYxTemplatePunchInfoAttr>();
  OzeRef<GYxWire3d> const wire = IFxPunchToolUtil::Find()->GetAlternateRepresentationWire(entry.feature);
  if (wire && (!info || info->HasRepresentation())) {
    auto const mark = wire->FindAttribute<GYxAltRepWireAttribute>();
    KyGeMatrix3d ofWire;
    if (!mark || !PKxFlatPatternUtils::GetDeselCoordinates(entry.feature, mark->GetHoleIndex(), ofWire))
      return false;
    drawing.AddOutline(*wire,
                       entry.transform * frame * ofWire.inverse() *
                           GetWirePatternInverse(mark->GetFeatureTag(), m_folded->GetFragment()),
                       tag, DisplayOf(tag).sketch);
  }
  drawing.AddCentreMark(entry.transform * frame * KyGePoint3d::kOrigin, tag, DisplayOf(tag).centreMark);
  return true;
}

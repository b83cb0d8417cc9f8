/*
 * Closes one corner in three steps, each of which runs only if the one before succeeded: the
 * corner is read and checked, all tools are built, and then they are cut and joined. The steps
 * hand their results on through members of one short-lived object: the ends of the bends with
 * their tools, the points that the base reaches, and the relief that was chosen. The settings'
 * birthday picks between the older and newer ways of building.
 */
#include "Plekt/Util/Corner/Older/PKxOlderSeam.h"

#include <algorithm>

#include "Plekt/Main/Feature/PKxFaceOrderOperators.h"
#include "Plekt/Util/Bend/PKxNetSurface.h"
#include "Plekt/Util/Corner/Older/GYxCornerToolBodyFaceOrderOperator.h"
#include "Plekt/Util/Corner/Older/PKxOlderTools.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetPieces.h"
#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/features/GYxFeature.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace PKxOlderCorner {
namespace {

using Relief = PKxReliefType;
using Curves = std::vector<std::unique_ptr<KyGeCurve3d>>;

// The tags of the two flanges' profiles, and of the four ends of bends in the order in which they are made.
constexpr std::array<std::uint32_t, 2> kSideNumbers{1, 10};
// With a base, its two bends take 20 and 30 and the free ends 40 and 50. Without one, each side
// has two free ends, so side 0 takes 20 and 30 and side 1 takes 40 and 50.
constexpr std::array<std::uint32_t, 4> kEndNumbers{20, 30, 40, 50};

// All that happens at the end of one bend.
struct End {
  std::size_t side = 0;
  Extension plate;
  Tools bend;
  TJxBODY patch;  // as far as it lies in the bend
};

class SeamCompute {
public:
  SeamCompute(OzeRef<GYxFeature> const& seam, Corner corner, Workshop shop)
      : m_seam(seam), m_corner(std::move(corner)), m_shop(std::move(shop)), m_asked(m_settings.relief)
  {
  }
  // m_settings refers into this object's own m_corner, and a member-wise copy would go on reading
  // the settings of the object it was copied from.
  SeamCompute(SeamCompute const&) = delete;
  ~SeamCompute()
  {
    // Strips the marks of TrackFlanges on every way out, failures included. The test matches the
    // one in ChooseRelief, because m_asked keeps its type whenever the relief is cut.
    if (m_cutsRelief && IsSized())
      ATTRIB_TJX_EdgeTrack_QT_handler::strip(m_corner.sides[0].body);
  }

  BLxResult Run()
  {
    TJxSetActivePartition const partition(m_corner.sides[0].body);
    for (auto const step : {&SeamCompute::ReadCorner, &SeamCompute::BuildTools, &SeamCompute::ApplyTools}) {
      if (BLxResult result = (this->*step)(); !result.IsOk())
        return result;
    }
    return {};
  }

  bool LacksFlatLength() const { return m_lacksFlatLength; }
  Curves TakeInterference() { return std::move(m_interference); }

private:
  bool IsEarly() const { return m_settings.birthday < Since::kBothBendTools; }
  bool IsSized() const
  {
    return PKxCornerUtil::IsRoundRelief(m_asked.type) || PKxCornerUtil::IsSquareRelief(m_asked.type);
  }

  BLxResult Measure(Bend& bend)
  {
    BLxResult const result = bend.MeasureFlat(m_settings.ruleData);
    m_lacksFlatLength = !result.IsOk();
    return result;
  }

  BLxResult ReadCorner()
  {
    if (m_settings.cornerType == PKxCornerTypeEnum::kReverseOverlap &&
        m_settings.secondGap < tjx::get_resfit())
      return BLxError(PKxCode::kSeamWithoutGap, kSource);
    BLxResult result = m_corner.SetPlanesFromEdges();
    if (result.IsOk())
      result = m_corner.RunCommonBaseFaceCheck();
    if (result.IsOk() && m_corner.base && m_asked.type == Relief::kCornerTear)
      return BLxError(PKxCode::kTearBetweenTwoBends, kSource);
    return result;
  }

  // ---- Making the tools. The order is that of their numbers.

  BLxResult BuildTools()
  {
    // Workshop::counter grows as tools are made, and it ends up in their face tags. Moving a step,
    // even one that looks independent like the second profile, can rename faces.
    BLxResult result = BuildProfile(0);
    if (result.IsOk() && m_corner.base)
      result = BuildBaseEnds();
    for (std::size_t side : {0, 1}) {
      for (TJxVERTEX const& vertex : FreeEndsOf(side)) {
        if (result.IsOk())
          result = BuildCornerEnd(side, vertex);
      }
    }
    if (result.IsOk())
      result = BuildProfile(1);
    if (result.IsOk()) {
      FindInterference();
      MarkTools();
    }
    return result;
  }

  BLxResult BuildProfile(std::size_t side)
  {
    return BuildSideProfileBody(m_corner.sides[side], m_settings, kSideNumbers[side], m_shop,
                                m_profiles[side]);
  }

  BLxResult BuildBaseEnds()
  {
    // Both entries must exist before ExtendBase writes into them, and they make the index of an
    // end equal to its side. They also move the first free end on to number 40.
    m_ends = {{.side = 0}, {.side = 1}};
    BLxResult result = ExtendBase(0);
    if (!result.KeepFirst(ExtendBase(1)).IsOk() || !result.KeepFirst(ChooseRelief()).IsOk())
      return result;
    if (IsEarly())
      return BuildEarlyBaseBends();

    std::array<TJxBODY, 2> outlines;
    // A seam born at 18 gets fitted outlines unless net surfaces are enabled; from 19 on the exact
    // ones are used regardless.
    bool const isExact = m_settings.birthday >= Since::kFlangeNames || IsNetSurfaceCreationEnabled();
    if (isExact)
      result = BuildBendToBendCorner(m_corner, m_cornerPoints, outlines);
    for (std::size_t side = 0; side < 2 && result.IsOk(); ++side) {
      if (!isExact)
        result = BuildCornerReliefBody(m_corner, side, m_cornerPoints[side], outlines[side]);
      if (result.IsOk())
        result = BuildBendReliefToolBodies(m_corner.base->bends[side], outlines[side], m_settings.birthday,
                                           kEndNumbers[side], m_shop, m_ends[side].bend);
    }
    return result;
  }

  // Up to the corner, as far as the base lets the bend go on.
  BLxResult ExtendBase(std::size_t side)
  {
    Base const& base = *m_corner.base;
    Bend const& bend = base.bends[side];
    Extension& extension = m_ends[side].plate;
    BLxResult result;
    if (bend.Advance(base.corner) > tjx::get_resabs())
      result = BuildFlangeExtensionToolBody(m_corner, bend, base.bends[1 - side].vertex, kEndNumbers[side],
                                            m_shop, extension);
    else
      extension.reached = base.corner;
    KyGePoint3d const reached = extension.reached.value_or(bend.start);
    // The point never goes past the corner: with the corner at 5, a reach of 7 gives 5 and a reach
    // of 3 stays 3. Without a reach it is the bend's own start.
    m_cornerPoints[side] = bend.Advance(reached) > bend.Advance(base.corner) ? base.corner : reached;
    return result;
  }

  // A relief that doesn't fit trims to the bend. Its edges still ask for it, so that the flat pattern warns.
  BLxResult ChooseRelief()
  {
    for (Bend& bend : m_corner.base->bends) {
      // An early seam that only trims gets by without flat lengths, so a bend that has none
      // doesn't make it fail.
      if (IsEarly() && m_asked.type == Relief::kCornerTrimToBend)
        break;
      if (BLxResult measured = Measure(bend); !measured.IsOk())
        return measured;
    }
    bool const fits = m_corner.FitBaseCornerRelief();
    m_cutsRelief = fits && m_ends[0].plate.reached && m_ends[1].plate.reached;
    // If the two corner points coincide, m_asked keeps the requested type though nothing is cut.
    // If they differ, the edges are marked as trimmed too.
    if (!m_cutsRelief && !m_cornerPoints[0].isEqualTo(m_cornerPoints[1], kResolution))
      m_asked.type = Relief::kCornerTrimToBend;
    if (!m_cutsRelief)
      m_corner.settings.relief.type = Relief::kCornerTrimToBend;
    else if (IsSized())
      TrackFlanges(*m_corner.base);
    return {};
  }

  BLxResult BuildEarlyBaseBends()
  {
    BLxResult result;
    for (std::size_t side = 0; side < 2 && result.IsOk(); ++side) {
      // A bend that the plate lets go no further gets no tool; CollectReliefEdges then takes its
      // end as it is.
      if (m_ends[side].plate.reached)
        result = BuildCornerReliefToolBody(m_corner, m_corner.base->bends[side], m_corner.sides[side],
                                           m_cornerPoints[side], side, m_shop, m_ends[side].bend);
    }
    return result;
  }

  // Of the picked edge: those that are not at the base.
  std::vector<TJxVERTEX> FreeEndsOf(std::size_t side) const
  {
    TJxCOEDGE const edge = tjx::find_coedge(m_corner.sides[side].edge, m_corner.sides[side].sheetFace);
    std::vector const ends{tjx::get_start_vertex(edge), tjx::get_end_vertex(edge)};
    if (!m_corner.base)
      return ends;
    // With a base, the end nearer to the bend's axis is dropped. Of ends at distances 2 and 40 the
    // second is kept; on a tie, the first.
    return {std::ranges::max(ends, {}, [&](TJxVERTEX const& end) {
      return m_corner.base->bends[side].axis.distanceTo(tjx::get_position(end));
    })};
  }

  BLxResult BuildCornerEnd(std::size_t side, TJxVERTEX const& vertex)
  {
    std::uint32_t const number = kEndNumbers[m_ends.size()];
    End& end = m_ends.emplace_back(End{.side = side});
    Side const& flange = m_corner.sides[side];
    std::optional<CornerEnd> found = FindCornerBendTopology(flange, vertex, m_settings.thickness);
    // The entry added above stays, though empty. It uses up its number, so the ends after it keep
    // theirs.
    if (!found)
      return {};

    TJxBODY patch;
    BLxResult result = IsEarly() ? BLxResult() : Measure(found->bend);
    if (result.IsOk())
      result = BuildCornerNetSurfaceBody(flange, *found, m_settings, m_seam, patch);
    if (result.IsOk())
      result = BuildFlangeExtensionToolBody(m_corner, *found, number, m_shop, end.plate);
    if (result.IsOk())
      result = IsEarly() ? BuildEarlyBendEnd(*found, patch, end) : BuildBendEnd(*found, patch, number, end);
    if (patch && (end.bend.addition || end.bend.removal))
      end.patch = TrimCornerPatch(found->bend, patch);
    return result;
  }

  // The outline is a copy, so a square end put in its place doesn't reach the caller: there the
  // patch stays empty and takes no part in the interference.
  BLxResult BuildBendEnd(CornerEnd const& found, TJxBODY outline, std::uint32_t number, End& end)
  {
    Bend const& bend = found.bend;
    double const shorter =
        std::min(bend.Advance(found.cornerPoint), bend.AdvanceOf(m_corner.sides[end.side]));
    BLxResult const outlined = outline ? BLxResult() : BuildSquareEnd(bend, shorter, outline);
    return outlined.IsOk()
               ? BuildBendReliefToolBodies(bend, outline, m_settings.birthday, number, m_shop, end.bend)
               : outlined;
  }

  // A bend that can't have its cap ends square.
  BLxResult BuildEarlyBendEnd(CornerEnd const& found, TJxBODY& patch, End& end)
  {
    BLxResult const result = BuildCornerReliefToolBody(m_corner, found.bend, m_corner.sides[end.side],
                                                       found.cornerPoint, std::nullopt, m_shop, end.bend);
    // Set up before the cap is tried, so that its messages can be dropped. A failed cap isn't a
    // failure of the end, and the emptied patch keeps it out of FindInterference.
    BLxResultMessageParent attempt;
    if (result.IsOk() && !BuildCornerCapBody(found.bend, patch, m_settings, m_shop, end.bend).IsOk()) {
      attempt.AbortMessages();
      patch = {};
    }
    return result;
  }

  void FindInterference()
  {
    for (End const& first : m_ends) {
      for (End const& second : m_ends) {
        // Comparing the sides with less-than takes each pair from opposite flanges once and none
        // from the same flange. Base ends never have a patch and drop out.
        if (first.side < second.side && first.patch && second.patch)
          std::ranges::move(tjx::find_intersection_curves(first.patch, second.patch),
                            std::back_inserter(m_interference));
      }
    }
  }

  // ---- What the flat pattern is told

  void MarkTools()
  {
    for (std::size_t i = 0; i < m_ends.size(); ++i) {
      Tools const& tools = m_ends[i].bend;
      if (m_corner.base && i < 2) {
        CollectReliefEdges(m_corner.base->bends[i], tools);
        continue;
      }
      for (TJxBODY const& tool :
           IsEarly() ? std::array<TJxBODY, 2>() : std::array{tools.addition, tools.removal}) {
        if (m_corner.hasThreeBends)
          SetCornerAttribOnIntcurveEdges(tool, m_settings.relief, m_settings.birthday);
        else
          SetSmoothBendEdgeOnIntcurveEdges(tool, m_settings.transition);
      }
    }
  }

  void CollectReliefEdges(Bend const& bend, Tools const& tools)
  {
    // The new end of an addition looks along the bend. A removal lies beyond the new end, so its
    // face there looks back. If there are both, the addition decides.
    if (!tools.addition && !tools.removal)
      CollectBaseCornerPoints(bend, m_reliefEdges);
    else if (tools.addition)
      CollectFacingEdgePoints(tools.addition, bend.along, m_reliefEdges);
    else
      CollectFacingEdgePoints(tools.removal, -bend.along, m_reliefEdges);
  }

  void MarkReliefEdges(std::size_t cachedBefore) const
  {
    if (m_asked.type == Relief::kCornerLinearWeld || PKxCornerUtil::IsSquareRelief(m_asked.type))
      return;
    MarkReliefEdgesBetweenPoints(m_corner.sides[0].body, m_reliefEdges, m_asked, m_settings.birthday,
                                 m_cutsRelief);
    // The cache may hold tools from before this compute, so only those pushed since `cachedBefore`
    // are marked. Without a cache the count is 0 and the loop doesn't run.
    for (std::size_t i = cachedBefore; i < CachedTools(); ++i)
      MarkReliefEdgesBetweenPoints(m_shop.cache->GetDataStack()[i].body, m_reliefEdges, m_asked,
                                   m_settings.birthday, m_cutsRelief);
  }

  std::size_t CachedTools() const { return m_shop.cache ? m_shop.cache->GetDataStack().size() : 0; }

  // ---- Cutting and joining

  BLxResult ApplyTools()
  {
    GYxCornerToolBodyFaceOrderOperator order(m_seam->GetFragment(), m_shop.feature, m_settings.birthday);
    PKxFaceMergeOrderScope const scope(&order);
    // Taken before the first push, as the pieces below are before the first cut, since both are
    // compared with the state afterwards.
    std::size_t const cachedBefore = CachedTools();
    std::vector pieces{PKxSheetPieces(m_corner.sides[0].body)};
    if (m_corner.sides[1].body != m_corner.sides[0].body)
      pieces.emplace_back(m_corner.sides[1].body);

    // All cuts come before all joins, so none of these removals eats into material that was just
    // added. The relief comes last because it expects the bends to have their outlines.
    BLxResult result = SubtractCornerBodies();
    if (result.IsOk())
      result = UniteCornerBodies();
    if (result.IsOk() && m_cutsRelief)
      result = ApplyCornerRelief(m_corner, m_cornerPoints[0], m_shop, m_reliefEdges);
    if (!result.IsOk())
      return result;
    if (std::ranges::any_of(pieces, &PKxSheetPieces::IsSevered))
      return BLxError(m_cutsRelief ? PKxCode::kReliefSeversFlange : PKxCode::kGapEatsFlange, kSource);
    // Must follow ApplyCornerRelief, which adds the edges it leaves to the list.
    MarkReliefEdges(cachedBefore);
    return {};
  }

  BLxResult SubtractCornerBodies() const
  {
    BLxResult result;
    auto const subtract = [&](TJxBODY const& tool, std::size_t side) {
      // After a failure the remaining calls do nothing. The tool goes into the cache before the
      // boolean, so one whose cut fails is in there too.
      if (tool && result.IsOk() && result.KeepFirst(m_shop.PushToolBodyToCache(tool, kCut)).IsOk())
        result = tjx::subtract(tool, m_corner.sides[side].body);
    };
    for (std::size_t side : {0, 1})
      subtract(m_profiles[side].removal, side);
    for (End const& end : m_ends)
      subtract(end.plate.tools.removal, end.side);
    for (End const& end : m_ends)
      subtract(end.bend.removal, end.side);
    return result;
  }

  // Only bends whose patches cross may grow into each other, and of that the user is told.
  BLxResult UniteCornerBodies() const
  {
    BLxResult result;
    auto const unite = [&](TJxBODY const& tool, std::size_t side, bool mayOverlap) {
      if (!tool || !result.IsOk() || !result.KeepFirst(m_shop.PushToolBodyToCache(tool, kJoin)).IsOk())
        return;
      TJxBODY const& body = m_corner.sides[side].body;
      bool overlaps = false;
      Curves where;
      // A sheet, such as the one that only names a flange's end, has no volume to overlap with, so
      // it is joined without the check.
      result = mayOverlap || !tjx::is_ClosedSolidBody(tool)
                   ? tjx::unite(tool, body)
                   : tjx::compute_union_and_intersection_curves(tool, body, overlaps, where);
      // KeepFirst leaves a failure of the union in place. Otherwise the overlap becomes the error,
      // and the tools that follow are skipped.
      if (overlaps)
        result.KeepFirst(BLxError(PKxCode::kSeamRunsIntoSheet, kSource));
    };
    for (End const& end : m_ends)
      unite(end.plate.tools.addition, end.side, true);
    // One crossing anywhere lifts the check for all bends of the seam, not only for the two that
    // cross.
    for (End const& end : m_ends)
      unite(end.bend.addition, end.side, !m_interference.empty());
    for (std::size_t side : {0, 1})
      unite(m_profiles[side].addition, side, false);
    return result;
  }

  OzeRef<GYxFeature> m_seam;
  Corner m_corner;
  // A reference, so it shows the trim set by ChooseRelief. It must stay below m_corner and above
  // m_asked, which is initialised through it.
  Settings const& m_settings = m_corner.settings;
  Workshop m_shop;
  Settings::Relief m_asked;  // what the edges at the base are marked with; the settings hold what is built

  std::array<KyGePoint3d, 2> m_cornerPoints;  // up to where the base carries each of its bends
  bool m_cutsRelief = false;
  bool m_lacksFlatLength = false;
  std::array<Tools, 2> m_profiles;
  std::vector<End> m_ends;  // those at the base first
  EdgeEnds m_reliefEdges;
  Curves m_interference;
};

}  // namespace

BLxResult ComputeCornerSeam(GYxComputeContext& context, OzeRef<GYxFeature> const& seam,
                            WDxFeatureIdentifier const& feature, std::array<TJxEDGE, 2> const& edges,
                            Settings const& settings, OzeRef<GYxToolBodyCacheAttribute> const& cache)
{
  SeamCompute compute(seam, {edges, settings}, {feature, cache});
  BLxResult const result = compute.Run();
  auto const tell = [&](BLxResult const& reason) {
    PKxDiagnose::Report<PKxDiagInvalidEdges>(&context, seam, seam, reason, std::vector{edges[0], edges[1]});
  };
  if (compute.LacksFlatLength())
    tell(BLxError(PKxCode::kSeamWithoutFlatLength, kSource));
  // Callers know these as the bare status; only the user hears the reason.
  if (result == PKxCode::kSeamUnknownToVersion || result == PKxCode::kSeamEndsParallel ||
      result == PKxCode::kSeamAlongRound) {
    tell(result);
    return PKxCode::kNotFound;
  }
  // The curves count only if the seam was built. It is then sick, yet the result returned is still
  // a success.
  if (Curves curves = compute.TakeInterference(); result.IsOk() && !curves.empty()) {
    seam->SetSick();
    PKxDiagnose::Report<PKxDiagCornerInterferenceWarning>(
        &context, seam, BLxWarning(PKxCode::kCornerInterference, kSource), seam, std::move(curves));
  }
  return result;
}

}  // namespace PKxOlderCorner

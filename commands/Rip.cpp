#include "commands/Rip.h"

#include "Plekt/Main/Rip/PKxRip.h"
#include "Plekt/Main/Seam/PKxCornerSeam.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/diagnoses/PKxRipCodes.h"
#include "commands/FeatureParts.h"

namespace commands {
namespace {

constexpr GYxMeaning kCornerGap{meaning::kGap.nameId, GYxMeaning::kNotNegative};

OzeRef<GYxReal> NewGap(SheetMetalPart const& part, std::optional<Value> const& given, GYxMeaning const& range)
{
  return part.NewLength(given.value_or(part.Settings()->GetLengthRef(PKxLength::kGapSize)->GetName()), range);
}

OzeRef<GYxPoint3> NewPoint(SheetMetalPart const& part, PointOnBorder const& on)
{
  if (TJxVERTEX const vertex{on.entity})
    return NewPointOn(part, vertex);
  OzeRef<GYxBody> const body = part.BodyOf(on.entity);
  if (!(on.share >= 0 && on.share <= 1))
    throw Refusal(BLxError(PKxCode::kRipPointOffEdge));
  auto const point = part.New<GYxPoint3>();
  part.New<GYxEdgePointId>(body, TJxEDGE(on.entity), on.share, point);
  return point;
}

}  // namespace

Rip::Rip(OzeRef<GYxNode> const& entry)
    : m_feature(FeatureOfKind(
          entry, IsCornerRip(OzeCast<GYxFeature>(entry)) ? PKxCornerSeam::g_guid : PKxRip::g_guid))
{
}

OzeRef<GYxReal> Rip::Gap() const
{
  return StateOf<GYxReal>(
      m_feature, IsCornerRip(m_feature) ? std::size_t{PKxCornerSeam::kGap} : std::size_t{PKxRip::kGap});
}

Rip AddRip(SheetMetalPart& part, RipOptions const& options)
{
  OzeRef<GYxBody> const body = part.BodyOf(options.face);
  if (options.to && !options.from)
    throw Refusal(BLxError(PKxCode::kRipNeedsFirstPoint));
  auto const type = options.to     ? PKxRipType::kTwoPoints
                    : options.from ? PKxRipType::kSinglePoint
                                   : PKxRipType::kWholeFace;

  Transaction transaction(part);
  std::map<std::size_t, OzeRef<GYxState>> states{
      {PKxRip::kBody, NewMatchedBody(part, body)},
      {PKxRip::kGap, NewGap(part, options.gap, options.from ? meaning::kSeamGap : meaning::kGap)},
      {PKxRip::kFace, NewFaceId(part, options.face)->GetFace()},
      {PKxRip::kType, part.New<PKxRipType>(type)},
      {PKxRip::kSide, part.New<PKxOffsetDirectionType>(options.side)},
  };
  if (options.from)
    states[PKxRip::kFirstPoint] = NewPoint(part, *options.from);
  if (options.to)
    states[PKxRip::kSecondPoint] = NewPoint(part, *options.to);
  OzeRef<GYxFeature> const rip = NewPrimitive(part, PKxRip::g_guid, states);
  Finish(part, rip, transaction);
  return Rip(rip);
}

Rip AddCornerRip(SheetMetalPart& part, CornerRipOptions const& options)
{
  std::vector<OzeRef<GYxBody>> solids;
  for (TJxEDGE const& edge : options.edges)
    if (OzeRef<GYxBody> const solid = part.BodyOf(edge); std::ranges::find(solids, solid) == solids.end())
      solids.push_back(solid);
  if (solids.empty() || solids.size() > 2)
    throw Refusal(BLxError(PKxCode::kCornerRipNeedsEdges));

  Transaction transaction(part);
  GYxStates edges;
  for (TJxEDGE const& edge : options.edges)
    edges.push_back(NewEdgeId(part, edge)->GetEdge());
  OzeRef<GYxBodyStateSet> const bodies = NewBodySet(part, solids.front());
  bodies->SetBodies(solids);

  using Seam = PKxCornerSeam;
  OzeRef<GYxFeature> const rip = NewPrimitive(part, Seam::g_guid,
                                              {
                                                  {Seam::kType, part.New<PKxCornerTypeEnum>(options.type)},
                                                  {Seam::kSecondLeads, NewFlag(part, options.reversed)},
                                                  {Seam::kThickness, ThicknessOf(solids.front())},
                                                  {Seam::kGap, NewGap(part, options.gap, kCornerGap)},
                                                  {Seam::kSecondGap, part.New<GYxReal>()},
                                                  {Seam::kEdges, NewCollectedSet<GYxEdgeSet>(part, edges)},
                                                  {Seam::kUsesCornerTool, NewFlag(part, false)},
                                                  {Seam::kMeasuresGap, NewFlag(part, false)},
                                                  {Seam::kRips, NewFlag(part, true)},
                                                  {Seam::kBodies, bodies},
                                              });
  Finish(part, rip, transaction);
  return Rip(rip);
}

}  // namespace commands

// The last steps of a connection: the bend is named, the new plate is set aside while the reliefs are cut,
// and all is united with the part.

#include <optional>

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Feature/PKxFaceOrderOperators.h"
#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Util/Sheet/PKxLumps.h"
#include "Plekt/Util/Sheet/PKxSheetUnion.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxBendCodes.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxBooleans.h"

namespace {

using Cache = OzeRef<GYxToolBodyCacheAttribute>;
using PKxLumps::Gather;

constexpr char kSource[] = "Main/PKxConnectionState";

// The birthdays from which a connection does so.
constexpr std::int32_t kFindsCrossingsOfHem = 2;
constexpr std::int32_t kNamesSingleBendAsBuilt = 5;
constexpr std::int32_t kTellsOfCopy = 8;

}  // namespace

// ---- Names

void PKxBendConnectionState::TagBody(WDxFeatureIdentifier const& feature, TJxBODY const& connection,
                                     int faceTagIndex)
{
  // A double bend is named at every birthday, a single one only below 5: at 4 it gets its names
  // here, at 5 this method leaves it alone.
  if (IsDoubleBend()) {
    PKxNameUtil::TagBendBody(connection, feature, m_frame.firstEnd, m_frame.secondEnd, faceTagIndex);
  } else if (GetBirthday() < kNamesSingleBendAsBuilt) {
    PKxNameUtil::TagBendConnectionBody(connection, feature, m_frame.firstEnd, m_frame.secondEnd,
                                       m_frame.firstConnection, m_frame.secondConnection,
                                       m_frame.connectionPoint, faceTagIndex,
                                       static_cast<int>(m_transitionType), m_transitionRadius);
  }
}

void PKxCFlangeConnectionState::TagBody(WDxFeatureIdentifier const& feature, TJxBODY const& connection,
                                        int faceTagIndex)
{
  // Without a connection body there is no bend to name, but the corner pieces are still named
  // unless the connection is a legacy one.
  if (connection)
    PKxBendConnectionState::TagBody(feature, connection, faceTagIndex);
  if (m_legacy)
    return;
  PKxNameUtil::TagCFlangePlanarFaces(feature, m_cutPieces, m_cornerKeys, m_concaveFlags);
  PKxNameUtil::TagCFlangeLateralFaces(feature, m_fillPieces, m_cornerKeys, m_concaveFlags,
                                      PKxUtil::GetClampedRealValue(GetRadius()));
}

// ---- Unions

PKxSheetUnion PKxBendConnectionState::StartUnion()
{
  return {GetFragment(), PKxUtil::GetClampedRealValue(GetThickness()), m_curves};
}

BLxResult PKxBendConnectionState::InMergeOrder(TJxBODY const& part,
                                               std::function<BLxResult()> const& unite) const
{
  // The operator is declared before the scope that points to it, so it is destroyed after it. Both
  // last until unite has returned; without orderedUnion no scope is opened.
  PKxConnectionBendOrderOperator order(GetFragment(), part);
  std::optional<PKxFaceMergeOrderScope> scope;
  if (m_behaviour.orderedUnion)
    scope.emplace(&order);
  return unite();
}

// The bend primitive puts this bend into the cache itself.
BLxResult PKxBendConnectionState::DoBoolean(TJxBODY const& part, Cache const&)
{
  // The marks must be set before the join, as KeepOnlySheet sorts by them afterwards. Unmark then
  // clears them whether or not the join succeeded.
  PKxLumps::UnmarkPlate(part);
  PKxLumps::MarkAsSheet(m_connectionBody);
  // Read before the join, so that the later test does not depend on what Join leaves in
  // m_connectionBody. Without a bend nothing is joined, but the part is still searched for
  // clashes.
  bool const hasBend = bool(m_connectionBody);
  PKxSheetUnion joint = StartUnion();
  BLxResult const united = InMergeOrder(part, [&] {
    return hasBend ? joint.Join(m_connectionBody, part, m_plateIsAside ? 1 : PKxSheetUnion::kEndsOfBend)
                   : BLxResult();
  });
  if (united.IsOk() && hasBend)
    PKxLumps::KeepOnlySheet(part);
  PKxLumps::Unmark(part);
  return united.IsOk() ? joint.FindClash(part) : united;
}

BLxResult PKxBendConnectionState::UniteConnectionBody(TJxBODY const& part, TJxBODY const& connection)
{
  if (!part || !connection)
    return {};
  PKxLumps::UnmarkPlate(connection);
  // At birthday 1 the bodies are simply united and no clash is looked for; from 2 on the union
  // also searches the part.
  if (GetBirthday() < kFindsCrossingsOfHem)
    return tjx::unite(connection, part);
  DeleteCurves();
  PKxSheetUnion joint = StartUnion();
  BLxResult united = joint.Join(connection, part);
  if (united.IsOk())
    united = joint.FindClash(part);
  // Only a self-intersection is softened to a warning; other results go back unchanged.
  return united == PKxCode::kSelfIntersection ? BLxWarning(PKxCode::kHemRunsIntoSheet, kSource) : united;
}

BLxResult PKxCFlangeConnectionState::DoBoolean(TJxBODY const& part, Cache const& cache)
{
  PKxLumps::Unmark(part);
  // The corners are cut here only if the plate is joined first; otherwise PreRelief cuts them out
  // of the plate.
  if (BLxResult cut = JoinsPlateFirst() ? CutCorners(part, cache) : BLxResult(); !cut.IsOk())
    return cut;
  // The fill pieces are united with the bend first, so that both enter the part as one tool.
  if (BLxResult filled = m_legacy ? BLxResult() : Gather(m_fillPieces, tjx::unite, m_connectionBody);
      !filled.IsOk())
    return filled;
  return InMergeOrder(part, [&] { return PKxPrimitive::UseTool(kJoin, m_connectionBody, part, cache); });
}

BLxResult PKxCFlangeConnectionState::CutCorners(TJxBODY const& blank, Cache const& cache)
{
  // The working body is moved out and becomes the start of the cutting tool, so the member is
  // empty afterwards, even if gathering or cutting fails.
  TJxBODY corners = std::exchange(m_workingBody, {});
  BLxResult gathered = Gather(m_cutPieces, tjx::unite, corners);
  return gathered.IsOk() ? PKxPrimitive::UseTool(kCut, corners, blank, cache) : gathered;
}

// ---- Around the reliefs

BLxResult PKxBendConnectionState::PreRelief(TJxBODY& part, TJxBODY& plate, Cache const&, bool& copied)
{
  copied = false;
  plate = {};
  std::vector<TJxBODY> pieces, ofPlate, ofSheet;
  if (BLxResult parted = tjx::make_bodies_from_lumps(part, pieces); !parted.IsOk())
    return parted;
  for (TJxBODY const& piece : pieces)
    (PKxLumps::IsPlate(piece) ? ofPlate : ofSheet).push_back(piece);

  // The part is emptied before its sheet lumps are gathered into it. The given body is kept to see
  // whether the plate came out as that very body.
  TJxBODY const given = std::exchange(part, {});
  BLxResult result = Gather(ofPlate, tjx::combine_bodies, plate);
  result.KeepFirst(Gather(ofSheet, tjx::combine_bodies, part));
  if (!result.IsOk() || plate != given)
    return result;
  // The node that holds the given body deletes it when it is handed the new part.
  copied = GetBirthday() >= kTellsOfCopy;
  // The plate gets a body of its own, so it outlives the given one. At birthday 7 this copy is
  // made too, but the caller is not told; from 8 on copied is true.
  return tjx::copy_body(given, plate);
}

BLxResult PKxCFlangeConnectionState::PreRelief(TJxBODY& part, TJxBODY& plate, Cache const& cache,
                                               bool& copied)
{
  BLxResult parted = PKxBendConnectionState::PreRelief(part, plate, cache, copied);
  if (!parted.IsOk() || JoinsPlateFirst())
    return parted;
  // A part without sheet lumps would be left empty, so it shares the plate's body. PostRelief
  // recognises this by plate == part and unites nothing.
  if (!part)
    part = plate;
  return CutCorners(plate, cache);
}

BLxResult PKxBendConnectionState::PostRelief(TJxBODY const& plate, TJxBODY& part, bool combine)
{
  if (!plate || !part || plate == part)
    return {};
  // Here combine is not consulted: the plate is always united, without a search for clashes.
  if (JoinsPlateFirst())
    return tjx::unite(plate, part);

  PKxLumps::Unmark(part);
  PKxLumps::Unmark(plate);
  // Marks and curves are cleared even if combine is false and the plate stays apart.
  DeleteCurves();
  if (!combine)
    return {};
  PKxSheetUnion joint = StartUnion();
  BLxResult const united = joint.Join(plate, part);
  return united.IsOk() ? joint.FindClash(part) : united;
}

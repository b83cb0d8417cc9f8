/*
 * Gives a preview one lump of a body to change, with maps both ways between the original's
 * entities and the copy's. The order of calls matters: Renew drops the old copy and all notes on
 * it, TrackSketches marks the faces under sketches, the caller changes the copy, and
 * NoteSketchMotions reads how far the marks have travelled. MovedSketches and GetMotion answer
 * from those stored motions alone.
 */
#include "Plekt/Util/Unfold/PKxPreviewCopy.h"

#include "Plekt/Util/Blank/PKxTransposeSketchUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

bool IsInView(OzeRef<GYxPlanarSketch> const& sketch)
{
  return GYxBrowserUtil::IsAnyNodeAboveStopNode(sketch) &&
         ((sketch->Flags() & GYxPlanarSketch::kShared) != 0 || !sketch->IsConsumed());
}

// Empty for a sketch that its face has left behind.
TJxFACE FaceUnder(GYxPlanarSketch const& sketch, TJxBODY const& body)
{
  std::vector<TJxFACE> faces;
  auto const placement = OzeCast<GYxFace>(sketch.GetPlacementNode());
  // The face list is read only once the lookup has succeeded. The normals are compared with their
  // sense, so a face turned over fails like a tilted one.
  bool const found = placement && placement->GetFaceForPreview(body, faces) &&
                     tjx::plane_normal(faces.front()).isEqualTo(sketch.GetNormal()->GetVector(), kResolution);
  return found ? faces.front() : TJxFACE();
}

}  // namespace

PKxPreviewCopy::~PKxPreviewCopy()
{
  tjx::delete_entity(m_copy);
}

BLxResult PKxPreviewCopy::Renew(TJxBODY const& body, TJxFACE const& stationary)
{
  tjx::delete_entity(std::exchange(m_copy, {}));
  m_original = body;
  m_toCopy.clear();
  m_fromCopy.clear();
  m_sketches.clear();
  BLxResult result = tjx::copy_body_and_get_entity_mapping(body, m_copy, m_toCopy, m_fromCopy);
  // A stationary face that isn't of the body leaves the copy with all its lumps, since nothing
  // tells which to keep.
  if (!result.IsOk() || !CopyOf(stationary) || tjx::get_all_lumps(m_copy).size() == 1)
    return result;

  std::vector<TJxBODY> lumps;
  result = tjx::make_bodies_from_lumps(m_copy, lumps);
  // The split may have moved the face into another body, so its owner is asked for again. Of three
  // lumps, the other two are deleted below.
  m_copy = tjx::get_body(CopyOf(stationary));
  for (TJxBODY const& lump : lumps)
    if (lump != m_copy)
      tjx::delete_entity(lump);
  return result;
}

TJxENTITY PKxPreviewCopy::Mapped(EntityMap const& map, TJxENTITY const& entity)
{
  auto const found = map.find(entity);
  return found == map.end() ? TJxENTITY() : found->second;
}

std::vector<TJxFACE> PKxPreviewCopy::Mapped(EntityMap const& map, std::vector<TJxFACE> const& faces)
{
  std::vector<TJxFACE> mapped;
  for (TJxFACE const& face : faces)
    if (TJxFACE const other{Mapped(map, face)})
      mapped.push_back(other);
  return mapped;
}

void PKxPreviewCopy::TrackSketches(OzeRef<GYxPart> const& part)
{
  std::vector<OzeRef<GYxPlanarSketch>> sketches;
  if (part)
    part->GetAllSketches(sketches);
  for (OzeRef<GYxPlanarSketch> const& sketch : sketches) {
    // The sketch is placed on the original, so its face is sought there and only then carried over
    // to the copy.
    TJxFACE const face = IsInView(sketch) ? CopyOf(FaceUnder(*sketch, m_original)) : TJxFACE();
    if (!face)
      continue;
    KyGePoint3d const place = PKxTransposeSketchUtil::MiddleOf(sketch);
    tjx::set_position_tracking(face, {kSketchTracking, KyGeMatrix3d::translation(place.asVector())});
    m_sketches.push_back({sketch, face});
  }
}

KyGeMatrix3d PKxPreviewCopy::TrackedMotionOf(TJxFACE const& face)
{
  for (auto const& [id, motion] : tjx::get_tracked_nettransforms(face))
    if (id == kSketchTracking)
      return motion;
  return {};
}

void PKxPreviewCopy::NoteSketchMotions()
{
  for (TrackedSketch& tracked : m_sketches)
    tracked.motion = TrackedMotionOf(tracked.face);
}

bool PKxPreviewCopy::TrackedSketch::HasMoved() const
{
  return !motion.isEqualTo(KyGeMatrix3d::kIdentity, kResolution);
}

std::vector<OzeRef<GYxPlanarSketch>> PKxPreviewCopy::MovedSketches() const
{
  std::vector<OzeRef<GYxPlanarSketch>> moved;
  for (TrackedSketch const& tracked : m_sketches)
    if (tracked.HasMoved())
      moved.push_back(tracked.sketch);
  return moved;
}

bool PKxPreviewCopy::GetMotion(OzeRef<GYxPlanarSketch> const& sketch, KyGeMatrix3d& motion) const
{
  auto const found = std::ranges::find(m_sketches, sketch, &TrackedSketch::sketch);
  // A sketch that isn't tracked and one that stayed put answer alike, and the caller's matrix is
  // left as it was.
  if (found == m_sketches.end() || !found->HasMoved())
    return false;
  motion = found->motion;
  return true;
}

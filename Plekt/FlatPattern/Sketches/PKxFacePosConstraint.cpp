/*
 * Keeps a tracking mark on the face under a sketch, from which the unfolding later reads how that
 * face has moved. Compute takes over the sketch's health, finds the face and sets the mark where
 * it is needed. The mark is keyed by the sketch's node id, so setting, reading and removing it all
 * need the sketch to be there still.
 */
#include "Plekt/FlatPattern/Sketches/PKxFacePosConstraint.h"

#include "Plekt/Util/Blank/PKxTransposeSketchUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/sketches/GYxFPTransSourceSketchAttribute.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"

OZE_CLASS(PKxFacePosConstraint, GYxDirectedConstraint, 1, 0xF18, "{3AB37C50-11AB-4FD4-A0D8-FCFB72891F17}")

PKxFacePosConstraint::PKxFacePosConstraint(OzeRef<GYxFragment> const& fragment,
                                           OzeRef<GYxPlanarSketch> const& sketch)
    : GYxDirectedConstraint(fragment), m_sketch(sketch)
{
  SetSinkerFlag(false);
}

PKxFacePosConstraint::~PKxFacePosConstraint()
{
  if (!GetSegment()->IsClosing())
    StopTracking();
}

void PKxFacePosConstraint::StopTracking() const
{
  TJxFACE face;
  PKxTransposeSketchUtil::GetSketchAlignerFace(m_sketch, face);
  if (face)
    tjx::remove_transpose_position_tracking(face, m_sketch->GetNodeId());
}

std::wstring PKxFacePosConstraint::GetFacePosAttributeSetName()
{
  return L"com.varnholt.ostrevan.FacePosAttributes";
}

std::wstring PKxFacePosConstraint::GetFacePosAttributeName(std::int32_t index)
{
  return L"FacePosition" + std::to_wstring(index);
}

bool PKxFacePosConstraint::IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet*) const
{
  return !m_sketch || deleted.contains(m_sketch);
}

GYxNodeSet PKxFacePosConstraint::GetDeleteNominees() const
{
  // Deleting this node puts up the keeper of the copy for deletion as well, as far as the source's
  // mark knows one.
  auto const mark = m_sketch ? m_sketch->FindAttribute<GYxFPTransSourceSketchAttribute>() : nullptr;
  return {mark ? mark->GetConstraint() : nullptr};
}

void PKxFacePosConstraint::PreDeleteNotify(GYxNodeSet const& deleted)
{
  // The face and the key both come from the sketch, so the mark has to go before the sketch does.
  if (deleted.contains(m_sketch))
    StopTracking();
}

void PKxFacePosConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(m_sketch);
}

BLxResult PKxFacePosConstraint::Compute(GYxComputeContext* context)
{
  SetHealth(m_sketch ? m_sketch->Flags() & GYxFlag::kHealth : GYxFlag::kSick);
  if (IsSick() || IsComatose())
    return PKxCode::kNotFound;
  // A nested compute takes over the health but leaves the tracking as it is.
  if (context && context->IsNestedCompute())
    return {};

  TJxFACE face;
  if (!PKxTransposeSketchUtil::GetSketchAlignerFace(m_sketch, face)) {
    SetSick();
    return PKxCode::kNotFound;
  }
  // On the web of a roll the motion depends on what is drawn.
  if (tjx::has_contour_roll_data(face) ||
      tjx::get_transpose_tracked_nettransforms(face, m_sketch->GetNodeId()).empty()) {
    KyGePoint3d const place = PKxTransposeSketchUtil::MiddleOf(m_sketch);
    tjx::set_transpose_position_tracking(face, m_sketch->GetNodeId(),
                                         {0, KyGeMatrix3d::translation(place.asVector())});
  }
  return {};
}

void PKxFacePosConstraint::Fields(OzeFields& fields)
{
  // Data of version 0 holds no sketch. Such a node is purgeable, and its Compute reports
  // kNotFound.
  if (fields.Version() >= 1)
    fields(m_sketch);
}

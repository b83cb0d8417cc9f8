// Sketch curves in model space, and selections of them.

#include "host/gy/sketches/GYxModelImage.h"

#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxDiagOfFeature.h"
#include "host/gy/sketches/GYxGeometry3Set.h"
#include "host/gy/sketches/GYxLine2.h"
#include "host/gy/sketches/GYxLine3.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxSketchCodes.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxGeometry3, GYxState, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000141}")
OZE_CLASS(GYxGeometry3Set, GYxStateSet, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000142}")
OZE_CLASS(GYxModelImage, GYxDirectedConstraint, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000143}")

void GYxGeometry3Set::Add(OzeRef<GYxState> state)
{
  if (auto const geometry = OzeCast<GYxGeometry3>(state)) {
    m_geometries.push_back(geometry);
    Touch();
  }
}

void GYxGeometry3Set::Clear()
{
  m_geometries.clear();
  Touch();
}

void GYxGeometry3Set::Fields(OzeFields& f)
{
  f(m_geometries);
}

OzeRef<GYxGeometry3> GYxModelImage::Of(OzeRef<GYxCurve2> const& curve)
{
  OzeRef<GYxFragment> const fragment = curve->GetFragment();
  OzeRef<GYxGeometry3> image;
  if (OzeCast<GYxLine2>(curve))
    image = OzeNew<GYxLine3>(curve, fragment, KyGeLineSeg3d());
  else
    image = OzeNew<GYxGeometry3>(curve, fragment);
  OzeNew<GYxModelImage>(curve, fragment, curve, image);
  return image;
}

GYxModelImage::GYxModelImage(OzeRef<GYxFragment> const& fragment, OzeRef<GYxCurve2> const& curve,
                             OzeRef<GYxGeometry3> const& image)
    : GYxDirectedConstraint(fragment), m_sketch(curve->GetPlanarSketch()), m_curve(curve), m_image(image)
{
  Follow();
}

void GYxModelImage::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(m_sketch);
}

void GYxModelImage::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_image);
}

BLxResult GYxModelImage::Compute(GYxComputeContext* context)
{
  PropagateHealthToSelf();
  if (Follow())
    return {};
  SetComatose();
  BLxResult lost = BLxError(kSketchCurveLost, "gy/GYxModelImage");
  GYxDiagOfFeature::Leave(context, this, lost);
  return lost;
}

bool GYxModelImage::Follow()
{
  if (!m_curve || !m_curve->MakeKyGeCurve3d())
    return false;
  if (auto const line = OzeCast<GYxLine3>(m_image))
    line->SetLine3({m_curve->GetStartPoint()->GetPosition3d(), m_curve->GetEndPoint()->GetPosition3d()});
  return true;
}

void GYxModelImage::Fields(OzeFields& f)
{
  f(m_sketch, m_curve, m_image);
}

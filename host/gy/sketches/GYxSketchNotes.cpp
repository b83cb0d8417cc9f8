// The texts and pictures of a sketch, and what places them.

#include <algorithm>
#include <cmath>

#include "host/gy/core/GYxFragment.h"
#include "host/gy/sketches/GYxPicture.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxString.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/KyGeInterval.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxString, GYxState, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001903}")
OZE_CLASS(GYxTextPointConstraint, GYxDirectedConstraint, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001904}")
OZE_CLASS(GYxTextCurveConstraint, GYxDirectedConstraint, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001905}")
OZE_CLASS(GYxPicture, GYxState, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001906}")
OZE_CLASS(GYxPictureFrameConstraint, GYxDirectedConstraint, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001907}")
OZE_CLASS(GYxRigidBox2, GYxConstraint, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001908}")

namespace {

using Frame = GYxString::Frame;

std::optional<Frame> FrameAt(GYxTextPointConstraint const& place, KyGeMatrix3d const& sketch)
{
  if (!place.GetPoint())
    return {};
  double const cosine = std::cos(place.GetAngle()), sine = std::sin(place.GetAngle());
  return Frame{place.GetPoint()->GetPosition3d(), sketch * KyGeVector3d(cosine, sine, 0),
               sketch * KyGeVector3d(-sine, cosine, 0)};
}

std::optional<Frame> FrameOn(GYxTextCurveConstraint const& place, KyGeMatrix3d const& sketch, double height)
{
  std::unique_ptr<KyGeCurve3d> const curve = place.GetCurve() ? place.GetCurve()->MakeKyGeCurve3d() : nullptr;
  if (!curve)
    return {};
  auto const [reversed, below, share, offset] = place.GetPosition();
  KyGeInterval range;
  curve->getInterval(range);
  KyGeVector3d tangent;
  KyGePoint3d const point = curve->evalPoint(
      std::lerp(range.lowerBound(), range.upperBound(), reversed ? 1 - share : share), &tangent);
  KyGeVector3d const along = tangent.normal() * (reversed ? -1 : 1);
  KyGeVector3d const up = (sketch * KyGeVector3d::kZAxis).crossProduct(along);
  return Frame{point + up * (below ? offset - height : offset), along, up};
}

}  // namespace

// ---- Texts

GYxString::GYxString(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch, std::wstring text,
                     double height, Placement placement)
    : GYxState(fragment),
      m_sketch(std::move(sketch)),
      m_text(std::move(text)),
      m_height(height),
      m_placement(placement)
{
}

std::optional<Frame> GYxString::GetFrame() const
{
  if (!m_sketch || !m_sketch->GetTransform())
    return {};
  KyGeMatrix3d const sketch = m_sketch->GetTransform()->GetTransform();
  if (auto const atPoint = GetFragment()->ImmediatePredecessor<GYxTextPointConstraint>(OzeRefTo(this)))
    return FrameAt(*atPoint, sketch);
  auto const onCurve = GetFragment()->ImmediatePredecessor<GYxTextCurveConstraint>(OzeRefTo(this));
  return onCurve ? FrameOn(*onCurve, sketch, m_height) : std::nullopt;
}

void GYxString::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  if (auto const other = OzeCast<GYxString>(target)) {
    other->SetText(m_text);
    other->SetHeight(m_height);
    other->Change(other->m_placement, m_placement);
  }
}

void GYxString::Fields(OzeFields& f)
{
  f(m_sketch, m_text, m_height, m_placement);
}

GYxTextPointConstraint::GYxTextPointConstraint(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPoint2> point,
                                               OzeRef<GYxString> text, double angle)
    : GYxDirectedConstraint(fragment), m_point(std::move(point)), m_text(std::move(text)), m_angle(angle)
{
}

void GYxTextPointConstraint::SetAngle(double angle)
{
  if (std::exchange(m_angle, angle) != angle)
    MarkEdited();
}

void GYxTextPointConstraint::Fields(OzeFields& f)
{
  f(m_point, m_text, m_angle);
}

GYxTextCurveConstraint::GYxTextCurveConstraint(OzeRef<GYxFragment> const& fragment, OzeRef<GYxCurve2> curve,
                                               OzeRef<GYxString> text)
    : GYxDirectedConstraint(fragment), m_curve(std::move(curve)), m_text(std::move(text))
{
}

void GYxTextCurveConstraint::SetPosition(Position const& position)
{
  if (std::exchange(m_position, position) != position)
    MarkEdited();
}

void GYxTextCurveConstraint::Fields(OzeFields& f)
{
  f(m_curve, m_text, m_position.reversed, m_position.below, m_position.share, m_position.offset);
}

// ---- Pictures

GYxPicture::GYxPicture(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch,
                       std::wstring fileName)
    : GYxState(fragment), m_sketch(std::move(sketch)), m_fileName(std::move(fileName))
{
}

void GYxPicture::Fields(OzeFields& f)
{
  f(m_sketch, m_fileName);
}

GYxPictureFrameConstraint::GYxPictureFrameConstraint(OzeRef<GYxFragment> const& fragment,
                                                     std::vector<OzeRef<GYxGeometry2>> frame,
                                                     OzeRef<GYxPicture> picture)
    : GYxDirectedConstraint(fragment), m_frame(std::move(frame)), m_picture(std::move(picture))
{
}

void GYxPictureFrameConstraint::GetDependencies(GYxDependencies* inputs) const
{
  for (OzeRef<GYxGeometry2> const& geometry : m_frame)
    inputs->insert(geometry);
}

void GYxPictureFrameConstraint::Fields(OzeFields& f)
{
  f(m_frame, m_picture);
}

GYxRigidBox2::GYxRigidBox2(OzeRef<GYxFragment> const& fragment, std::vector<OzeRef<GYxGeometry2>> members)
    : GYxConstraint(fragment), m_members(std::move(members))
{
}

OzeRef<GYxRigidBox2> GYxRigidBox2::Around(OzeRef<GYxGeometry2> const& geometry)
{
  if (!geometry || !geometry->GetPlanarSketch())
    return {};
  for (OzeRef<GYxConstraint> const& constraint : geometry->GetPlanarSketch()->GetConstraints())
    if (auto const box = OzeCast<GYxRigidBox2>(constraint);
        box && std::ranges::count(box->m_members, geometry) > 0)
      return box;
  return {};
}

void GYxRigidBox2::Fields(OzeFields& f)
{
  f(m_members);
}

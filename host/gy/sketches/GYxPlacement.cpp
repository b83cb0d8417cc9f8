// The nodes that say where something lies: vector, line, plane and transform.

#include "host/gy/sketches/GYxLine3.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"

// Each node here holds one value and calls Touch only when a setter brings a different one, so
// writing the same value again stays silent. PassValue and CopyValue of the vector, the plane and
// the transform run the base version first and then write through the target's own setter, which
// keeps that rule for the target too. A target of another class gets only what the base passes on.
OZE_CLASS(GYxVector3, GYxState, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000001}")
OZE_CLASS(GYxLine3, GYxGeometry3, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000002}")
OZE_CLASS(GYxPlane, GYxState, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000003}")
OZE_CLASS(GYxTransform, GYxState, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000004}")

namespace {

// To the last bit: a tolerance would swallow small edits, and let them add up unseen.
template <class Triple>
bool IsSame(Triple const& a, Triple const& b)
{
  return a.x == b.x && a.y == b.y && a.z == b.z;
}

bool IsSame(KyGeMatrix3d const& a, KyGeMatrix3d const& b)
{
  // The entries are an array of rows, so the inner equal serves as the predicate that compares two
  // rows number by number.
  return std::ranges::equal(a.entry, b.entry, std::ranges::equal);
}

}  // namespace

GYxVector3::GYxVector3(OzeRef<GYxFragment> const& fragment, KyGeVector3d const& vector)
    : GYxState(fragment), m_vector(vector)
{
}

void GYxVector3::SetVector(KyGeVector3d const& vector)
{
  // The exchange stores the new value and hands back the old one for the comparison, so the new
  // value is already in place when Touch runs.
  if (!IsSame(std::exchange(m_vector, vector), vector))
    Touch();
}

void GYxVector3::TransformBy(KyGeMatrix3d const& motion)
{
  SetVector(motion * m_vector);
}

void GYxVector3::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  if (auto const vector = OzeCast<GYxVector3>(target))
    vector->SetVector(m_vector);
}

void GYxVector3::CopyValue(OzeRef<GYxState> target, KyGeMatrix3d const& motion) const
{
  // The target first takes the unmoved value and then moves it in place, so one copy can touch it
  // twice.
  PassValue(target, kForward);
  if (auto const vector = OzeCast<GYxVector3>(target))
    vector->TransformBy(motion);
}

void GYxVector3::Fields(OzeFields& f)
{
  f(m_vector);
}

GYxLine3::GYxLine3(OzeRef<GYxFragment> const& fragment, KyGeLineSeg3d const& line)
    : GYxGeometry3(fragment), m_start(line.startPoint()), m_end(line.endPoint())
{
}

void GYxLine3::SetLine3(KyGeLineSeg3d const& line)
{
  // Both ends have to match for an early return. Otherwise both are written before the one Touch,
  // so nobody is told of a half-changed line.
  if (IsSame(m_start, line.startPoint()) && IsSame(m_end, line.endPoint()))
    return;
  m_start = line.startPoint();
  m_end = line.endPoint();
  Touch();
}

void GYxLine3::Fields(OzeFields& f)
{
  f(m_start, m_end);
}

KyGeMatrix3d GYxFrameOf(KyGePlane const& plane)
{
  KyGePoint3d origin;
  KyGeVector3d x, y;
  plane.getCoordSystem(origin, x, y);
  return KyGeMatrix3d().setCoordSystem(origin, x, y, plane.normal());
}

GYxPlane::GYxPlane(OzeRef<GYxFragment> const& fragment, KyGePlane const& plane)
    : GYxState(fragment), m_plane(plane)
{
}

void GYxPlane::SetPlane(KyGePlane const& plane)
{
  // Whole frames are compared, not just the position of the plane: one that slides its origin or
  // turns its axes within itself counts as changed, because sketch coordinates are measured from
  // them.
  if (!IsSame(GYxFrameOf(std::exchange(m_plane, plane)), GYxFrameOf(plane)))
    Touch();
}

void GYxPlane::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  if (auto const plane = OzeCast<GYxPlane>(target))
    plane->SetPlane(m_plane);
}

void GYxPlane::CopyValue(OzeRef<GYxState> target, KyGeMatrix3d const& motion) const
{
  // This calls the base and not the plane's own PassValue, which would set the unmoved plane
  // first. The motion is applied to a local copy, so the target changes once at most.
  GYxState::PassValue(target, kForward);
  KyGePlane moved = m_plane;
  moved.transformBy(motion);
  if (auto const plane = OzeCast<GYxPlane>(target))
    plane->SetPlane(moved);
}

void GYxPlane::Fields(OzeFields& f)
{
  f(m_plane);
}

GYxTransform::GYxTransform(OzeRef<GYxFragment> const& fragment, KyGeMatrix3d const& matrix)
    : GYxState(fragment), m_matrix(matrix)
{
}

void GYxTransform::SetTransform(KyGeMatrix3d const& matrix)
{
  if (!IsSame(std::exchange(m_matrix, matrix), matrix))
    Touch();
}

void GYxTransform::PreMultiplyBy(KyGeMatrix3d const& motion)
{
  // The motion stands on the left and so acts after the stored matrix. If that shifts by (1, 0, 0)
  // and the motion turns by 90 degrees about z, the origin lands at (0, 1, 0); the other way round
  // it would stay at (1, 0, 0).
  SetTransform(motion * m_matrix);
}

void GYxTransform::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  if (auto const transform = OzeCast<GYxTransform>(target))
    transform->SetTransform(m_matrix);
}

void GYxTransform::CopyValue(OzeRef<GYxState> target, KyGeMatrix3d const& motion) const
{
  PassValue(target, kForward);
  if (auto const transform = OzeCast<GYxTransform>(target))
    transform->PreMultiplyBy(motion);
}

void GYxTransform::Fields(OzeFields& f)
{
  f(m_matrix);
}

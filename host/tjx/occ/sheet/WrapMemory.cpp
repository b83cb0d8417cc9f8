/*
 * Hides the source geometry inside the spline fitted to it, so that a later wrap can fetch it
 * back. Remembering rebuilds the spline as a RememberingSpline with its Memory, and the overrides
 * of Copy and Transform carry that memory along. Recall looks beneath any trim, checks for that
 * class and then moves the source twice: first as the spline was moved since, then by the wrap's
 * motion through the hinge.
 */
#include "host/tjx/occ/sheet/WrapMemory.h"

#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>

namespace tjx::occ {
namespace {

// Original and spline share the section through the wrap's origin: they hang together there like on a hinge.
struct Memory {
  Handle(Geom_Geometry) original;
  gp_Pnt hinge;
  // The identity at first, since Remembering leaves it out of its braces.
  gp_Trsf movedSince;
};

// Without a type record of its own, so that the library takes it for its base class.
template <class Spline>
class RememberingSpline final : public Spline {
public:
  RememberingSpline(Spline const& spline, Memory memory);

  // The base class would return a plain spline here, and the memory would be lost.
  Handle(Geom_Geometry) Copy() const override { return new RememberingSpline(*this, m_memory); }

  void Transform(gp_Trsf const& motion) override
  {
    Spline::Transform(motion);
    // Later motions go on the left: A and then B is kept as B * A.
    m_memory.movedSince.PreMultiply(motion);
  }

  Handle(Geom_Geometry) Recall(Wrap const& wrap) const
  {
    // The hinge is stored where it lay when the spline was made, so it must follow the same
    // motions before the wrap is asked.
    gp_XYZ const hinge = m_memory.hinge.Transformed(m_memory.movedSince).XYZ();
    return m_memory.original->Transformed(wrap.MotionThrough(hinge) * m_memory.movedSince);
  }

private:
  Memory m_memory;
};

template <>
RememberingSpline<Geom_BSplineCurve>::RememberingSpline(Geom_BSplineCurve const& spline, Memory memory)
    : Geom_BSplineCurve(spline.Poles(), spline.Knots(), spline.Multiplicities(), spline.Degree(),
                        spline.IsPeriodic()),
      m_memory(std::move(memory))
{
}

template <>
RememberingSpline<Geom_BSplineSurface>::RememberingSpline(Geom_BSplineSurface const& spline, Memory memory)
    : Geom_BSplineSurface(spline.Poles(), spline.UKnots(), spline.VKnots(), spline.UMultiplicities(),
                          spline.VMultiplicities(), spline.UDegree(), spline.VDegree(), spline.IsUPeriodic(),
                          spline.IsVPeriodic()),
      m_memory(std::move(memory))
{
}

template <class Spline>
Handle(Geom_Geometry) RecallOf(Geom_Geometry const* geometry, Wrap const& wrap)
{
  // The library's own type record names only the base class, so C++ has to tell the two apart; a
  // plain spline gives null.
  auto const* const spline = dynamic_cast<RememberingSpline<Spline> const*>(geometry);
  return spline ? spline->Recall(wrap) : Handle(Geom_Geometry)();
}

}  // namespace

Handle(Geom_Curve)
    Remembering(Geom_BSplineCurve const& spline, Handle(Geom_Curve) const& original, Wrap const& wrap)
{
  return new RememberingSpline<Geom_BSplineCurve>(spline, {original.get(), wrap.origin});
}

Handle(Geom_Surface)
    Remembering(Geom_BSplineSurface const& spline, Handle(Geom_Surface) const& original, Wrap const& wrap)
{
  return new RememberingSpline<Geom_BSplineSurface>(spline, {original.get(), wrap.origin});
}

Handle(Geom_Curve) Recall(Handle(Geom_Curve) const& curve, Wrap const& wrap)
{
  // The adaptor unpacks a trimmed curve down to its basis curve, which is the object that may hold
  // the memory.
  GeomAdaptor_Curve const untrimmed(curve);
  return Handle(Geom_Curve)::DownCast(RecallOf<Geom_BSplineCurve>(untrimmed.Curve().get(), wrap));
}

Handle(Geom_Surface) Recall(Handle(Geom_Surface) const& surface, Wrap const& wrap)
{
  GeomAdaptor_Surface const untrimmed(surface);
  return Handle(Geom_Surface)::DownCast(RecallOf<Geom_BSplineSurface>(untrimmed.Surface().get(), wrap));
}

}  // namespace tjx::occ

#include "host/tjx/occ/sheet/Wrap.h"

#include <cmath>
#include <gp_Ax1.hxx>
#include <gp_Vec.hxx>
#include <numbers>

#include "host/tjx/occ/sheet/Development.h"

namespace tjx::occ {

gp_XYZ Wrap::RadialAt(double x) const
{
  return outward * std::cos(x / neutralRadius) + across * std::sin(x / neutralRadius);
}

gp_XYZ Wrap::Local(gp_XYZ const& point) const
{
  if (ruled)
    return ruled->Flat(point);
  gp_XYZ const offset = point - origin;
  double const ahead = offset.Dot(across), y = offset.Dot(Along()), above = offset.Dot(outward);
  if (sense == Fold)
    return {ahead, y, above};

  double const middle = angle / 2 + twist * y;
  double const turn = std::atan2(ahead, above + neutralRadius);
  return {neutralRadius * (middle + std::remainder(turn - middle, 2 * std::numbers::pi)), y,
          std::hypot(ahead, above + neutralRadius) - neutralRadius};
}

gp_XYZ Wrap::Image(gp_XYZ const& local) const
{
  if (sense == Flatten)
    return origin + across * local.X() + Along() * local.Y() + outward * local.Z();
  return AxisPoint() + Along() * local.Y() + RadialAt(local.X()) * (neutralRadius + local.Z());
}

gp_Trsf Wrap::MotionAt(double x) const
{
  gp_Trsf back, turn;
  back.SetTranslation(gp_Vec(across * -x));
  turn.SetRotation(gp_Ax1(AxisPoint(), Along()), x / neutralRadius);
  gp_Trsf const folding = turn * back;
  return sense == Fold ? folding : folding.Inverted();
}

gp_XYZ Placement::Map(gp_XYZ const& point) const
{
  gp_XYZ image = wrap ? wrap->Map(point) : point;
  motion.Transforms(image);
  return image;
}

gp_Trsf Placement::MotionAt(gp_XYZ const& point) const
{
  if (!wrap)
    return motion;
  return motion * (wrap->ruled ? wrap->ruled->MotionAt(point) : wrap->MotionAt(wrap->Local(point).X()));
}

}  // namespace tjx::occ

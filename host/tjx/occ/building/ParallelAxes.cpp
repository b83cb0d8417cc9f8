#include "host/tjx/occ/building/ParallelAxes.h"

#include <gp_Vec.hxx>

#include "host/tjx/occ/queries/Survey.h"

namespace tjx::occ {
namespace {

std::optional<gp_Dir> AxisOf(Survey& survey, int face)
{
  GeomAdaptor_Surface const& surface = survey.Surface(face);
  return surface.GetType() == GeomAbs_Cylinder ? std::optional(surface.Cylinder().Axis().Direction())
                                               : std::nullopt;
}

}  // namespace

std::optional<gp_Trsf> RotationToParallelAxes(Topology const& tool, Topology const& blank)
{
  Survey &own = Survey::Of(tool), &other = Survey::Of(blank);
  Bnd_Box reach;
  for (int face = 0; face < std::ssize(tool.faces); ++face)
    reach.Add(own.FaceReach(face));
  if (reach.IsVoid())
    return {};
  gp_Pnt const low = reach.CornerMin(), high = reach.CornerMax();

  for (int face = 0; face < std::ssize(tool.faces); ++face) {
    std::optional<gp_Dir> const axis = AxisOf(own, face);
    for (int wall = 0; axis && wall < std::ssize(blank.faces); ++wall) {
      if (other.FaceReach(wall).IsOut(own.FaceReach(face)))
        continue;
      std::optional<gp_Dir> const target = AxisOf(other, wall);
      if (!target)
        continue;
      gp_Vec const turn = gp_Vec(*axis).Crossed(*target) * (axis->Dot(*target) < 0 ? -1 : 1);
      double const angle = turn.Magnitude();  // or its sine, which is the same here
      double const seenAsParallel = 0.1 * Precision::Angular();
      if (angle < seenAsParallel || angle * low.Distance(high) > get_resabs())
        continue;
      gp_Trsf rotation;
      rotation.SetRotation({{(low.XYZ() + high.XYZ()) / 2}, turn}, angle);
      return rotation;
    }
  }
  return {};
}

}  // namespace tjx::occ

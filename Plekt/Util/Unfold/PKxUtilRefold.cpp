// What must be known before a flat bend or roll is folded again.

#include <algorithm>

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/Util/Unfold/PKxRollEnds.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxFlatBends.h"
#include "host/tjx/sheet/TJxRefold.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace {

// What one face of a flat bend says about it.
struct Strip {
  bool isStrip = false, inside = false;
  double radius = 0, angle = 0, kFactor = 0;
  KyGeVector3d normal;

  explicit Strip(TJxFACE const& face) : normal(tjx::plane_normal(face))
  {
    std::uint32_t number = 0;
    isStrip = tjx::is_PlanarFace(face) &&
              tjx::get_refoldinfo_attrib_data(face, inside, radius, angle, kFactor, number);
  }

  bool AgreesWith(Strip const& other) const
  {
    return (normal.dotProduct(other.normal) > 0) == (inside == other.inside) &&
           IsSameLength(radius, other.radius) && IsSameLength(angle, other.angle) &&
           IsSameLength(kFactor, other.kFactor);
  }
};

bool IsPlateAtFlatBend(TJxFACE const& face, KyGeVector3d const& normal)
{
  return tjx::is_PlanarFace(face) && !tjx::is_unfolded_bend_face_entity(face) &&
         tjx::plane_normal(face).isParallelTo(normal, kResolution) &&
         std::ranges::any_of(tjx::get_all_adjacent_faces(face), tjx::is_unfolded_bend_face_entity);
}

}  // namespace

bool PKxUtil::GetRefoldTogetherFaces(TJxFACE const& face, std::vector<TJxFACE>& faces, bool& touchesPlate,
                                     std::int32_t version)
{
  Strip const leader(face);
  TJxEDGE first, second;
  std::vector<KyGePlane> planes;
  std::vector<KyGeVector3d> directions;
  if (!tjx::is_unfolded_bend_face_entity(face) || !leader.isStrip ||
      !tjx::GetBendJunctionEdges(face, first, second, planes, directions))
    return true;

  std::vector<std::vector<TJxFACE>> cycles;
  TJxUnfold(nullptr, version).get_bend_cycles(face, first, second, cycles);
  for (std::vector<TJxFACE> const& cycle : cycles)
    for (TJxFACE const& member : cycle) {
      Strip const strip(member);
      if (!strip.isStrip)
        touchesPlate = touchesPlate || IsPlateAtFlatBend(member, leader.normal);
      else if (!strip.AgreesWith(leader))
        return false;
      else if (member != face && std::ranges::count(faces, member) == 0)
        faces.push_back(member);
    }
  return true;
}

bool PKxUtil::RerollSelectedFace(TJxFACE const& selected, TJxBODY const& body, TJxFACE const& stationary,
                                 double, std::vector<RefoldInfo>& infos)
{
  if (!tjx::is_unrolled_entity(selected) || tjx::get_body(selected) != body)
    return false;
  std::optional<PKxFixedRollEnd> const end = PKxFixedRollEnd::Of(selected, stationary);
  if (end)
    infos.push_back({end->face, end->edge});
  return end.has_value();
}

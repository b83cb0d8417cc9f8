// The ends of bends born before 4: cut off by a patch, or before 0 replaced by a ruled face.
#include <algorithm>

#include "Plekt/Util/Bend/PKxSmoothTransitionBuilder.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxFaceEditing.h"
#include "host/tjx/queries/TJxQueries.h"

BLxResult PKxSmoothTransitionBuilder::SubtractTransitionBody(Patch const& patch) const
{
  TJxKept const square = tjx::keep(m_bend.body);
  KyGeVector3d const outward = tjx::plane_normal(patch.endFace);
  BBox const box = tjx::get_entity_box(patch.sheet);
  double const size = box.minPoint.distanceTo(box.maxPoint);
  BLxResult result = tjx::move_faces({patch.endFace},
                                     KyGeMatrix3d::translation(outward * (2 * std::max(size, size * size))));

  TJxFACE const knife = tjx::get_all_faces(patch.sheet).front();
  if (tjx::face_normal(knife, tjx::average_point(knife)).dotProduct(outward) > 0)
    result.KeepFirst(tjx::reverse_body(patch.sheet));
  bool changed = false;
  if (result.IsOk())
    result = tjx::subtract(patch.sheet, m_bend.body, changed);
  if (!changed)
    tjx::put_back({{m_bend.body, square}});
  return result;
}

BLxResult PKxUtil::LoftTransitionFace(TJxCOEDGE const& a, TJxCOEDGE const& b, TJxFACE const& endFace)
{
  if (!endFace)
    return PKxCode::kNotFound;
  TJxLoft const loft(a, b);
  if (!loft.has_def())
    return {};
  TJxBODY sheet;
  BLxResult built = loft.build_loft_body(sheet);
  return built.IsOk() ? tjx::tweak_extend_faces({endFace}, tjx::get_all_faces(sheet)) : built;
}

BLxResult PKxUtil::ExtendPlateFaces(PKxLooseBend const& bend)
{
  std::array<PKxLooseBend::End, 2> ends;
  BLxResult result = bend.FindEnds(ends);
  for (PKxLooseBend::End const& end : ends) {
    if (PKxSmoothTransitionBuilder::IsTransitionNeeded(end))
      result.KeepFirst(LoftTransitionFace(end[0], end[1], bend.EndFaceAt(end)));
  }
  return result;
}

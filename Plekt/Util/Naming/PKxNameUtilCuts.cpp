/*
 * Names the faces that a cut across a bend leaves: first the planar caps, then the walls along the
 * edges of the top cap. Walls whose edge carries numbers are tagged first, and the others take
 * theirs from a neighbour, so the two passes must keep their order.
 */
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrCut.h"

namespace {

using RimNumbers = WDxCutXBendNameUtil::Numbers;

TJxFACE WallAt(TJxCOEDGE const& coedge)
{
  return tjx::get_face(tjx::get_partner_coedge(coedge));
}

RimNumbers NumbersOfUnnamed(TJxCOEDGE const& coedge)
{
  // Walks backwards round the loop to the nearest wall with numbers and continues from them. It
  // ends at the start or at a missing coedge.
  for (TJxCOEDGE before = tjx::get_previous_coedge(coedge); before && before != coedge;
       before = tjx::get_previous_coedge(before)) {
    if (RimNumbers its; WDxCutXBendNameUtil::GetCutXBendRimFaceData(WallAt(before), its.first, its.second))
      return WDxCutXBendNameUtil::NumbersAfter(its);
  }
  return {600, 125};
}

}  // namespace

void PKxNameUtil::TagCutAcrossBendFaces(WDxTagMgrCutXBend const& tagManager, TJxFACE const& referenceFace,
                                        TJxBODY const& body, KyGeVector3d const& direction)
{
  TJxFACE top;
  for (TJxFACE const& face : tjx::get_all_faces(body)) {
    KyGeVector3d const normal = tjx::plane_normal(face);
    // Faces that already have a name keep it and cannot become the top.
    if (!tjx::is_PlanarFace(face) || !normal.isParallelTo(direction, kResolution) ||
        WDxNameUtil::FindNameTagAttrib(face))
      continue;
    bool const isBottom = normal.dotProduct(direction) < 0;
    tagManager.TagCappingFace(face, isBottom, referenceFace);
    top = isBottom ? top : face;
  }

  std::vector<TJxCOEDGE> unnumbered;
  for (TJxCOEDGE const& coedge : tjx::get_all_coedges(top)) {
    if (RimNumbers its; tjx::get_cutxBend_attrib_data(tjx::get_edge(coedge), its.first, its.second))
      tagManager.TagRimFace(WallAt(coedge), referenceFace, its.first, its.second);
    else
      unnumbered.push_back(coedge);
    // The numbers have been read by now, so the edge gives them up whether it had any or not.
    tjx::remove_cutxBend_attrib(tjx::get_edge(coedge));
  }
  for (TJxCOEDGE const& coedge : unnumbered) {
    auto const [first, second] = NumbersOfUnnamed(coedge);
    tagManager.TagRimFace(WallAt(coedge), referenceFace, first, second);
  }
}

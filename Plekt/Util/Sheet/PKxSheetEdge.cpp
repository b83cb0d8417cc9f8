/*
 * Tells whether an edge belongs to a sheet of the given thickness, by its two faces and the strip
 * test of PKxSheetMetalFace.
 */
#include "Plekt/Util/Sheet/PKxSheetEdge.h"

#include <algorithm>

#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/diagnoses/PKxMiteredFlangeCodes.h"
#include "host/tjx/queries/TJxWalk.h"

BLxResult ValidateSheetMetalEdge(TJxEDGE const& edge, double thickness)
{
  constexpr char kFile[] = "Util/PKxSheetEdge";
  std::vector<TJxFACE> const faces = tjx::get_ordered_faces_on_edge(edge);
  if (faces.size() != 2)
    return BLxError(PKxCode::kEdgeWithoutTwoFaces, kFile);
  auto const isSideFace = [&](TJxFACE const& face) {
    // Quick: nothing here asks for the bounds, and smooth neighbours aren't checked.
    return PKxSheetMetalFace(face, thickness, true).IsSideFace();
  };
  if (std::ranges::none_of(faces, isSideFace))
    return BLxError(PKxCode::kNotSheetEdge, kFile);
  return {};
}

#include "host/tjx/occ/building/Contacts.h"

#include <TopoDS.hxx>
#include <algorithm>
#include <map>

#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/entities/Groups.h"
#include "host/tjx/occ/entities/Settle.h"
#include "host/tjx/occ/queries/Geometry.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx::occ {
namespace {

TJxFACE FaceOf(TJxBODY const& body, int index)
{
  return TJxFACE(BodyOf(body)->Find(BodyOf(body)->topology->faces[index].shape));
}

void AddFace(TJxBODY const& body, int index, std::vector<TJxFACE>& faces)
{
  TJxFACE const face = FaceOf(body, index);
  if (std::ranges::count(faces, face) == 0)
    faces.push_back(face);
}

}  // namespace

std::vector<TJxContact> GatherContacts(std::vector<CommonSkin> const& skin, TJxBODY const& tool,
                                       TJxBODY const& blank)
{
  // Round a corner begins another contact, such as that of a bend's side beside the one of its end.
  auto const meetInCorner = [&](int one, int other) {
    TJxFACE const first = FaceOf(tool, skin[one].toolFace), second = FaceOf(tool, skin[other].toolFace);
    return is_PlanarFace(first) && is_PlanarFace(second) &&
           !plane_normal(first).isParallelTo(plane_normal(second), KyGeTol(get_resabs()));
  };
  Groups groups(static_cast<int>(skin.size()));
  ShapeMap<std::vector<int>> piecesAtEdge;
  for (int piece = 0; piece < std::ssize(skin); ++piece)
    for (TopoDS_Shape const& edge : SubShapes(skin[piece].piece, TopAbs_EDGE)) {
      std::vector<int>* const known = piecesAtEdge.ChangeSeek(edge);
      std::vector<int>& pieces = known ? *known : *piecesAtEdge.Bound(edge, {});
      for (int const other : pieces)
        if (!meetInCorner(piece, other))
          groups.Join(piece, other);
      pieces.push_back(piece);
    }

  std::map<int, TJxContact> contacts;
  for (int piece = 0; piece < std::ssize(skin); ++piece) {
    TJxContact& contact = contacts[groups.Leader(piece)];
    AddFace(tool, skin[piece].toolFace, contact.ofTool);
    AddFace(blank, skin[piece].blankFace, contact.ofBlank);
    for (TopoDS_Shape const& edge : SubShapes(skin[piece].piece, TopAbs_EDGE)) {
      if (std::ranges::count_if(piecesAtEdge(edge),
                                [&](int other) { return groups.Leader(other) == groups.Leader(piece); }) > 1)
        continue;
      KyGe::OccCurve const course = CurveOf(TopoDS::Edge(edge));
      if (std::unique_ptr<KyGeCurve3d> curve = KyGe::FromOcc(course.curve, course.first, course.last))
        contact.outline.push_back(std::move(curve));
    }
  }
  std::vector<TJxContact> all;
  for (auto& [leader, contact] : contacts)
    all.push_back(std::move(contact));
  return all;
}

}  // namespace tjx::occ

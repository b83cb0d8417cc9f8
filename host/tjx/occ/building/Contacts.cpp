#include "host/tjx/occ/building/Contacts.h"

#include <TopoDS.hxx>
#include <map>

#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/entities/Groups.h"
#include "host/tjx/occ/entities/Settle.h"
#include "host/tjx/occ/queries/Geometry.h"

namespace tjx::occ {
namespace {

void AddFace(TJxBODY const& body, int index, std::vector<TJxFACE>& faces)
{
  TJxFACE const face(BodyOf(body)->Find(BodyOf(body)->topology->faces[index].shape));
  if (std::ranges::count(faces, face) == 0)
    faces.push_back(face);
}

}  // namespace

std::vector<TJxContact> GatherContacts(std::vector<CommonSkin> const& skin, TJxBODY const& tool,
                                       TJxBODY const& blank)
{
  Groups groups(static_cast<int>(skin.size()));
  ShapeMap<std::vector<int>> piecesAtEdge;
  for (int piece = 0; piece < std::ssize(skin); ++piece)
    for (TopoDS_Shape const& edge : SubShapes(skin[piece].piece, TopAbs_EDGE)) {
      std::vector<int>* const known = piecesAtEdge.ChangeSeek(edge);
      std::vector<int>& pieces = known ? *known : *piecesAtEdge.Bound(edge, {});
      pieces.push_back(piece);
      groups.Join(piece, pieces.front());
    }

  std::map<int, TJxContact> contacts;
  for (int piece = 0; piece < std::ssize(skin); ++piece) {
    TJxContact& contact = contacts[groups.Leader(piece)];
    AddFace(tool, skin[piece].toolFace, contact.ofTool);
    AddFace(blank, skin[piece].blankFace, contact.ofBlank);
    for (TopoDS_Shape const& edge : SubShapes(skin[piece].piece, TopAbs_EDGE)) {
      if (piecesAtEdge(edge).size() > 1)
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

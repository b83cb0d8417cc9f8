#include "host/tjx/occ/building/CrossCheck.h"

#include <BRepBndLib.hxx>
#include <IntCurvesFace_Intersector.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <memory>

#include "host/tjx/occ/entities/Topology.h"

namespace tjx::occ {
namespace {

// Through a place. Many places share the lines of the first eight.
int LinesThrough(std::size_t places)
{
  return std::clamp(static_cast<int>(1024 / places), 16, 128);
}

enum Role { kTool, kBlank, kResult };

struct Passage {
  double along;
  Role role;
  int step;  // 1 into the material, -1 out of it
};

// The faces of all three bodies. Most are the blank's and the result's alike, and are asked once.
class Skins {
public:
  void Add(TopoDS_Shape const& body, Role role);
  // In order. None when the line grazes a face, meets an edge or does not come out again: it proves nothing.
  std::vector<Passage> PassagesOf(gp_Lin const& line);

private:
  struct Face {
    TopoDS_Face shape;  // forward
    Bnd_Box box;
    std::array<int, 3> senses{};  // by role: 1 forward, -1 reversed, 0 not there
    std::unique_ptr<IntCurvesFace_Intersector> intersector;
  };

  std::vector<Face> m_faces;
  ShapeMap<std::size_t> m_places;
};

void Skins::Add(TopoDS_Shape const& body, Role role)
{
  for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next()) {
    if (!m_places.IsBound(face.Current())) {
      m_places.Bind(face.Current(), m_faces.size());
      m_faces.push_back({TopoDS::Face(face.Current().Oriented(TopAbs_FORWARD))});
      BRepBndLib::Add(face.Current(), m_faces.back().box);
    }
    m_faces[m_places(face.Current())].senses[role] += face.Current().Orientation() == TopAbs_FORWARD ? 1 : -1;
  }
}

std::vector<Passage> Skins::PassagesOf(gp_Lin const& line)
{
  std::vector<Passage> passages;
  std::array<int, 3> depth{};
  for (Face& face : m_faces) {
    if (face.box.IsOut(line))
      continue;
    if (!face.intersector)
      face.intersector = std::make_unique<IntCurvesFace_Intersector>(face.shape, get_resabs());
    IntCurvesFace_Intersector& hits = *face.intersector;
    hits.Perform(line, -Precision::Infinite(), Precision::Infinite());
    for (int i = 1; i <= hits.NbPnt(); ++i) {
      if (hits.State(i) != TopAbs_IN || hits.Transition(i) == IntCurveSurface_Tangent)
        return {};
      for (Role const role : {kTool, kBlank, kResult}) {
        int const step = hits.Transition(i) == IntCurveSurface_In ? face.senses[role] : -face.senses[role];
        passages.push_back({hits.WParameter(i), role, step});
        depth[role] += step;
      }
    }
  }
  std::ranges::sort(passages, {}, &Passage::along);
  return depth == std::array{0, 0, 0} ? passages : std::vector<Passage>();
}

// The multiples of these irrational steps spread evenly over the unit cube.
gp_XYZ Spread(int i)
{
  return {std::fmod(i * 0.8191725134, 1), std::fmod(i * 0.6710436067, 1), std::fmod(i * 0.5497004779, 1)};
}

gp_Lin LineThrough(Bnd_Box const& box, int i)
{
  gp_XYZ const low = box.CornerMin().XYZ(), size = box.CornerMax().XYZ() - low;
  return {gp_Pnt(low + size.Multiplied(Spread(i))), gp_Dir(Spread(i * i) - gp_XYZ(0.5, 0.5, 0.5))};
}

bool IsLeft(Bool_type type, bool inTool, bool inBlank)
{
  return type == Bool_unite ? inTool || inBlank : inBlank && inTool == (type == Bool_intersect);
}

// A skin that crosses itself encloses a place twice, or less than not at all. Only lumps of the blank may
// overlap by right.
bool Agree(std::vector<Passage> const& passages, Bool_type type)
{
  // Faces that count as flush may lie a little apart, and a flat line makes more of that.
  constexpr double kLeastStretch = 10 * get_resfit();
  std::array<int, 3> depth{};
  for (std::size_t i = 0; i + 1 < passages.size(); ++i) {
    depth[passages[i].role] += passages[i].step;
    int const expected = IsLeft(type, depth[kTool] > 0, depth[kBlank] > 0) ? 1 : 0;
    if (passages[i + 1].along - passages[i].along > kLeastStretch && depth[kBlank] <= 1 &&
        depth[kResult] != expected)
      return false;
  }
  return true;
}

}  // namespace

bool AgreesAlongLines(TopoDS_Shape const& tool, TopoDS_Shape const& blank, Bool_type type,
                      TopoDS_Shape const& result, std::vector<Bnd_Box> const& places)
{
  Skins skins;
  skins.Add(tool, kTool);
  skins.Add(blank, kBlank);
  skins.Add(result, kResult);
  return std::ranges::all_of(places, [&](Bnd_Box const& place) {
    for (int i = 1; i <= LinesThrough(places.size()); ++i) {
      if (!Agree(skins.PassagesOf(LineThrough(place, i)), type))
        return false;
    }
    return true;
  });
}

}  // namespace tjx::occ

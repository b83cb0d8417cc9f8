#pragma once

#include <BRepTopAdaptor_FClass2d.hxx>
#include <Bnd_Box.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/Record.h"
#include "host/tjx/occ/queries/BoxTree.h"
#include "host/tjx/occ/queries/Geometry.h"
#include "host/tjx/queries/TJxSearch.h"

namespace tjx::occ {

inline constexpr double kAnyDistance = std::numeric_limits<double>::infinity();

// The geometry of one topology, by index: curves, surfaces, boxes and search trees. Each is worked out at its
// first use and kept as long as the topology, so a question costs what its answer needs. Throws what the
// geometry library throws.
class Survey {
public:
  explicit Survey(Topology const& topology);
  static Survey& Of(Topology const& topology);

  Topology const& topology;

  KyGePoint3d Position(int vertex) const;
  // As make_curve3d gives it.
  KyGeCurve3d const& Curve(int edge);
  // Unit tangents, at a share of the parameter range or at the nearest point.
  KyGeVector3d EdgeDirection(int edge, double share);
  KyGeVector3d CoedgeDirection(int coedge, KyGePoint3d const& near);
  KyGePoint3d Middle(int edge);
  BBox const& EdgeBox(int edge);

  GeomAdaptor_Surface const& Surface(int face);
  // Both at the nearest point of the untrimmed surface.
  KyGePoint3d Foot(int face, KyGePoint3d const& near);
  KyGeVector3d Normal(int face, KyGePoint3d const& near);
  // Ruled, and without a tip: all its extreme points lie on its edges.
  bool IsSpannedByEdges(int face);
  BBox const& FaceBox(int face);
  // The points off its edges that lie farthest along the directions. None where the face is so narrow that
  // its edges tell.
  std::vector<KyGePoint3d> FarthestInside(int face, std::vector<KyGeVector3d> const& directions);
  PointFaceContainment Classify(int face, KyGePoint3d const& near);
  KyGePoint3d NearestOnFace(int face, KyGePoint3d const& point);

  double Volume(int lump);

  // Quick boxes with room to spare: what lies outside cannot touch the edge, the loop or the face.
  Bnd_Box const& EdgeReach(int edge);
  Bnd_Box LoopReach(int loop);
  Bnd_Box const& FaceReach(int face);
  // Of the edges and faces that have come unchanged from a former topology.
  void TakeBoxesFrom(Survey const& former);

  // By their edges: whether these wires cross themselves, as far as anyone has asked. A part's outlines are
  // the same at every edit that leaves their sketch alone.
  std::map<std::set<int>, bool> crossingWires;

  BoxTree const& Vertices();
  BoxTree const& Edges();
  BoxTree const& Faces();

private:
  struct Edge {
    std::unique_ptr<KyGeCurve3d> curve;
    std::optional<BBox> box;
    Bnd_Box reach;  // void until known
  };
  struct Face {
    std::unique_ptr<GeomAdaptor_Surface> surface;
    std::optional<BBox> box;
    Bnd_Box reach;  // void until known
    std::optional<BoxTree> coedges;
    std::unique_ptr<BRepTopAdaptor_FClass2d> classifier;
  };

  BRepTopAdaptor_FClass2d const& Classifier(int face);
  std::vector<int> CoedgesAt(int vertex, int face) const;
  // Of a face, where it comes nearest to a point.
  struct Border {
    int coedge = kNone;  // kNone when there is none up to the limit
    KyGePoint3d place;
  };
  Border NearestBorder(int face, KyGePoint3d const& point, double limit);

  std::vector<Edge> m_edges;
  std::vector<Face> m_faces;
  std::vector<std::optional<double>> m_volumes;
  std::optional<BoxTree> m_vertexTree, m_edgeTree, m_faceTree;
};

// The point of the curve that lies farthest along the direction.
KyGePoint3d FarthestOn(KyGeCurve3d const& curve, KyGeVector3d const& direction);

// Answers work(survey, index) for a live entity of its handle's kind; otherwise, and when the work fails, a
// default value.
template <class Entity, class Work>
auto AskSurvey(Entity const& entity, Work const& work)
{
  decltype(work(std::declval<Survey&>(), 0)) answer{};
  if (Place const at = PlaceOf(entity))
    (void)Attempt([&] { answer = work(Survey::Of(*at.topology), at.index); });
  return answer;
}

}  // namespace tjx::occ

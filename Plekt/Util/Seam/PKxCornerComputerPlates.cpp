// Where the two main plates end. Seen along the corner, with the working faces inside:
//
//        gap                 overlap               mitre
//     -------+            ------------+          ---------.
//     -------+            ------------+          ------.'  .
//              +--+                +--+                  .'|
//              |  |                |  |                  | |
//
// A plate's wall is always square to its skins, so its end is one line: the boundary.
#include <cmath>
#include <numbers>

#include "Plekt/Util/Seam/PKxCornerComputer.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using Boundary = std::optional<KyGeLine3d>;

KyGePlane FrontPlaneOf(PKxPlateGraphNode const& plate)
{
  return {plate.junctions[1]->vertexPoint, plate.junctions[1]->normal};
}

// No value means that the planes are parallel. ArePlatesParallel relies on this, and ExtendFace
// turns a missing boundary into a failure.
Boundary Meeting(KyGePlane const& first, KyGePlane const& second)
{
  KyGeLine3d line;
  return first.intersectWith(second, line, kResolution) ? Boundary(line) : std::nullopt;
}

KyGeVector3d Against(KyGeVector3d const& direction, KyGeVector3d const& reference)
{
  return direction.dotProduct(reference) > 0 ? -direction : direction;
}

// ---- Plates at an angle

// A main plate, seen from its working face.
struct Wall {
  // With front normal (0,0,1), thickness 2 and the back as working face, the normal becomes
  // (0,0,-1) and the point moves to 2 below the front. Whichever face works, the outer one is
  // therefore PlaneAt(-thickness).
  Wall(PKxPlateGraphNode const& plate, bool worksOnFront, double sheetThickness)
      : normal(worksOnFront ? plate.junctions[1]->normal : -plate.junctions[1]->normal),
        point(plate.junctions[1]->vertexPoint + normal * (worksOnFront ? 0 : sheetThickness)),
        forward(plate.junctions[1]->direction)
  {
  }

  // Parallel to the working face, so far before it.
  KyGePlane PlaneAt(double height) const { return {point + normal * height, normal}; }
  // In the plate, square to the line, away from the corner.
  KyGeVector3d BackFrom(KyGeLine3d const& line) const
  {
    return Against(normal.crossProduct(line.direction()), forward);
  }

  // Must stay declared before the point, whose initialiser reads it.
  KyGeVector3d normal;
  KyGePoint3d point;
  KyGeVector3d forward;
};

class AngledCorner {
public:
  AngledCorner(Wall const& dominant, Wall const& submissive, PKxSeamSettings const& settings)
      : m_dominant(dominant), m_submissive(submissive), m_settings(settings)
  {
  }

  Boundary BuildDominantPath() const
  {
    if (m_settings.cornerType == PKxCornerTypeEnum::kAutoMiter)
      return Mitre(m_dominant, m_submissive);
    bool const stopsShort = m_settings.cornerType == PKxCornerTypeEnum::kGap;
    // A gap keeps the end before the other working face, while the remaining types take it in
    // behind that face. With an overlap of 0.5 and a thickness of 2 the height is -1, the middle
    // of the other sheet.
    return UpTo(m_dominant, m_submissive,
                stopsShort ? m_settings.gap : -m_settings.overlap * m_settings.thickness);
  }

  Boundary BuildSubmissivePath() const
  {
    if (m_settings.cornerType == PKxCornerTypeEnum::kAutoMiter)
      return Mitre(m_submissive, m_dominant);
    bool const followsFace = m_settings.cornerType == PKxCornerTypeEnum::kGap ||
                             m_settings.cornerType == PKxCornerTypeEnum::kOverlap || IsAcute();
    return followsFace ? UpTo(m_submissive, m_dominant, m_settings.gap) : BehindDominantEnd();
  }

private:
  // The working normals look into the corner, so plates 60 degrees apart give -0.5 and plates 120
  // degrees apart give 0.5. A right angle gives 0 and does not count as acute.
  bool IsAcute() const { return m_dominant.normal.dotProduct(m_submissive.normal) < 0; }

  // The end meets the plane at that height before the other's working face: in an acute corner with its
  // working face, else with its outer one.
  Boundary UpTo(Wall const& own, Wall const& other, double height) const
  {
    // The chosen face carries the edge of the square end that comes nearest to the other plate, so
    // the rest of the end keeps at least that height.
    return Meeting(other.PlaneAt(height), own.PlaneAt(IsAcute() ? 0 : -m_settings.thickness));
  }

  // The inner edges lie one gap apart.
  Boundary Mitre(Wall const& own, Wall const& other) const
  {
    Boundary const corner = Meeting(own.PlaneAt(0), other.PlaneAt(0));
    if (!corner)
      return corner;
    // Two points set back by s along plates that open by an angle a lie 2 * s * sin(a / 2) apart.
    // For a gap of 1 this makes s = 1 at 60 degrees and about 0.71 at 90.
    double const opening = own.BackFrom(*corner).angleTo(other.BackFrom(*corner));
    return KyGeLine3d(
        corner->pointOnLine() + own.BackFrom(*corner) * (m_settings.gap / (2 * std::sin(opening / 2))),
        corner->direction());
  }

  // The gap is measured from the inner edge of the dominant plate's end.
  Boundary BehindDominantEnd() const
  {
    // Only reached in a corner that is not acute, where UpTo puts the dominant end on the outer
    // face. One thickness along the normal therefore brings the line to the working face.
    Boundary const end = BuildDominantPath();
    if (!end)
      return end;
    return KyGeLine3d(end->pointOnLine() + m_dominant.normal * m_settings.thickness +
                          m_submissive.BackFrom(*end) * m_settings.gap,
                      end->direction());
  }

  Wall m_dominant, m_submissive;
  PKxSeamSettings const& m_settings;
};

// ---- Plates in parallel planes

// The four junction lines cross in a quadrangle, which the two plates share out between them.
class FlatCorner {
public:
  FlatCorner(PKxPlateGraphNode const& dominant, PKxPlateGraphNode const& submissive,
             PKxSeamSettings const& settings)
      : m_plane(FrontPlaneOf(dominant)), m_settings(settings)
  {
    // Crossings 0 and 1 lie on the dominant plate's first line, 2 and 3 on its second; the pairs
    // below depend on this order.
    std::vector<Crossing> crossings;
    for (PKxJunction const* own : dominant.junctions) {
      for (PKxJunction const* other : submissive.junctions) {
        Crossing crossing{{}, own->direction, other->direction};
        // The plates may lie in different parallel planes, so the submissive line is first moved
        // into the dominant one's plane, where the two can cross.
        KyGeLine3d const line(other->vertexPoint.orthoProject(m_plane), other->direction);
        if (!own->Line().intersectWith(line, crossing.point, kResolution))
          return;
        crossings.push_back(crossing);
      }
    }
    auto const byAdvance = [](KyGeVector3d const& way) {
      return [way](Crossing const& a, Crossing const& b) { return (b.point - a.point).dotProduct(way) > 0; };
    };
    auto const alongDominant = byAdvance(dominant.junctions[0]->direction);
    auto const alongSubmissive = byAdvance(submissive.junctions[1]->direction);
    // Take dominant lines y = 0 and y = 10 running along x, and submissive lines x = 0 and x = 10
    // running along y. The crossings at the back are (0,0) and (0,10), those ahead (10,0) and
    // (10,10), so the inner one is (0,0) and the outer one (10,10).
    auto const [firstBack, firstAhead] = std::minmax(crossings[0], crossings[1], alongDominant);
    auto const [secondBack, secondAhead] = std::minmax(crossings[2], crossings[3], alongDominant);
    m_inner = std::min(firstBack, secondBack, alongSubmissive);
    m_outer = std::max(firstAhead, secondAhead, alongSubmissive);
  }

  Boundary BuildDominantParallelPath() const
  {
    if (!m_inner || !Overlaps())
      return Mitre(&Crossing::dominantWay);
    // The dominant plate takes the whole quadrangle, and the submissive one stops a gap before it.
    return KyGeLine3d(m_outer->point, m_outer->submissiveWay);
  }

  Boundary BuildSubmissiveParallelPath() const
  {
    if (!m_inner || !Overlaps())
      return Mitre(&Crossing::submissiveWay);
    return SetBack({m_inner->point, m_inner->dominantWay}, m_inner->submissiveWay, m_settings.gap);
  }

private:
  struct Crossing {
    KyGePoint3d point;
    KyGeVector3d dominantWay, submissiveWay;
  };

  bool Overlaps() const
  {
    return m_settings.cornerType == PKxCornerTypeEnum::kOverlap ||
           m_settings.cornerType == PKxCornerTypeEnum::kFlangeOverlap;
  }

  Boundary Mitre(KyGeVector3d Crossing::*ownWay) const
  {
    // Other corner types have no path here, which ExtendFace reports as not closed. Otherwise the
    // cut follows the diagonal from the inner to the outer crossing, with each plate half a gap
    // back from it.
    if (!m_inner || (m_settings.cornerType != PKxCornerTypeEnum::kGap &&
                     m_settings.cornerType != PKxCornerTypeEnum::kAutoMiter))
      return std::nullopt;
    return SetBack({m_inner->point, m_outer->point}, (*m_inner).*ownWay, m_settings.gap / 2);
  }

  KyGeLine3d SetBack(KyGeLine3d const& line, KyGeVector3d const& forward, double distance) const
  {
    return {line.pointOnLine() + Against(m_plane.normal().crossProduct(line.direction()), forward) * distance,
            line.direction()};
  }

  KyGePlane m_plane;
  PKxSeamSettings const& m_settings;
  std::optional<Crossing> m_inner, m_outer;  // none when two of the lines are parallel
};

}  // namespace

bool PKxCornerComputer::ArePlatesParallel() const
{
  return !Meeting(FrontPlaneOf(m_dominant), FrontPlaneOf(m_submissive));
}

// The other plate runs towards the working face, as its end looks.
bool PKxCornerComputer::WorksOnFront(Node const& mainPlate) const
{
  // Only for plates that are not parallel, since the cross product of the normals would be zero.
  // If the normal is (0,0,1) and the other plate's end looks along (0,0,-1), the product is -1 and
  // the front is the working face.
  Node const& other = Opposite(mainPlate);
  KyGeVector3d const normal = mainPlate.junctions[1]->normal;
  KyGeVector3d const corner = normal.crossProduct(other.junctions[1]->normal).normal();
  return other.sideNormal.orthoProject(corner).dotProduct(normal) <= 0;
}

BLxResult PKxCornerComputer::ExtendFaces()
{
  if (ArePlatesParallel()) {
    FlatCorner const corner(m_dominant, m_submissive, m_settings);
    // The submissive plate goes first, so if it fails the dominant one is not extended and the
    // submissive plate's failure is the one returned.
    return InTurn({[&] { return ExtendFace(m_submissive, corner.BuildSubmissiveParallelPath()); },
                   [&] { return ExtendFace(m_dominant, corner.BuildDominantParallelPath()); }});
  }
  AngledCorner const corner(Wall(m_dominant, WorksOnFront(m_dominant), m_settings.thickness),
                            Wall(m_submissive, WorksOnFront(m_submissive), m_settings.thickness), m_settings);
  return InTurn({[&] { return ExtendFace(m_submissive, corner.BuildSubmissivePath()); },
                 [&] { return ExtendFace(m_dominant, corner.BuildDominantPath()); }});
}

BLxResult PKxCornerComputer::ExtendFace(Node& mainPlate, std::optional<KyGeLine3d> const& boundary)
{
  if (!boundary)
    return NotClosed();
  TJxFACE const face = mainPlate.GetFrontFace();
  // The boundary may lie off the front face. As the end is square to the skins, moving the line
  // along the normal onto the front plane keeps the same end.
  KyGeLine3d const path(boundary->pointOnLine().orthoProject(FrontPlaneOf(mainPlate)), boundary->direction());
  for (PKxJunction* junction : mainPlate.junctions) {
    if (!junction->Line().intersectWith(path, junction->cornerPoint, kResolution))
      return NotClosed();
    // The rearmost point of the face is measured against the new corner. If the corner is not
    // ahead of it by at least the fit tolerance, the boundary leaves nothing of the plate on this
    // line.
    if (junction->Advance(tjx::get_entity_extrema(face, -junction->direction), junction->cornerPoint) <
        tjx::get_resfit())
      return Failure(PKxCode::kGapEatsFlange);
    // Only a free end gets a cap; elsewhere a bend carries on from the junction.
    if (!junction->farPlate)
      AddCap(mainPlate, *junction, junction->cornerPoint, junction->vertexPoint);
  }

  auto const [first, second] = mainPlate.junctions;
  mainPlate.extension =
      BuildQuadSheet(first->cornerPoint, second->cornerPoint, second->normal, second->direction);
  Name(mainPlate.extension, face, Opposite(mainPlate).GetFrontFace());
  return mainPlate.extension ? BLxResult() : NotClosed();
}

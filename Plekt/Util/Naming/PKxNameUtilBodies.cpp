/*
 * Gives the faces and vertices of finished bodies tags made of a kind and one or two numbers, and
 * marks some of their edges. For extruded and corner tool bodies the faces are sorted by plane
 * normal into profile, back and lateral ones, and the caller's counter, raised once per body,
 * tells the bodies apart. The contour flange functions use no counter: they combine fixed base
 * numbers with an id for each body.
 */
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "host/kyge/KyGeCircArc3d.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

#include <cmath>

namespace {

// The first numbers of the faces at a contour flange's corners, for a concave and for a convex corner.
struct CornerNumbers {
  std::uint32_t concave, convex;

  std::uint32_t For(bool isConcave) const { return isConcave ? concave : convex; }
};
// Curved faces get 200 or 300 itself, planar ones the base plus their position, so from 201 or 301
// on. The two ranges stay apart while a body has fewer than 100 faces.
constexpr CornerNumbers kBendFaceNumbers{200, 300};
constexpr CornerNumbers kPlanarFaceNumbers{500, 600};

struct Caps {
  // Stays a default handle if no face matches; if several match, the last one is kept.
  TJxFACE profile, back;
};

void TagLateral(TJxFACE const& face, WDxFeatureIdentifier const& feature, std::uint32_t first,
                std::uint32_t second)
{
  WDxGenTag tag;
  tag.SetLateralFaceTag(first, second);
  WDxNameUtil::MakeGenTagAttrib(face, feature, tag);
}

// A curved face has a zero plane normal, and that is parallel to nothing.
Caps TagFaces(WDxFeatureIdentifier const& feature, TJxBODY const& body, KyGeVector3d const& profileDirection,
              KyGeVector3d const& backDirection, std::uint32_t number)
{
  Caps caps;
  std::uint32_t lateralFaces = 0;
  for (TJxFACE const& face : tjx::get_all_faces(body)) {
    KyGeVector3d const normal = tjx::plane_normal(face);
    WDxGenTag tag;
    // The profile test wants the same sense, the back test takes either, so the profile must be
    // asked first. With both directions along z, a normal of (0, 0, 1) is the profile and (0, 0,
    // -1) the back; in the other order the back would claim both.
    if (normal.isCodirectionalTo(profileDirection)) {
      tag.SetProfileFaceTag(number);
      caps.profile = face;
    } else if (normal.isParallelTo(backDirection)) {
      tag.SetBackFaceTag(number);
      caps.back = face;
    } else {
      // Only lateral faces raise the second number: for body 4 they become (4, 0), (4, 1) and so
      // on, in the order in which the faces are listed.
      tag.SetLateralFaceTag(number, lateralFaces++);
    }
    WDxNameUtil::MakeGenTagAttrib(face, feature, tag);
  }
  return caps;
}

void TagProfileVertices(WDxFeatureIdentifier const& feature, TJxFACE const& face)
{
  std::uint32_t index = 0;
  for (TJxVERTEX const& vertex : tjx::get_all_vertices(face)) {
    WDxGenTag tag;
    // Carries no body number, so the profile vertices of each body start again at 0.
    tag.SetProfileVertexTag(index++);
    WDxNameUtil::MakeGenTagAttrib(vertex, feature, tag);
  }
}

void TagBackVertices(WDxFeatureIdentifier const& feature, std::vector<TJxFACE> const& faces,
                     std::uint32_t number)
{
  // Runs on from face to face. Two caps with four vertices each get 0 to 3 and 4 to 7, so the
  // order of the faces is part of the names.
  std::uint32_t index = 0;
  for (TJxFACE const& face : faces) {
    for (TJxVERTEX const& vertex : tjx::get_all_vertices(face)) {
      WDxGenTag tag;
      tag.SetBackVertexTag(number, index++);
      WDxNameUtil::MakeGenTagAttrib(vertex, feature, tag);
    }
  }
}

void MarkSmoothBendEdges(TJxBODY const& body)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(body))
    if (tjx::is_IntcurveEdge(edge))
      tjx::set_attrib(edge, tjx::get_ATTRIB_TJX_SmoothBendEdge_TYPE());
}

void TagPlanarFaces(WDxFeatureIdentifier const& feature, TJxBODY const& body, std::uint32_t base,
                    std::uint32_t id)
{
  std::uint32_t number = base;
  for (TJxFACE const& face : tjx::get_all_faces(body)) {
    // Counts curved faces as well, so a number tells the position in the body. With base 200, the
    // faces plane, cylinder, plane give 201 and 203.
    ++number;
    if (tjx::is_PlanarFace(face))
      TagLateral(face, feature, number, id);
  }
}

std::optional<double> RadiusOfFirstArc(TJxFACE const& face)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(face))
    if (tjx::is_CircularEdge(edge))
      return tjx::make_cirarc(edge)->radius();
  return std::nullopt;
}

}  // namespace

void PKxNameUtil::TagExtrudedBody(WDxFeatureIdentifier const& feature, TJxBODY const& body,
                                  KyGeVector3d const& profileDirection, KyGeVector3d const& backDirection,
                                  std::uint32_t& counter)
{
  TagFaces(feature, body, profileDirection, backDirection, counter++);
}

void PKxNameUtil::TagCornerToolBody(WDxFeatureIdentifier const& feature, TJxBODY const& body,
                                    KyGeVector3d const& profileDirection, KyGeVector3d const& backDirection,
                                    std::uint32_t& counter, bool markSmoothBendEdges)
{
  // The counter must not go up yet, since the back vertices below take the same number as the
  // faces.
  Caps const caps = TagFaces(feature, body, profileDirection, backDirection, counter);
  TagProfileVertices(feature, caps.profile);
  TagBackVertices(feature, {caps.back}, counter++);
  if (markSmoothBendEdges)
    MarkSmoothBendEdges(body);
}

void PKxNameUtil::TagCornerReliefToolBody(WDxFeatureIdentifier const& feature, TJxBODY const& body,
                                          KyGeVector3d const& profileDirection,
                                          KyGeVector3d const& backDirection, std::uint32_t& counter,
                                          bool markSmoothBendEdges, bool setCornerAttributes,
                                          std::int32_t cornerType, double cornerValue,
                                          std::int32_t cornerCode)
{
  Caps const caps = TagFaces(feature, body, profileDirection, backDirection, counter);
  // Here the profile's vertices are tagged as back vertices too, ahead of those of the back, and
  // no profile vertex tags are given.
  TagBackVertices(feature, {caps.profile, caps.back}, counter++);
  if (markSmoothBendEdges)
    MarkSmoothBendEdges(body);
  if (!setCornerAttributes)
    return;
  // Takes in elliptical edges, which the smooth bend mark leaves out; an intcurve edge can get
  // both attributes.
  for (TJxEDGE const& edge : tjx::get_all_edges(body))
    if (tjx::is_IntcurveEdge(edge) || tjx::is_EllipticalEdge(edge))
      tjx::set_corner_attrib(edge, cornerType, cornerValue, cornerCode);
}

void PKxNameUtil::TagCFlangeLateralFaces(WDxFeatureIdentifier const& feature,
                                         std::vector<TJxBODY> const& bodies,
                                         std::vector<std::uint32_t> const& ids,
                                         std::vector<std::uint32_t> const& flags, double radius)
{
  // The lists belong together by index; entries beyond the shortest one are ignored.
  for (std::size_t i = 0; i < std::min({bodies.size(), ids.size(), flags.size()}); ++i) {
    bool const concave = flags[i] != 0;
    TagPlanarFaces(feature, bodies[i], kBendFaceNumbers.For(concave), ids[i]);
    for (TJxFACE const& face : tjx::get_all_faces(bodies[i])) {
      std::optional<double> const faceRadius =
          tjx::is_PlanarFace(face) ? std::nullopt : RadiusOfFirstArc(face);
      // Planar faces have their numbers from the call above, and a curved face without a circular
      // edge stays untagged.
      if (!faceRadius)
        continue;
      bool const isInner = std::abs(*faceRadius - radius) < tjx::get_resabs();
      // The flag speaks for the face whose radius matches the given one, and any other curved face
      // gets the opposite number. With the flag set, a match gives 200 and the rest 300; with the
      // flag at 0, a match gives 300 and the rest 200.
      TagLateral(face, feature, kBendFaceNumbers.For(isInner == concave), ids[i]);
    }
  }
}

void PKxNameUtil::TagCFlangePlanarFaces(WDxFeatureIdentifier const& feature,
                                        std::vector<TJxBODY> const& bodies,
                                        std::vector<std::uint32_t> const& ids,
                                        std::vector<std::uint32_t> const& flags)
{
  for (std::size_t i = 0; i < std::min({bodies.size(), ids.size(), flags.size()}); ++i)
    TagPlanarFaces(feature, bodies[i], kPlanarFaceNumbers.For(flags[i] != 0), ids[i]);
}

// A surface that can be rolled out but is no cylinder: a cone, or a spline that is straight in v and has one
// normal along each of these rulings.
//
// Ruling and normal span a plane that cuts the sheet square through. Near the surface these sections don't
// meet, so each point belongs to exactly one ruling.
#pragma once

#include <Geom_Surface.hxx>
#include <TopoDS_Face.hxx>
#include <iosfwd>
#include <memory>
#include <utility>
#include <vector>

namespace tjx::occ {

class RuledSurface {
public:
  struct Ruling {
    gp_XYZ point;
    gp_XYZ along, across, normal;  ///< unit vectors; `across` towards rising u, `normal` out of the face
    /// The rates, by u: of the point; of `along` and of `normal`, which both turn towards `across`.
    gp_XYZ velocity;
    double spreading = 0, bending = 0;
  };
  using Range = std::pair<double, double>;

  /// Null for any other surface. The face is oriented as in its lump.
  static std::shared_ptr<RuledSurface const> Of(TopoDS_Face const& face);
  /// For documents.
  void Write(std::ostream& block) const;
  static std::shared_ptr<RuledSurface const> Read(std::istream& block);

  bool IsCone() const { return m_isCone; }
  /// The u of the face's first and last ruling.
  Range const& Span() const { return m_span; }
  /// The same for the surface; of a cone one full turn.
  Range const& Reach() const { return m_reach; }
  Ruling At(double u) const;
  /// The ruling whose section holds the point; the first or the last for a point beyond the reach.
  double RulingOf(gp_XYZ const& point) const;
  gp_XYZ NormalAt(gp_XYZ const& point) const { return At(RulingOf(point)).normal; }
  Handle(Geom_Surface) const& Surface() const { return m_surface; }
  /// Of a point on it, however far along its ruling.
  gp_XY ParametersOf(gp_XYZ const& point) const;

  /// A point near the middle of the face, and the radius of curvature there.
  gp_XYZ Middle() const;
  double MiddleRadius() const;
  bool IsConcave() const { return At((m_span.first + m_span.second) / 2).bending < 0; }
  /// By which the normal turns over the face; on a cone, about its axis.
  double Turn() const;
  /// Whether the faces lie side by side on parallel surfaces, and how far the other lies above this one.
  bool IsParallel(RuledSurface const& other, double& height) const;

private:
  RuledSurface() = default;
  RuledSurface(TopoDS_Face const& face, Handle(Geom_Surface) const& surface, bool isCone);
  void TakeSamples();
  bool IsDevelopable() const;
  bool LiesOver(RuledSurface const& other, double& height) const;

  Handle(Geom_Surface) m_surface;
  bool m_isCone = false;
  double m_sense = 1;
  Range m_span, m_reach;
  double m_wideV = 0, m_middleV = 0;  ///< the rulings are read where they lie furthest apart
  std::vector<Ruling> m_samples;      ///< evenly over the reach
};

}  // namespace tjx::occ

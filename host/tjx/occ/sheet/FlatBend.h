// A bend that lies flat, by its records. All geometry is read when asked for, so the body may move.
#pragma once

#include <TopoDS_Shape.hxx>
#include <cstdint>
#include <gp_Ax1.hxx>
#include <optional>
#include <vector>

#include "host/kyge/KyGeLine3d.h"
#include "host/tjx/entities/TJxAttrib.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/occ/sheet/Development.h"

namespace tjx::occ {

/// What the refold data of a face says.
struct BendValues {
  bool inside = false;  ///< the face is on the concave side
  double innerRadius = 0, angle = 0, kFactor = 0;
  std::uint32_t number = 0;

  static std::optional<BendValues> Of(TJxFACE const& face);
  void WriteTo(TJxFACE const& face) const;
  double FlatLength(double thickness) const { return angle * (innerRadius + kFactor * thickness); }
};

/// What the face of a flat bend that is no cylinder remembers of its shape.
struct RolledOut {
  std::shared_ptr<Development const> development;  ///< null after a mirroring: then it stays flat
  std::shared_ptr<RuledSurface const> skin;        ///< as it was, in the place of the development
  gp_Ax3 frame;                                    ///< where the frame of the development lies now

  static std::optional<RolledOut> Of(TJxFACE const& face);
  void WriteTo(TJxFACE const& face) const;
  static void RemoveFrom(TJxFACE const& face);
  bool IsSameBend(RolledOut const& other) const;
};

/// Where a flat bend lies on one skin.
struct StripFrame {
  KyGePoint3d origin;           ///< on an extent edge
  KyGeVector3d across, normal;  ///< into the strip; out of the sheet

  StripFrame(TJxFACE const& face, TJxEDGE const& extent);
  /// Of a line along the strip.
  StripFrame(TJxFACE const& face, KyGeLine3d const& line);
  KyGeVector3d Along() const { return normal.crossProduct(across); }
};

/// The mark of what stood on a bend when that was laid flat, so that it can be bent along again.
extern TJxAttribType const kCameWithBend;

/// All corners of the shape lie between the flat skin and its twin, one thickness behind.
bool LiesBetweenSkins(TopoDS_Shape const& shape, gp_Ax1 const& skin, double thickness);

/// The edges of a flat bend's face that carry the mark of an extent.
std::vector<TJxEDGE> ExtentEdgesOf(TJxFACE const& face);

/// The faces of all strips of the flat bend, on both skins, by their refold data.
std::vector<TJxFACE> FacesInLineWith(TJxFACE const& face, StripFrame const& frame);

/// Where a line on the skin leaves the material.
struct LineEnd {
  KyGePoint3d point;
  TJxFACE sideFace;
};
/// The first and the last point at which the line `x` across from the frame's origin meets the faces' edges.
std::optional<std::pair<LineEnd, LineEnd>> SpanAlong(std::vector<TJxFACE> const& faces,
                                                     StripFrame const& frame, double x);
/// The same for the line midway between two ends of a face that are not parallel; none when an end is free.
std::optional<std::pair<LineEnd, LineEnd>> SpanOfBisector(TJxFACE const& face,
                                                          std::vector<TJxEDGE> const& start,
                                                          std::vector<TJxEDGE> const& end);

}  // namespace tjx::occ

// The sheet of a lofted flange: between two plane sections of lines and arcs, and such that it can lie flat.
//
//   TJxLoftedFlange loft(partition, square, circle, 0.3, &names);
//   loft.SetPressBrake(TJxLoftedFlange::FacetAngle, pi / 12);
//   BLxResult const result = loft.compute(sheet);
//
// Rulings join the points of the sections that have a common tangent plane. So the sections must turn the
// same ways, as far as each other; only their first and last directions may differ, and those only on the
// press brake. Each must lie wholly to one side of the other's plane.
//
// The normals point out of a closed sheet. Those of an open one point to the right of the first section, as
// seen from the second. All radii are those of this sheet, which is thickened later.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/sheet/TJxLoftCodes.h"

class TJxPartition;

/// What a face or free edge of the sheet is, in terms that outlast a change of sizes.
struct TJxLoftOrigin {
  enum ERole : std::uint32_t { Facet, Bend, FirstRim, SecondRim, BendRim, Start, End, Notch, BendAtNotch };
  /// The number of a region's last facet, however many there are.
  static constexpr std::uint32_t kLast = 0xFFFF;

  TJxENTITY first, second;  ///< the edge or vertex of each section that its region lies on
  ERole role = Facet;
  std::uint32_t number = 0;  ///< among those of its role in the region
};

class TJxLoftListener {
public:
  virtual ~TJxLoftListener() = default;
  virtual void OnLofted(TJxENTITY const& made, TJxLoftOrigin const& origin) = 0;
};

struct TJxLoftedFlangeFace {
  TJxFACE face;
  TJxFACE GetFace() const { return face; }
};

struct TJxLoftedFlangeBend {
  bool convex = false;
  /// The normals lie on its outside.
  bool IsConvex() const { return convex; }
};

/// From 0 at the start of a coedge to 1 at its end. Both are equal for a point.
struct TJxLoftedFlangeProgenitor {
  double start = 0, end = 1;
};

/// The piece of one section that a region lies on: the section's own coedges, with a progenitor each.
struct TJxLoftedFlangeSpan {
  std::vector<TJxCOEDGE> coedges;
  std::vector<TJxLoftedFlangeProgenitor> progenitors;

  std::vector<TJxCOEDGE> const& GetCoedges() const { return coedges; }
  std::vector<TJxLoftedFlangeProgenitor> const& GetProgenitorInfos() const { return progenitors; }
};

struct TJxLoftedFlangeRegion {
  enum EConvexity : std::int32_t { Convex, Concave, Flat };

  EConvexity convexity = Flat;
  TJxLoftedFlangeSpan first, second;
  std::vector<TJxLoftedFlangeFace> faces;
  std::vector<TJxLoftedFlangeBend> bends;

  EConvexity GetConvexity() const { return convexity; }
  TJxLoftedFlangeSpan const& GetSpan1() const { return first; }
  TJxLoftedFlangeSpan const& GetSpan2() const { return second; }
  /// None before `compute`.
  std::vector<TJxLoftedFlangeFace> const& GetFaces() const { return faces; }
  /// In running order. A curved region has the folds at its ends too; die formed, it is one bend.
  std::vector<TJxLoftedFlangeBend> const& GetBends() const { return bends; }
};

/// Sections that can't be lofted give `kNoSurface`, whichever call finds it out.
class TJxLoftedFlange {
public:
  /// What the size of a facet is: its greatest width, the turn of its arc, its greatest distance from the
  /// arc, or the number of facets in a region.
  enum EPressBrakeType : std::int32_t { FacetLength, FacetAngle, ChordDeviation, FacetCount };

  TJxLoftedFlange(OzeRef<TJxPartition> const& partition, TJxWIRE const& first, TJxWIRE const& second,
                  double radius, TJxLoftListener* names = nullptr);
  ~TJxLoftedFlange();

  /// Ruled, with the corners of each section rounded in its plane.
  BLxResult SetDieForm();
  /// Equal facets in each curved region, as few as the size allows; for the size 0, of 15 degrees. None turns
  /// by more than 120 degrees.
  BLxResult SetPressBrake(EPressBrakeType type, double size);
  /// Appends them, always in the same order.
  BLxResult GetRegions(std::vector<TJxLoftedFlangeRegion>& regions);
  /// Forgets the radii of single bends. A die-formed sheet takes only the radius. One that is refused changes
  /// nothing.
  BLxResult SetRegionOverride(std::size_t region, double radius, EPressBrakeType type, double size);
  /// One radius for each of its bends. Die formed, only a region with a corner can take a radius of its own.
  BLxResult SetBendOverrides(std::size_t region, std::size_t count, double const* radii);

  /// Also `kFacetsTooNarrow`, `kBadFacetSize` and `kCornerTooTight`.
  BLxResult compute(TJxBODY& sheet);
  /// Where folds meet in a point their bends stop short of it: gives the edges there
  /// `ATTRIB_TJX_LoftedFlangeNotch`.
  void MarkNotchEdges();
  /// Empty when there is no such bend.
  TJxFACE GetBendFace(std::size_t region, std::size_t bend) const;
  /// After `kNoSurface`: the id of a text that says why.
  std::uint32_t GetReason() const;

private:
  struct State;
  std::unique_ptr<State> m_state;
};

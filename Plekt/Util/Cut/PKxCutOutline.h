#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeExtents3d.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/entities/TJxENTITY.h"

// The area within one loop of a cut, and the parts of it that fall on plates and bends. The loop stays where
// it was drawn; `carry` takes it into the plane in question. The boxes are asked first: only an outline that
// comes near a border costs a boolean.
//
// A region that is handed out is a new sheet, or empty when it has no area. Its edges that come from the loop
// carry the numbers of their sketch curves as `cutxBend` mark.
class PKxCutOutline {
public:
  // The corners of a rectangle around what is flat and has that normal.
  static std::array<KyGePoint3d, 4> RectangleAround(TJxENTITY const& flat, KyGeVector3d const& normal);

  // A closed planar wire that doesn't cross itself. It stays as it is.
  BLxResult Read(TJxBODY const& wire);
  // Before regions are asked for.
  BLxResult Cover();

  std::array<KyGePoint3d, 4> const& Corners() const { return m_corners; }
  // Of its curves, in their order: those of the sketch curves.
  std::vector<std::pair<std::uint32_t, std::uint32_t>> const& Numbers() const { return m_numbers; }
  // The way from the other outline to this one; none unless this is a copy that was moved, not turned.
  std::optional<KyGeVector3d> WayFrom(PKxCutOutline const& other) const;
  // Around the outline after that motion.
  BBox BoxAt(KyGeMatrix3d const& motion) const;

  // `whole`: all of the outline lies on the face.
  BLxResult OnFace(TJxFACE const& face, KyGeMatrix3d const& carry, TJxBODY& region, bool& whole) const;
  // The edges of the face that it may meet. Where there are none, all of it lies on the face, or nothing.
  std::vector<TJxEDGE> BorderNear(TJxFACE const& face, KyGeMatrix3d const& carry) const;
  bool LiesOn(TJxFACE const& face, KyGeMatrix3d const& carry) const;
  // The rectangle is given in the x and y of `frame`.
  BLxResult InRectangle(KyGeMatrix3d const& frame, BBox const& rectangle, KyGeMatrix3d const& carry,
                        TJxBODY& region) const;

  // All of it.
  BLxResult Carried(KyGeMatrix3d const& carry, TJxBODY& region) const;

private:
  void SampleCurves();
  BBox ReachAt(KyGeMatrix3d const& motion) const;
  BLxResult Clipped(TJxBODY const& area, KyGeMatrix3d const& carry, TJxBODY& region, bool& whole) const;

  TJxBODY m_sheet;
  KyGePoint3d m_point;  // on the loop
  std::vector<std::pair<std::uint32_t, std::uint32_t>> m_numbers;
  std::vector<KyGePoint3d> m_samples;  // enough of each curve to know it by; none when one is a spline
  std::array<KyGePoint3d, 4> m_corners;
};

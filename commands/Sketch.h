#pragma once

#include <optional>
#include <vector>

#include "commands/SheetMetalPart.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxProfile.h"
#include "host/kyge/KyGePlane.h"
#include "host/kyge/KyGePoint2d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxCurve2;
class GYxPoint2;
class GYxWire;

namespace commands {

// Closed outlines on a plane, in that plane's coordinates and the document's unit. One that lies inside
// another is a hole. A handle: copies stand for the same sketch. Drawing does not update the part.
class Sketch {
public:
  // A corner of an outline. From it to the next one runs a line or, with a centre, an arc.
  struct Corner {
    KyGePoint2d position;
    std::optional<KyGePoint2d> arcCentre;
    bool clockwise = false;
  };

  Sketch(SheetMetalPart const& part, OzeRef<GYxPlanarSketch> const& sketch);

  void AddOutline(std::vector<Corner> const& corners);
  void AddPolygon(std::vector<KyGePoint2d> const& corners);
  void AddRectangle(KyGePoint2d const& corner, KyGePoint2d const& opposite);
  void AddCircle(KyGePoint2d const& centre, double radius);
  // Two half circles about the centres, and the lines between them.
  void AddSlot(KyGePoint2d const& centre, KyGePoint2d const& otherCentre, double radius);

  // Moves the corners or centres that lie at these places; the faces swept from them keep their names.
  void Move(std::vector<KyGePoint2d> const& places, KyGeVector2d const& way);

  OzeRef<GYxPlanarSketch> const& Node() const { return m_sketch; }
  // The boundary of its region, as a face takes it.
  OzeRef<GYxWire> Boundary() const;

private:
  KyGePoint2d InCentimetres(KyGePoint2d const& point) const;
  OzeRef<GYxProfile> Profile() const;  // empty until the first outline
  OzeRef<GYxPoint2> PointAt(KyGePoint2d const& place) const;
  void AddLoop(std::vector<OzeRef<GYxCurve2>> const& curves);

  OzeRef<GYxPlanarSketch> m_sketch;
  mutable OzeRef<GYxProfile> m_profile;  // once found: each search walks over all that is drawn
  double m_centimetresPerUnit;
};

// On the plane, by default that of x and y.
Sketch AddSketch(SheetMetalPart& part, KyGePlane const& plane = {});
// On a planar face of the part, which it follows. Its origin is the part's, projected onto the face.
Sketch AddSketch(SheetMetalPart& part, TJxFACE const& face);

}  // namespace commands

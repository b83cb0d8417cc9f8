#pragma once

#include "Plekt/Util/Sheet/PKxEdgeBounds.h"
#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"

// A planar face, read as part of a sheet. A side face is a strip one thickness wide: two straight thickness
// bounds close it at right angles, and between them its bounds run in pairs.
//
//                     .--0--.
//                     1     7        thickness bounds: 0 and 4
//      .------3------2'     |        pairs: 1 and 7, 2 and 6 (the bend), 3 and 5
//      4                   /
//      '------5--------6--'
//
// Every other face that has a closed outline is only valid. The outline is the outer loop, with edges that go
// on along the same line, circle or ellipse taken as one bound. All is judged to the kernel's resolution. A
// value, good as long as the body is not changed. What does not exist is answered with a status.
class PKxSheetMetalFace {
public:
  PKxSheetMetalFace() = default;
  // A quick analysis keeps no bounds, and does not ask whether the strip runs smoothly into a neighbour.
  PKxSheetMetalFace(TJxFACE const& face, double thickness, bool quick);
  // The normal is found anew wherever the contour turns.
  PKxSheetMetalFace(PKxContour bounds, double thickness, KyGeVector3d const& normal);

  // Both classify the face again. True when its outline closes.
  bool AnalyzeContour(bool quick);
  // The quick analysis; false also for an outline of a single edge.
  bool BuildEdgeBoundsFromLoop();

  bool IsValidFace() const { return m_valid; }
  bool IsSideFace() const { return m_sideFace; }
  // A side face of four bounds with straight long ones.
  bool IsRectangularSideFace() const;
  TJxFACE GetFace() const { return m_face; }
  double GetThickness() const { return m_thickness; }
  KyGeVector3d GetNormal() const { return m_normal; }

  PKxContour const& GetEdgeBounds() const { return m_bounds; }
  // Of a bound of several edges the first; empty when the bound has no coedge.
  TJxEDGE GetEdge(int index) const;
  // The bound on which a straight or circular edge lies, or -1.
  int GetEdgeIndex(TJxEDGE const& edge) const;
  // The bound across the sheet; -1 unless this is a side face with bounds.
  int GetOppositeIndex(int index) const;
  // True for a side face.
  bool GetThicknessEdgeIndices(int& first, int& second) const;

  BLxResult GetPlane(KyGePlane& plane) const;
  // The plane halfway between the broad faces, of a rectangular side face. Else the stored plane, with a
  // status.
  BLxResult GetMidPlane(KyGePlane& plane) const;
  // The same from the planar face across the edge.
  BLxResult GetMidPlaneAtEdge(TJxEDGE const& edge, KyGePlane& plane) const;
  // From the middle of one thickness bound to that of the other, the way the first long bound runs. False
  // unless this is a side face with bounds.
  bool GetMidLine(KyGePoint3d& start, KyGePoint3d& end) const;
  // Of a section: the sheet's middle plane at its edge.
  KyGePlane const& GetStoredPlane() const { return m_plane; }

  // The piece of this side face along the edge: the edge's bound, a connector, the opposite bound, a
  // connector.
  BLxResult GetSideFaceSection(TJxEDGE const& edge, PKxSheetMetalFace& section) const;

private:
  PKxContour TraceOutline();
  void Classify(PKxContour const& outline);
  bool RunsSmoothlyIntoNeighbour() const;
  bool IsThicknessIndex(int index) const { return index == m_firstThickness || index == m_secondThickness; }
  bool Carries(int index, TJxEDGE const& edge) const;
  PKxEdgeBounds ConnectorAfter(int index) const;
  int Count() const { return static_cast<int>(m_bounds.size()); }

  bool m_valid = false;
  bool m_sideFace = false;
  TJxFACE m_face;
  double m_thickness = 0;
  PKxContour m_bounds;
  int m_firstThickness = -1;
  int m_secondThickness = -1;
  KyGeVector3d m_normal;
  KyGePlane m_plane;
};

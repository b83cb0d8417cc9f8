#pragma once

#include <memory>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"

class KyGeCurve2d;
class KyGeCurve3d;
class KyGeLineSeg3d;
class KyGePlane;
class TJxBODY;
class TJxEDGE;
class TJxPartition;
class TJxVERTEX;
struct KyGePoint3d;
struct PKxHemSection;

// Profiles that come as lists of curves.
class PKxProfileUtil {
public:
  // One body with a wire for each chain of curves that follow each other in the list, whichever way each
  // runs: a curve is reversed in place where its chain needs it. A chain ends where it returns to its start,
  // or, open, where the next curve doesn't touch it. A null curve or one without ends gives a status and no
  // body.
  static BLxResult BuildWireFromCurves(std::vector<KyGeCurve3d*> const& curves,
                                       OzeRef<TJxPartition> const& partition, TJxBODY& wires);

  // Appends for each segment the straight edge between its ends, or else the first that shares a stretch with
  // it; nothing for a segment that has none.
  static void FindColinearEdges(TJxBODY const& body, std::vector<KyGeLineSeg3d> const& segments,
                                std::vector<TJxEDGE>& edges);
  // Both answer an empty handle when there is none.
  static TJxVERTEX FindVertexAtPoint(TJxBODY const& body, KyGePoint3d const& point);
  static TJxEDGE FindCommonLinearEdge(TJxVERTEX const& a, TJxVERTEX const& b);

  // ---- Hems (Util/Hem)

  // The plane across the end of the edge, and appended the closed loop of the section in it: the line on
  // which it meets the sheet, the inner skin, its tip, and the outer skin back. No line is without length.
  // A status unless the edge is a straight one between a broad face and a side face.
  static BLxResult BuildHemProfile(TJxEDGE const& edge, PKxHemSection const& section, KyGePlane& plane,
                                   std::vector<std::unique_ptr<KyGeCurve2d>>& loop);
  // The straight run that ends a quarter of the thickness above the sheet; where there is none such, half the
  // thickness.
  static double GetTearDropLength(double thickness, double radius, double angle);
};

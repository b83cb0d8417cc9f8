// Lays contour rolls flat. A roll becomes the straight run of its section, radius x angle long: it knows no
// K-factor, and the bends of its section stay folded, for `TJxUnfold` to open.
//
//   TJxUnbendPart unbend(body);
//   unbend.set_unbend(facesBetweenEnds, startEdges, endEdges, radius);
//   BLxResult const result = unbend.compute();
#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyArray.h"
#include "host/kyge/KyGeCircArc3d.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"

class TJxTagManager;

/// The body changes behind its handle, and its entities keep theirs; after a failure it is as it was. Lists
/// are appended to. The faces must carry the marks of `TJxContourRollMarks.h`.
class TJxUnbendPart {
public:
  explicit TJxUnbendPart(TJxBODY const& body, TJxTagManager* tags = nullptr);

  // --- Set-up: one call a roll

  /// The end with the edges `fixedEnd` stays; one of the two lists may be empty.
  void set_unbend(std::vector<TJxFACE> const& roll, std::vector<TJxEDGE> const& fixedEnd,
                  std::vector<TJxEDGE> const& otherEnd, double radius);
  /// The roll with this neutral arc, which has a face at the first point of `onRoll`. Its start stays.
  void set_unbend(KyGePoint3d const& arcStart, KyGeVector3d const& toCentre, KyGeVector3d const& tangent,
                  double radius, double angle, KyArray<KyGePoint3d> const& onRoll);
  /// Faces and end edges are marked as unrolled; `TJxRefold` rolls them up again.
  void set_for_refold(bool forRefold) { m_forRefold = forRefold; }

  /// One roll after the other, in the order set. `kNoRoll`; `kClosedRing` when the sheet at its two ends
  /// hangs together; `kRollHeld` when sheet has grown onto its side.
  BLxResult compute();

  /// After `kRollHeld`: the faces of that sheet.
  std::vector<TJxFACE> get_holding_faces() const;

  // --- After `compute`, from the body as it lies at the call

  /// Those between the ends of all rolls.
  std::vector<TJxFACE> get_unbent_faces() const;
  /// For each roll that was set, the plane across its middle; the normal points along the roll.
  void get_bend_center_planes(std::vector<KyGePlane>& planes) const;
  /// That of the flat roll with this face, also of one that lay flat before.
  static void get_bend_center_planes(TJxFACE const& face, std::vector<KyGePlane>& planes);
  /// The edges at the end that stayed, and those at the other; none for a number that was not set.
  void get_junction_edges(std::size_t roll, std::vector<TJxEDGE>& fixedEnd,
                          std::vector<TJxEDGE>& otherEnd) const;
  /// Those at the start and the end of the flat roll with this face.
  static void get_junction_edges(TJxFACE const& face, std::vector<TJxEDGE>& start, std::vector<TJxEDGE>& end);

private:
  struct Request {
    std::vector<TJxFACE> faces;
    double radius = 0;
    bool startStays = true;
  };

  TJxBODY m_body;
  TJxTagManager* m_tags;
  std::vector<Request> m_rolls;
  bool m_forRefold = false;
};

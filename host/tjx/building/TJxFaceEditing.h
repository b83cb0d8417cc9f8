// Sheets sewn together, and faces of a solid that are moved, give way to others, or get their holes in order.
#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeExtents3d.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

/// Joins the sheet, which is used up, to the body along the edges that they have in common. The last one
/// closes the solid, with its normals outward.
BLxResult stitch(TJxBODY const& body, TJxBODY const& sheet);

/// Planar faces of one solid, whose neighbours all run along the translation and grow or shrink with it. The
/// moved faces are new entities with the names and marks of the old ones.
BLxResult move_faces(std::vector<TJxFACE> const& faces, KyGeMatrix3d const& translation);

struct AppliedTool {
  BBox box;
  bool makesOpenings;  ///< see TJxBooleans.h
};

/// By the order of the holes in a face, later booleans tell the pieces of what they part. This brings them
/// into the order that the tools leave when they come one after the other: each takes the holes that its box
/// meets to the front, but openings go to the end.
BLxResult sort_holes(TJxFACE const& face, std::vector<AppliedTool> const& tools);

/// As `TJxReplaceFace`, on the body of the outgoing faces.
BLxResult tweak_extend_faces(std::vector<TJxFACE> const& outgoing, std::vector<TJxFACE> const& incoming);

}  // namespace tjx

/// Gives a solid other ends: each outgoing face gives way to the incoming patch at its place in the list. The
/// solid is lengthened as far as the patch needs, so the outgoing faces are such as `move_faces` can move;
/// the patch is extended where it does not reach across. The new face has the patch's name, and the patch
/// stays. Fails unless one valid solid comes of it.
class TJxReplaceFace {
public:
  void SetBlankBody(TJxBODY const& solid) { m_blank = solid; }
  void AddOutgoingFaces(std::vector<TJxFACE> const& faces);
  /// Faces of the blank itself are passed over: the neighbours need not be named.
  void AddIncomingFaces(std::vector<TJxFACE> const& faces);
  BLxResult compute_3phases();

private:
  TJxBODY m_blank;
  std::vector<TJxFACE> m_outgoing, m_incoming;
};

/// The ruled sheet between two coedges, whichever way they run: it is not twisted.
class TJxLoft {
public:
  TJxLoft(TJxCOEDGE first, TJxCOEDGE second) : m_first(std::move(first)), m_second(std::move(second)) {}

  /// There are two coedges, and they lie apart.
  bool has_def() const;
  BLxResult build_loft_body(TJxBODY& sheet) const;

private:
  TJxCOEDGE m_first, m_second;
};

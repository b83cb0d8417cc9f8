/*
 * Puts the no-bend-relief marks on the edges and faces of a relief body, and on the edges of a
 * bend's skin that are not straight.
 */
#include "Plekt/Util/Bend/PKxTear.h"

#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"

void MarkAsTorn(TJxBODY const& relief)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(relief))
    tjx::set_attrib(edge, tjx::get_ATTRIB_TJX_NoBendRelief_TYPE());
  for (TJxFACE const& face : tjx::get_all_faces(relief))
    tjx::set_attrib(face, tjx::get_ATTRIB_TJX_NoBendReliefFace_TYPE());
}

void MarkEndsOfTornBend(TJxFACE const& skin)
{
  // The straight edges are those where the skin meets the plates.
  for (TJxEDGE const& edge : tjx::get_all_edges(skin))
    if (!tjx::is_LinearEdge(edge))
      tjx::set_attrib(edge, tjx::get_ATTRIB_TJX_NoBendRelief_TYPE());
}

#pragma once

// The questions that change nothing. What holds for all of them:
//
// - Centimetres, radians, model space. Normals and directions have unit length.
// - An edge runs along its curve. A coedge is an edge as one face uses it. Seen against the outward normal n,
//   the face lies to the left of its coedges: with the direction d, n x d points into the face.
// - Lumps, faces, edges and vertices come by creation number; coedges, and the edges of a face, loop or wire,
//   in running order. No order depends on an address.
// - Empty in, empty out. An empty or dead handle gives an empty handle or list, false, 0, the origin or the
//   zero vector, and as a result the status code::kNothing. A question that fails leaves numbers and points
//   as they were, and empties handles.

#include "host/tjx/queries/TJxEdgeQueries.h"
#include "host/tjx/queries/TJxFaceGraph.h"
#include "host/tjx/queries/TJxFaceQueries.h"
#include "host/tjx/queries/TJxIntersect.h"
#include "host/tjx/queries/TJxKinds.h"
#include "host/tjx/queries/TJxMeasure.h"
#include "host/tjx/queries/TJxSearch.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/tjx/queries/TJxWireQueries.h"

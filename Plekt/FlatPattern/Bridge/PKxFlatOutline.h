// A skin of the blank as the external unfolder has laid it flat. Plain values.
#pragma once

#include <memory>
#include <vector>

#include "host/kyge/KyGeCurve3d.h"
#include "host/tjx/entities/TJxENTITY.h"

struct PKxDMBodyRecord;

// What a flat edge is known by: the folded edge and its face, or a face alone.
using PKxEntityPair = std::pair<TJxENTITY, TJxENTITY>;

struct PKxVertex {
  KyGePoint3d point;
};

struct PKxEdge {
  PKxEntityPair Entities() const { return edge ? PKxEntityPair(edge, face) : PKxEntityPair(face, {}); }

  std::shared_ptr<KyGeCurve3d const> curve;  // from start to end; an arc runs counter-clockwise
  TJxEDGE edge;                              // of the folded body; may be empty, as may the face
  TJxFACE face;
  std::size_t start = 0, end = 0;
  bool collision = false;
  std::vector<TJxFACE> faces;
  bool fromFaces = false;  // it stands for no edge, but for all of `faces`: the middle line of a bend
};

struct PKxDMLoop {
  bool classified = false;         // the library has said whether it is outer or inner
  std::vector<std::size_t> edges;  // in their order, but in any sense
};

struct PKxOutlineSet {
  std::vector<PKxVertex> vertices;
  std::vector<PKxEdge> edges;
  std::vector<PKxDMLoop> loops;  // the outer one first; edges in no loop are bend lines
};

// The edges keep their numbers.
PKxOutlineSet ConvertBody(PKxDMBodyRecord const& body);

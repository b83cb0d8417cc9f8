#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"

// Kinds of nodes that an application with a sketch solver and work features adds to the graph. Nothing here
// makes them, but recognizers have to know the paths that lead through them.

// ---- The solved content of a sketch

class GYxSketchCurve : public GYxNode {
  OZE_PERSISTENT(GYxSketchCurve)
public:
  using GYxNode::GYxNode;
};

class GYxPoint2dSet : public GYxNode {
  OZE_PERSISTENT(GYxPoint2dSet)
public:
  using GYxNode::GYxNode;
};

class GYxSolvedSketch : public GYxNode {
  OZE_PERSISTENT(GYxSolvedSketch)
public:
  using GYxNode::GYxNode;
};

class GYxSolvedSketchExtractor : public GYxNode {
  OZE_PERSISTENT(GYxSolvedSketchExtractor)
public:
  using GYxNode::GYxNode;
};

// ---- What sketch geometry can be projected from

class GYxReferenceGeom : public GYxNode {
  OZE_PERSISTENT(GYxReferenceGeom)
public:
  using GYxNode::GYxNode;
};

class GYxReferenceWorkAxisId : public GYxNode {
  OZE_PERSISTENT(GYxReferenceWorkAxisId)
public:
  using GYxNode::GYxNode;
};

class GYxReferenceWorkPlaneId : public GYxNode {
  OZE_PERSISTENT(GYxReferenceWorkPlaneId)
public:
  using GYxNode::GYxNode;
};

class GYxReferenceSketchGeomId : public GYxNode {
  OZE_PERSISTENT(GYxReferenceSketchGeomId)
public:
  using GYxNode::GYxNode;
};

class GYxReferenceWorkPointId : public GYxNode {
  OZE_PERSISTENT(GYxReferenceWorkPointId)
public:
  using GYxNode::GYxNode;
};

class GYxReferenceCurveId : public GYxNode {
  OZE_PERSISTENT(GYxReferenceCurveId)
public:
  using GYxNode::GYxNode;
};

class GYxProjectedSilhoutteEdge : public GYxNode {
  OZE_PERSISTENT(GYxProjectedSilhoutteEdge)
public:
  using GYxNode::GYxNode;
};

class GYxProjectedSilhoutteVertex : public GYxNode {
  OZE_PERSISTENT(GYxProjectedSilhoutteVertex)
public:
  using GYxNode::GYxNode;
};

// Moves a transform to each occurrence of a pattern.
class GYxMultiplier : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxMultiplier)
public:
  using GYxDirectedConstraint::GYxDirectedConstraint;
};

// What the nodes round the flat pattern's start face have in common.
#pragma once

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxComputeContext;
class GYxFace;
class PKxASideConstraint;

// The first face that the node stands for in that body; empty when there is none, or no node.
TJxFACE PKxFirstFaceOf(OzeRef<GYxFace> const& face, TJxBODY const& body);

// The constraint that holds the face as the A side; empty for any other face.
OzeRef<PKxASideConstraint> PKxASideConstraintOf(OzeRef<GYxFace> const& face);

// The face and its constraint turn comatose, and the constraint gets the diagnosis. Answers the warning.
BLxResult PKxReportLostASide(OzeRef<GYxFace> const& face, GYxComputeContext* context, char const* source);

// Which way the blank lies.
#pragma once

#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxFragment;

// The most significant edge of the face that has a name, a straight one if there is any; where its coedge on
// the face starts and which way it runs. Point and direction stay as they are when the face has no edge.
void GetFaceAlignmentEdge(TJxFACE const& face, KyGePoint3d& start, KyGeVector3d& direction, TJxEDGE& edge);

// The longest straight edge of the face and the direction of its coedge. Of equally long ones `edge` stays if
// it ends at the vertex, else one at the vertex goes first. False, and nothing changes, without a straight
// edge.
bool FindAlignmentEdge(TJxFACE const& face, TJxVERTEX const& vertex, TJxEDGE& edge, KyGeVector3d& direction);

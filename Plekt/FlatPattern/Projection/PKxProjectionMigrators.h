#pragma once

class GYxPart;

// Where the part's segment of bodies has lost its root, the first container in it becomes that.
void EnsurePartBodyContainer(GYxPart const& part);

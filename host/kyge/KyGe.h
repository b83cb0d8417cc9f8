#pragma once

// All geometry values: points, vectors, matrices, curves and surfaces, without topology. Lengths are
// centimetres, angles radians.

#include "host/kyge/KyGeCircArc3d.h"
#include "host/kyge/KyGeCone.h"
#include "host/kyge/KyGeCurve2d.h"
#include "host/kyge/KyGeEllipArc3d.h"
#include "host/kyge/KyGeExtents3d.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/kyge/KyGeNurbCurve3d.h"
#include "host/kyge/KyGePlane.h"

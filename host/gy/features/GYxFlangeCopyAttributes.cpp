#include "host/gy/features/GYxFlangeCopyAttributes.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(GYxPPMCFlangeSketchAttrib, GYxAttribute, 0, 0, "{F6F91BB2-808B-403E-9665-01311EE45673}")
OZE_CLASS(GYxPPMCFlangeExtentAttrib, GYxAttribute, 0, 0, "{70E7B5FB-D9E7-45CA-B40D-11C00C896800}")

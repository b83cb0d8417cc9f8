#include "host/gy/sketches/GYxFPTransSourceSketchAttribute.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(GYxFPTransSourceSketchAttribute, GYxAttribute, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D200000000F1}")

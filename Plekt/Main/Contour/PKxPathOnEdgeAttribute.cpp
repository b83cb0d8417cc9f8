/*
 * Registers a marker attribute that stores no fields: its presence says everything.
 */
#include "Plekt/Main/Contour/PKxPathOnEdgeAttribute.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(PKxPathOnEdgeAttribute, GYxAttribute, 0, 0xF18, "{0ACB769B-DF08-45FD-89D0-A76A2B41C258}")

// All that makes, changes and marks bodies.
#pragma once

#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/building/TJxSheets.h"
#include "host/tjx/building/TJxSplitting.h"
#include "host/tjx/building/TJxSweeps.h"
#include "host/tjx/building/TJxToolBodies.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/entities/TJxBodyState.h"
#include "host/tjx/entities/TJxCodes.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/entities/TJxTracking.h"

// All that makes, changes and marks bodies.
#pragma once

#include "host/tjx/TJxBodies.h"
#include "host/tjx/TJxBodyState.h"
#include "host/tjx/TJxBooleans.h"
#include "host/tjx/TJxCodes.h"
#include "host/tjx/TJxMarks.h"
#include "host/tjx/TJxSheets.h"
#include "host/tjx/TJxSplitting.h"
#include "host/tjx/TJxSweeps.h"
#include "host/tjx/TJxToolBodies.h"
#include "host/tjx/TJxTracking.h"
#include "host/tjx/TJxWireBuilding.h"

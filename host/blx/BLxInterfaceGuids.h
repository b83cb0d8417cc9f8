#pragma once

#include "host/blx/BLxGUID.h"

// The keys under which interfaces are offered, one for each.

BLxGUID const& BLxGuidForIFxBendFactory();
BLxGUID const& BLxGuidForIFxBody();
BLxGUID const& BLxGuidForIFxBodyManagerUtil();
BLxGUID const& BLxGuidForIFxBrowserCollectorUtil();
BLxGUID const& BLxGuidForIFxCutUtil();
BLxGUID const& BLxGuidForIFxDesel();
BLxGUID const& BLxGuidForIFxDimensionUtil();
BLxGUID const& BLxGuidForIFxDocument();
BLxGUID const& BLxGuidForIFxDocumentData();
BLxGUID const& BLxGuidForIFxExport();
BLxGUID const& BLxGuidForIFxFeatExtLibUtil();
BLxGUID const& BLxGuidForIFxFeatureDimensionsUtil();
BLxGUID const& BLxGuidForIFxFeatureType();
BLxGUID const& BLxGuidForIFxFlatPattern();
BLxGUID const& BLxGuidForIFxFlatPatternMigrationHelper();
BLxGUID const& BLxGuidForIFxFlatPatternUtil();
BLxGUID const& BLxGuidForIFxIncidentFaceOrderAttributeFactory();
BLxGUID const& BLxGuidForIFxMigration();
BLxGUID const& BLxGuidForIFxPart();
BLxGUID const& BLxGuidForIFxPartDocUtil();
BLxGUID const& BLxGuidForIFxPatternUtil();
BLxGUID const& BLxGuidForIFxPlateUtil();
BLxGUID const& BLxGuidForIFxPunchFactory();
BLxGUID const& BLxGuidForIFxPunchToolUtil();
BLxGUID const& BLxGuidForIFxSceneAccessUtil();
BLxGUID const& BLxGuidForIFxSheetMetalPartUtil();
BLxGUID const& BLxGuidForIFxStyles();
BLxGUID const& BLxGuidForIFxStylesDocSupport();
BLxGUID const& BLxGuidForIFxUnitUtil();

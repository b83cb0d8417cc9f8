#pragma once

#include <string>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"

class GYxBody;
class GYxFeature;
class GYxFeatureDimInfo;
class GYxFeatureDimInfoState;
class GYxPart;
class GYxReal;
class OzeDatabase;

// Interfaces that an application around the host may offer. Where nobody does, callers skip the step.

// Of a document whose part is one row of a table of variants.
class IFxDesel : public IFxInterface {
public:
  virtual bool IsTableDriven() = 0;
  // The real that the table's thickness column drives, or empty.
  virtual OzeRef<GYxReal> GetThicknessColumn() = 0;
};

// Of a document that is shown on a screen.
class IFxSceneAccessUtil : public IFxInterface {
public:
  virtual void DisplayBody(OzeRef<GYxBody> body, bool visible) = 0;
};

// Static interface. Without it updates are not deferred and sides not swapped.
class IFxFlatPatternUtil : public IFxStaticInterface {
public:
  virtual bool AreUpdatesDeferred(OzeDatabase* document) = 0;
  virtual bool AreSidesSwapped(OzeRef<GYxPart> part) = 0;
  // Applies the named rule style to `to`; without a name `to` takes over the settings of `from`.
  virtual void TakeSheetMetalStyle(BLxResult& result, OzeRef<GYxPart> from, OzeRef<GYxPart> to,
                                   std::wstring const&, std::wstring const& ruleStyle) = 0;
};

// Static interface.
class IFxPatternUtil : public IFxStaticInterface {
public:
  virtual bool IsPattern(OzeRef<GYxFeature> feature) = 0;
  virtual bool BelongsToPattern(OzeRef<GYxFeature> patterned, OzeRef<GYxFeature> predecessor) = 0;
};

// Static interface: told of the empty wire bodies that the flat pattern of an older document is given, those
// for centre lines first.
class IFxFlatPatternMigrationHelper : public IFxStaticInterface {
public:
  virtual void PunchBodiesAdded(OzeRef<GYxFeature> feature, OzeRef<GYxBody> first,
                                OzeRef<GYxBody> second) = 0;
  virtual void RollBodiesAdded(OzeRef<GYxFeature> feature, OzeRef<GYxBody> first, OzeRef<GYxBody> second) = 0;
};

// Static interface: the dimensions that a feature shows.
class IFxFeatureDimensionsUtil : public IFxStaticInterface {
public:
  virtual void AddMissing(OzeRef<GYxFeature> feature) = 0;
  virtual void Refresh(OzeRef<GYxFeature> feature) = 0;
};

// Of a document whose features show their dimensions.
class IFxDimensionUtil : public IFxInterface {
public:
  // Not by the feature itself, but when its document was brought up to date.
  virtual void DimensionAdded(OzeRef<GYxFeatureDimInfoState> dimensions, OzeRef<GYxFeatureDimInfo> added,
                              std::uint32_t index, OzeRef<GYxFeature> feature) = 0;
};

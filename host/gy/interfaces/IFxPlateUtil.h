#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/kyge/KyGeVector3d.h"
#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"

class GYxAttribute;
class GYxBody;
class GYxBool;
class GYxEdge;
class GYxEdgeSet;
class GYxFeature;
class GYxFlangeExtentAttribute;
class GYxNode;
class GYxObject;
class GYxPoint3;
class GYxReal;
class GYxVector3;
class GYxWire;
class PKxFlangeProfile;
class PKxOffsetDirectionType;

// Static interface, implemented by the sheet-metal module: questions about plate features and flange extents.
// None changes anything; one that does not apply answers false, 0 or an empty reference.
class IFxPlateUtil : public IFxStaticInterface {
public:
  virtual bool IsPlateFeature(OzeRef<GYxFeature> feature) = 0;
  // Born before flanges were built from their cross-section.
  virtual bool IsLegacyPlateFeature(OzeRef<GYxFeature> feature) = 0;
  virtual bool HasFlangeEdgeSets(OzeRef<GYxFeature> feature) = 0;
  virtual bool IsFlangeProfile(OzeRef<GYxNode> node) = 0;

  virtual OzeRef<GYxEdgeSet> GetPlateEdgeSet(OzeRef<GYxFeature> feature) = 0;
  virtual OzeRef<GYxBody> GetPlateBody(OzeRef<GYxFeature> feature) = 0;
  virtual OzeRef<GYxVector3> GetPlateDirection(OzeRef<GYxFeature> feature) = 0;
  virtual OzeRef<PKxOffsetDirectionType> GetPlateOffsetDirection(OzeRef<GYxFeature> feature) = 0;
  virtual OzeRef<GYxReal> GetPlateThickness(OzeRef<GYxFeature> feature) = 0;
  virtual OzeRef<GYxWire> GetPlateProfileWire(OzeRef<GYxFeature> feature) = 0;

  virtual OzeRef<GYxFlangeExtentAttribute> GetFlangeExtentAttribute(OzeRef<GYxObject> owner) = 0;
  virtual std::int32_t GetFlangeExtentKind(OzeRef<GYxAttribute> extent) = 0;
  virtual OzeRef<GYxEdge> GetFlangeExtentEdge(OzeRef<GYxAttribute> extent) = 0;
  virtual OzeRef<GYxVector3> GetFlangeExtentDirection(OzeRef<GYxAttribute> extent) = 0;
  virtual OzeRef<GYxPoint3> GetWidthExtentRefPoint(OzeRef<GYxAttribute> extent) = 0;
  virtual OzeRef<GYxReal> GetWidthExtentOffset(OzeRef<GYxAttribute> extent) = 0;
  virtual OzeRef<GYxReal> GetWidthExtentWidth(OzeRef<GYxAttribute> extent) = 0;
  virtual OzeRef<GYxBool> GetWidthExtentReverseDirection(OzeRef<GYxAttribute> extent) = 0;
  virtual OzeRef<GYxPoint3> GetOffsetExtentStart(OzeRef<GYxAttribute> extent) = 0;
  virtual OzeRef<GYxReal> GetOffsetExtentStartOffset(OzeRef<GYxAttribute> extent) = 0;
  virtual OzeRef<GYxPoint3> GetOffsetExtentEnd(OzeRef<GYxAttribute> extent) = 0;
  virtual OzeRef<GYxReal> GetOffsetExtentEndOffset(OzeRef<GYxAttribute> extent) = 0;
  virtual OzeRef<GYxReal> GetDistanceExtentDistance(OzeRef<GYxAttribute> extent) = 0;

  virtual OzeRef<GYxEdge> GetFirstFlangeEdge(OzeRef<GYxFeature> feature) = 0;
  // The flange profile that makes the wire, directly or through a sketch.
  virtual void FindFlangeProfile(OzeRef<GYxNode> wire, OzeRef<PKxFlangeProfile>& profile) = 0;
  // Leaves the outputs as they are unless the feature is the plate of a flange.
  virtual void GetPlaneDefinition(OzeRef<GYxFeature> feature, bool flag, KyGeVector3d& normal,
                                  KyGePoint3d& origin) = 0;
};

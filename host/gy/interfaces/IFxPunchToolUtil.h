#pragma once

#include "host/blx/BLxGUID.h"
#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"
#include "host/wd/WDxFeatureId.h"

class GYxFeature;
class GYxNode;
class GYxPattern;
class GYxWire3d;
struct KyGeMatrix3d;

// Static interface of the sheet-metal module: what the host needs of punches, whose classes it doesn't know.
class IFxPunchToolUtil : public IFxStaticInterface {
public:
  // Null without that module.
  static IFxPunchToolUtil* Find();

  virtual bool IsPunchToolFeature(OzeRef<GYxFeature> feature) = 0;
  virtual BLxGUID const& GetPunchToolTemplateGuid() = 0;

  // Both move the sketch of a punch's centres, and are false for a node that is no punch's transform map. The
  // second makes the sketch's normal and the placements follow.
  virtual bool PreMultiplyPunchPlacement(OzeRef<GYxNode> node, KyGeMatrix3d const& motion) = 0;
  virtual bool TransformPunchPlacement(OzeRef<GYxNode> node, KyGeMatrix3d const& motion) = 0;

  virtual bool IsPunchToolAligner(OzeRef<GYxNode> node) = 0;
  // After the pattern has repeated the punch: lets the flat pattern find each occurrence that has faces, and
  // the given one, the path of its patterns, though it has none.
  virtual void TrackPatternedPunchPositions(OzeRef<GYxPattern> pattern, OzeRef<GYxFeature> punch,
                                            WDxFeatureTag const& occurrence = {}) = 0;
  // The wire by which a blank shows the punch; may be empty.
  virtual OzeRef<GYxWire3d> GetAlternateRepresentationWire(OzeRef<GYxFeature> punch) = 0;
};

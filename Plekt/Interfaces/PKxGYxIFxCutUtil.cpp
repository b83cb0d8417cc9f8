#include "Plekt/Interfaces/PKxFeatureInterfaces.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/interfaces/IFxCutUtil.h"
#include "host/oze/OzeStaticInterface.h"

namespace {

class PKxGYxIFxCutUtil final : public OzeStatic<IFxCutUtil> {
public:
  PKxGYxIFxCutUtil() : OzeStatic(BLxGuidForIFxCutUtil()) {}

  bool IsSheetMetalCut(OzeRef<GYxFeature> feature) override
  {
    return PKxGYxFeatureUtil::FeatureIsSheetMetalCut(feature);
  }
  bool IsSheetMetalCutAcrossBend(OzeRef<GYxFeature> feature) override
  {
    return PKxGYxFeatureUtil::FeatureIsSheetMetalCutAcrossBend(feature);
  }
  bool IsSheetMetalCutNormal(OzeRef<GYxFeature> feature) override
  {
    return PKxGYxFeatureUtil::FeatureIsSheetMetalCutNormal(feature);
  }
} cutUtil;

}  // namespace

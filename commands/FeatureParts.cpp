#include "commands/FeatureParts.h"

#include "host/gy/bodies/GYxBody.h"
#include "host/gy/features/GYxTemplateFactory.h"

namespace commands {

OzeRef<GYxFeature> NewPrimitive(SheetMetalPart const& part, BLxGUID const& templateGuid,
                                std::map<std::size_t, OzeRef<GYxState>> const& states)
{
  auto const primitive = part.New<GYxFeature>(GYxTemplateFactory::Find(templateGuid));
  for (auto const& [position, state] : states)
    primitive->SetState(position, state);
  return primitive;
}

OzeRef<GYxBodyStateSet> NewBodySet(SheetMetalPart const& part, OzeRef<GYxBody> const& body)
{
  auto const set = part.New<GYxBodyStateSet>();
  set->SetBodies({body});
  return set;
}

}  // namespace commands

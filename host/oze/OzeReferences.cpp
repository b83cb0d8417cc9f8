#include "host/oze/OzeReferences.h"

#include "host/oze/OzeFields.h"

namespace {

// What a class stores is known to its Fields alone. So the record is written, and only its references are
// kept.
class ReferenceStream final : public OzeStream {
public:
  explicit ReferenceStream(OzeVMeta& object) { TransferObject(object); }

  std::vector<OzeRefBase> references;

private:
  void WriteReference(OzeRefBase const& reference) override
  {
    if (reference)
      references.push_back(reference);
    Write(false);  // an item of a container takes some room
  }
};

}  // namespace

std::vector<OzeRefBase> Oze::ReferencesOf(OzeVMeta const& object)
{
  return ReferenceStream(const_cast<OzeVMeta&>(object)).references;
}

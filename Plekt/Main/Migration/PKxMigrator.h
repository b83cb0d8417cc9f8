#pragma once

#include <string_view>

#include "host/oze/OzeSegmentMigrator.h"

// The base of the module's migrators. One is defined, with its single static object, beside the class that it
// converts; its place in the order and the steps that it serves come from the table in PKxMigrator.cpp.
//
//   class PKxBendTableMigrator final : public PKxMigrator {
//   public:
//     PKxBendTableMigrator() : PKxMigrator(L"PKxBendTableMigrator") {}
//     void Migrate(OzeSegmentMigrationContextOzeRef* context) override;
//   } bendTableMigrator;
class PKxMigrator : public OzeSegmentMigrator {
protected:
  // Throws std::logic_error for a name that the table lacks.
  explicit PKxMigrator(std::wstring_view name);

  // Those objects of the context that still exist and are of this class.
  template <class T>
  static std::vector<OzeRef<T>> Waiting(OzeSegmentMigrationContextOzeRef const* context)
  {
    std::vector<OzeRef<T>> objects;
    for (std::uint32_t index = 0; index < context->Objects(); ++index) {
      if (OzeRef<T> object = OzeCast<T>(context->Object(index)))
        objects.push_back(std::move(object));
    }
    return objects;
  }
};

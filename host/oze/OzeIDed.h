#pragma once

#include <cstdint>
#include <string>

#include "host/blx/BLxResult.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeRef.h"

struct OzeDumpAttrs;
struct OzeDumpChildren;

// What an inspection of the document shows of an object. An override calls its base first, and names children
// only for type 0.
class IDumpObj {
public:
  virtual std::wstring Dump_Name() const = 0;
  virtual void Dump_Children(std::uint32_t type, OzeDumpChildren& children) const;
  virtual void Dump_Attributes(OzeDumpAttrs& attributes) const;
  virtual bool Dump_IsTemporary() const;

protected:
  ~IDumpObj() = default;
};

// A persistent object that can be found by its id and inspected: the base of nodes, attributes and styles.
class OzeIDed : public OzeVMeta, public IDumpObj {
  OZE_PERSISTENT(OzeIDed)

public:
  OzeIDed() = default;
  explicit OzeIDed(OzeStream const*) {}

  // The name of the class.
  std::wstring Dump_Name() const override;
  virtual bool OkToDelete() const;
  // Within its segment: above 0, never reused, kept in the document.
  std::uint32_t GetId() const;
};

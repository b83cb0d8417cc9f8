#pragma once

#include "host/blx/BLxGUID.h"
#include "host/oze/OzeIDed.h"
#include "host/oze/OzeRef.h"

#include <cstdint>
#include <string>
#include <vector>

class GYxAttribute;

// Bits of GYxObject::Flags. Those of one kind of object stand with their class.
struct GYxFlag {
  static constexpr std::uint32_t kSick = 0x2;      // a result, with trouble
  static constexpr std::uint32_t kComatose = 0x4;  // no result
  static constexpr std::uint32_t kHealth = kSick | kComatose;
  static constexpr std::uint32_t kEdited = 0x10;  // on a constraint
  static constexpr std::uint32_t kBehind = 0x20;
  static constexpr std::uint32_t kMustCompute = kEdited | kBehind;
  static constexpr std::uint32_t kComputing = 0x10;        // on a fragment: a run is under way
  static constexpr std::uint32_t kNull = 0x40000;          // on a state: not in use, counts as absent
  static constexpr std::uint32_t kSheetMetal = 0x1000000;  // on a real: the module drives it and may write it
};

// Whatever belongs to the feature graph: it has a word of flags and a chain of attributes, which are saved,
// cloned and deleted with it.
class GYxObject : public OzeIDed {
  OZE_PERSISTENT(GYxObject)
public:
  GYxObject();
  explicit GYxObject(OzeStream const*);
  GYxObject(GYxObject const&) = delete;
  GYxObject& operator=(GYxObject const&) = delete;
  ~GYxObject() override;

  std::uint32_t Flags() const { return m_flags; }
  void SetFlag(std::uint32_t mask) { m_flags |= mask; }
  void UnsetFlag(std::uint32_t mask) { m_flags &= ~mask; }

  // The first attribute. The chain is in order of creation, also after a reload.
  OzeRef<GYxAttribute> GetAttributeChain() const;
  std::vector<OzeRef<GYxAttribute>> const& GetAttributes() const { return m_attributes; }
  // The first attribute of this class or a derived one; empty when there is none.
  template <class T>
  OzeRef<T> FindAttribute() const
  {
    for (OzeRefBase const& attribute : m_attributes)
      if (OzeRef<T> found = OzeCast<T>(attribute))
        return found;
    return {};
  }
  // Takes it off the chain and destroys it.
  void DeleteAttribute(OzeRef<GYxAttribute> const&);

  // Setting one health bit clears the other: the last call counts.
  virtual void SetSick();
  virtual void SetComatose();
  virtual void SetHealthy();

  virtual std::int32_t GetObjectType() const;
  virtual void MakeDefaultBrowserLabel();
  // The browser label, else the parameter name.
  virtual std::wstring const& GetBrowserTooltip() const;
  virtual bool IsBrowserVisible() const;

  void Dump_Children(std::uint32_t type, OzeDumpChildren&) const override;

private:
  friend class GYxAttribute;
  void Fields(OzeFields&);
  BLxResult Clone(GYxObject& target, OzeCloneCommander&) const;

  std::uint32_t m_flags = 0;
  std::vector<OzeRef<GYxAttribute>> m_attributes;
};

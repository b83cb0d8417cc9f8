#pragma once

// Representation states: what a display or another client keeps about a part, beside the part's graph.
//
//   part -> component -> a state for each client -> numbered fields
//
// All of it is saved with the part's document.

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "host/oze/OzeIDed.h"
#include "host/oze/OzeRef.h"

class NOQxComponent;
class NOQxState;
using NOQxRep = NOQxComponent;  // a part has one representation: its component

struct NOQx {
  // Both are made on demand; null for a part outside documents.
  static NOQxRep* RepOf(OzeRefBase const& part);
  static NOQxComponent* ComponentOf(OzeRefBase const& part);

  static constexpr std::uint32_t FlatPattern() { return 1; }  // the client that shows flat patterns
  // The field of that client's state that tells the health of the flat pattern, and its values.
  static constexpr int kFlatPatternHealthField = 39;
  enum FlatPatternHealth : int { kHealthy = 0, kSick = 1, kComatose = 2, kOutOfDate = 3 };
};

// A number whose changes are told to the observers of the part.
class NOQxNotificationField : public OzeIDed {
  OZE_PERSISTENT(NOQxNotificationField)

public:
  using OzeIDed::OzeIDed;
  explicit NOQxNotificationField(OzeRef<OzeIDed> const& part) : m_part(part) {}

  bool IsSet() const { return m_isSet; }
  int Get() const { return m_value; }
  void Set(int);

private:
  void Fields(OzeFields&);

  OzeRef<OzeIDed> m_part;
  bool m_isSet = false;
  std::int32_t m_value = 0;
};

class NOQxState : public OzeIDed {
  OZE_PERSISTENT(NOQxState)

public:
  using OzeIDed::OzeIDed;
  NOQxState(OzeRef<OzeIDed> const& part, std::wstring name) : m_part(part), m_name(std::move(name)) {}
  ~NOQxState() override;

  // The client's state on that representation; one that it has already stays. Null without a representation.
  static NOQxState* Make(NOQxRep*, std::uint32_t client, std::wstring const& name);
  void Delete();

  std::wstring const& GetName() const { return m_name; }
  NOQxNotificationField* Field(int number);  // never null; at first not set

private:
  void Fields(OzeFields&);

  OzeRef<OzeIDed> m_part;
  std::wstring m_name;
  std::map<std::int32_t, OzeRef<NOQxNotificationField>> m_fields;
};

class NOQxComponent : public OzeIDed {
  OZE_PERSISTENT(NOQxComponent)

public:
  using OzeIDed::OzeIDed;
  explicit NOQxComponent(OzeRef<OzeIDed> const& part) : m_part(part) {}

  NOQxState* StateByClient(std::uint32_t client) const;  // null: the client has made none

private:
  friend class NOQxState;
  void Fields(OzeFields&);

  OzeRef<OzeIDed> m_part;
  std::map<std::uint32_t, OzeRef<NOQxState>> m_states;
};

// Made with true: no notice of a changed field goes out while it lives.
class NOQxNotificationPreventer {
public:
  explicit NOQxNotificationPreventer(bool prevent);
  NOQxNotificationPreventer(NOQxNotificationPreventer const&) = delete;
  ~NOQxNotificationPreventer();

private:
  bool m_before;
};

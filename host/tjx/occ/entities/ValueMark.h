// A kind of mark whose value is a plain struct.
//
// The value is anything that can be a field of a persistent class. It may have any of
//   void Move(KyGeMatrix3d const&);   its carrier has moved
//   void Bend(TJxAttribData::MotionAt const&);   it was bent in its own plane; else it moves as a whole
//   void TakeIn(Value const&);        its carrier has taken in one that carried that value
#pragma once

#include <map>
#include <optional>
#include <utility>

#include "host/oze/OzeFields.h"
#include "host/tjx/entities/TJxAttrib.h"

namespace tjx::occ {

/// Whether a mark goes into copies and documents, or stays with one body for the time of a compute and is
/// searched for there.
enum class Reach { Lasting, Tracking };

template <class Value, Reach reach = Reach::Lasting>
class ValueMark {
public:
  explicit ValueMark(char const* name)
      : m_type(register_attrib(
            {.name = name, .copied = kLasts, .saved = kLasts, .listed = !kLasts, .load = Load}))
  {
  }

  TJxAttribType Type() const { return m_type; }
  void Set(TJxENTITY const& entity, Value value) const
  {
    set_attrib(entity, m_type, std::make_shared<Data const>(std::move(value)));
  }
  void Remove(TJxENTITY const& entity) const { lose_entity({entity, m_type}); }
  bool IsOn(TJxENTITY const& entity) const { return static_cast<bool>(get_attrib(entity, m_type)); }

  /// The default value for a mark that was set without one.
  std::optional<Value> Get(TJxENTITY const& entity) const
  {
    if (auto const value = Peek(entity))
      return *value;
    return IsOn(entity) ? std::optional(Value{}) : std::nullopt;
  }
  Value GetOrDefault(TJxENTITY const& entity) const { return Get(entity).value_or(Value{}); }
  /// Leaves `value` alone when the mark is absent.
  bool Read(TJxENTITY const& entity, Value& value) const
  {
    std::optional<Value> found = Get(entity);
    if (found)
      value = std::move(*found);
    return found.has_value();
  }

protected:
  /// Not copied; null without a value.
  std::shared_ptr<Value const> Peek(TJxENTITY const& entity) const
  {
    auto const data = std::dynamic_pointer_cast<Data const>(get_attrib(entity, m_type).Data());
    return data ? std::shared_ptr<Value const>(data, &data->value) : nullptr;
  }

private:
  static constexpr bool kLasts = reach == Reach::Lasting;

  struct Data final : TJxAttribData {
    explicit Data(Value held) : value(std::move(held)) {}
    Ptr Moved([[maybe_unused]] KyGeMatrix3d const& motion) const override
    {
      if constexpr (requires(Value copy) { copy.Move(motion); }) {
        auto moved = std::make_shared<Data>(value);
        moved->value.Move(motion);
        return moved;
      }
      return {};
    }
    Ptr Bent(KyGeMatrix3d const& whole, MotionAt const& motionAt) const override
    {
      if constexpr (requires(Value copy) { copy.Bend(motionAt); }) {
        auto bent = std::make_shared<Data>(value);
        bent->value.Bend(motionAt);
        return bent;
      }
      return Moved(whole);
    }
    Ptr Merged([[maybe_unused]] TJxAttribData const& loser) const override
    {
      if constexpr (requires(Value copy) { copy.TakeIn(value); }) {
        auto merged = std::make_shared<Data>(value);
        if (auto const* const other = dynamic_cast<Data const*>(&loser))
          merged->value.TakeIn(other->value);
        return merged;
      }
      return {};
    }
    void Save([[maybe_unused]] OzeStream& stream) const override
    {
      if constexpr (kLasts)
        stream.Write(value);
    }
    Value value;
  };

  static TJxAttribData::Ptr Load([[maybe_unused]] OzeStream& stream)
  {
    Value value{};
    if constexpr (kLasts)
      stream.Read(value);
    return std::make_shared<Data const>(std::move(value));
  }

  TJxAttribType m_type;
};

/// A value of entries by key. A joined entity has the entries of all, the survivor's where two have one key.
template <class Key, class Entry>
struct Keyed {
  std::map<Key, Entry> entries;

  void Fields(OzeFields& fields) { fields(entries); }
  void TakeIn(Keyed const& other) { entries.insert(other.entries.begin(), other.entries.end()); }
  void Move(KyGeMatrix3d const& motion) requires requires(Entry entry) { entry.Move(motion); }
  {
    for (auto& [key, entry] : entries)
      entry.Move(motion);
  }
  void Bend(TJxAttribData::MotionAt const& motionAt) requires requires(Entry entry) { entry.Bend(motionAt); }
  {
    for (auto& [key, entry] : entries)
      entry.Bend(motionAt);
  }
};

template <class Key, class Entry, Reach reach = Reach::Lasting>
class KeyedMark : public ValueMark<Keyed<Key, Entry>, reach> {
public:
  using ValueMark<Keyed<Key, Entry>, reach>::ValueMark;

  std::map<Key, Entry> Entries(TJxENTITY const& entity) const { return this->GetOrDefault(entity).entries; }
  /// Without entries the mark goes.
  void SetEntries(TJxENTITY const& entity, std::map<Key, Entry> entries) const
  {
    if (entries.empty())
      this->Remove(entity);
    else
      this->Set(entity, {std::move(entries)});
  }

  std::optional<Entry> Find(TJxENTITY const& entity, Key const& key) const
  {
    auto const marked = this->Peek(entity);
    auto const found = marked ? marked->entries.find(key) : typename std::map<Key, Entry>::const_iterator();
    return marked && found != marked->entries.end() ? std::optional(found->second) : std::nullopt;
  }
  void Put(TJxENTITY const& entity, Key const& key, Entry entry) const
  {
    std::map<Key, Entry> entries = Entries(entity);
    entries.insert_or_assign(key, std::move(entry));
    SetEntries(entity, std::move(entries));
  }
  void Erase(TJxENTITY const& entity, Key const& key) const
  {
    if (std::map<Key, Entry> entries = Entries(entity); entries.erase(key) > 0)
      SetEntries(entity, std::move(entries));
  }
};

}  // namespace tjx::occ

// Handles on the kernel's entities.
//
// A handle is a small counted reference to a record. The record stays the same while its body is changed in
// place, as long as the entity is only left alone, trimmed, moved or bent. A handle on any entity keeps the
// whole body alive; what nobody holds frees itself. An entity that an operation took away is dead: its
// handles answer like empty ones, and both are legal arguments everywhere. The kernel serves one thread.
#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>

namespace tjx {

namespace occ {
struct Record;
}

enum class EntityKind : std::uint8_t { Lump, Face, Loop, Coedge, Edge, Vertex, Wire, Body };

/// Lengths, in centimetres: well below the probes of 1e-5 that the sheet-metal code sends.
constexpr double get_resabs()
{
  return 1e-6;
}
/// Directions and angles.
constexpr double get_resnor()
{
  return 1e-7;
}
/// Fitted geometry; ten times this stays below every sheet thickness.
constexpr double get_resfit()
{
  return 1e-4;
}

/// The records that exist now, dead ones that are still held included. Zero once all handles are gone.
std::size_t count_records();

}  // namespace tjx

class TJxENTITY {
public:
  TJxENTITY() = default;
  explicit TJxENTITY(tjx::occ::Record* record);
  TJxENTITY(TJxENTITY const& other) : TJxENTITY(other.m_record) {}
  TJxENTITY(TJxENTITY&& other) noexcept : m_record(other.m_record) { other.m_record = nullptr; }
  TJxENTITY& operator=(TJxENTITY other) noexcept;
  ~TJxENTITY();

  /// False when empty or dead.
  explicit operator bool() const;
  /// True for a live entity of that kind.
  bool Is(tjx::EntityKind kind) const;

  /// Equality and order go by the creation number, for dead handles too, so that sets and maps stay sound.
  bool operator==(TJxENTITY const& other) const { return m_record == other.m_record; }
  std::strong_ordering operator<=>(TJxENTITY const& other) const { return Id() <=> other.Id(); }

  /// The creation number, unique within one run; 0 when empty.
  std::uint64_t Id() const;
  /// Empty for an unknown or dead number.
  static TJxENTITY FromId(std::uint64_t id);

  /// For the kernel's own sources; the record may be dead.
  tjx::occ::Record* GetRecord() const { return m_record; }

protected:
  TJxENTITY(TJxENTITY const& entity, tjx::EntityKind onlyIf);

private:
  tjx::occ::Record* m_record = nullptr;
};

/// A handle that is empty or names an entity of one kind.
template <tjx::EntityKind kind>
class TJxEntityOfKind : public TJxENTITY {
public:
  static constexpr tjx::EntityKind kKind = kind;
  TJxEntityOfKind() = default;
  /// Empty when the entity is of another kind.
  explicit TJxEntityOfKind(TJxENTITY const& entity) : TJxENTITY(entity, kind) {}
};

// Classes, not aliases, so that other headers can declare them ahead.
// clang-format off
class TJxBODY : public TJxEntityOfKind<tjx::EntityKind::Body> { using TJxEntityOfKind::TJxEntityOfKind; };
class TJxLUMP : public TJxEntityOfKind<tjx::EntityKind::Lump> { using TJxEntityOfKind::TJxEntityOfKind; };
class TJxFACE : public TJxEntityOfKind<tjx::EntityKind::Face> { using TJxEntityOfKind::TJxEntityOfKind; };
class TJxLOOP : public TJxEntityOfKind<tjx::EntityKind::Loop> { using TJxEntityOfKind::TJxEntityOfKind; };
class TJxCOEDGE : public TJxEntityOfKind<tjx::EntityKind::Coedge> { using TJxEntityOfKind::TJxEntityOfKind; };
class TJxEDGE : public TJxEntityOfKind<tjx::EntityKind::Edge> { using TJxEntityOfKind::TJxEntityOfKind; };
class TJxVERTEX : public TJxEntityOfKind<tjx::EntityKind::Vertex> { using TJxEntityOfKind::TJxEntityOfKind; };
class TJxWIRE : public TJxEntityOfKind<tjx::EntityKind::Wire> { using TJxEntityOfKind::TJxEntityOfKind; };
// clang-format on

template <class Entity>
requires std::is_base_of_v<TJxENTITY, Entity>
struct std::hash<Entity> {
  std::size_t operator()(Entity const& entity) const { return entity.Id(); }
};

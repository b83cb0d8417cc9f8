// Marks: small immutable values that hang on bodies, lumps, faces, coedges, edges and vertices.
//
// An entity has at most one mark of a kind. Marks follow their entity through copy, move, sweep, cover,
// boolean, split, unfold, save and load until they are stripped. All pieces of a split inherit them; a joined
// entity has the marks of all that went into it, the survivor's where two are of one kind. Edges that arise
// where two bodies cross carry none.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "host/tjx/entities/TJxENTITY.h"

class OzeStream;
struct KyGeMatrix3d;
struct KyGePoint3d;

/// 0: none.
using TJxAttribType = std::uint32_t;

/// What a mark holds: an immutable value, shared by all who carry it.
class TJxAttribData {
public:
  using Ptr = std::shared_ptr<TJxAttribData const>;
  virtual ~TJxAttribData() = default;
  /// The value after its carrier has moved; null when a move changes nothing.
  virtual Ptr Moved(KyGeMatrix3d const&) const { return {}; }
  /// The same on a face that was bent in its own plane, as the web of a roll is: each of its places has a
  /// motion of its own. `whole` is for what has no place on it.
  using MotionAt = std::function<KyGeMatrix3d(KyGePoint3d const&)>;
  virtual Ptr Bent(KyGeMatrix3d const& whole, MotionAt const&) const { return Moved(whole); }
  /// The value after its carrier has taken in one that carried `loser`; null when it stays as it is.
  virtual Ptr Merged(TJxAttribData const& /*loser*/) const { return {}; }
  /// The value for a copy of its carrier; null when the copy shares this one.
  virtual Ptr Copied() const { return {}; }
  /// Once an operation is installed: `piece` was split off its carrier, or its carrier went into `whole`.
  virtual void OnSplit(TJxENTITY const& /*piece*/) const {}
  virtual void OnJoined(TJxENTITY const& /*whole*/) const {}
  virtual void Save(OzeStream&) const = 0;
};

struct TJxAttribKind {
  char const* name;     ///< unique; stands for the kind in streams
  bool isName = false;  ///< when faces merge, the merge listener says whose mark of this kind stays
  bool copied = true;
  bool saved = true;
  bool listed = false;                               ///< `find_attrib_carriers` may ask for it
  TJxAttribData::Ptr (*load)(OzeStream&) = nullptr;  ///< null for marks without value
};

/// A handle on one mark: an entity and the kind.
class TJxATTRIB_TJX {
public:
  TJxATTRIB_TJX() = default;
  TJxATTRIB_TJX(TJxENTITY owner, TJxAttribType type) : m_owner(std::move(owner)), m_type(type) {}

  /// True while the entity lives and carries the mark.
  explicit operator bool() const;
  TJxAttribType Type() const { return m_type; }
  TJxAttribData::Ptr Data() const;
  TJxENTITY const& Owner() const { return m_owner; }

private:
  TJxENTITY m_owner;
  TJxAttribType m_type = 0;
};

namespace tjx {

/// A kind must be registered before a body that carries it is loaded: do it from a static object.
TJxAttribType register_attrib(TJxAttribKind const& kind);

/// Empty when the entity has no such mark.
TJxATTRIB_TJX get_attrib(TJxENTITY const& entity, TJxAttribType type);
TJxATTRIB_TJX get_qt_attrib(TJxENTITY const& entity, TJxAttribType type);
/// Sets or replaces the mark.
void set_attrib(TJxENTITY const& entity, TJxAttribType type, TJxAttribData::Ptr data = {});
/// Takes the one mark off its entity.
void lose_entity(TJxATTRIB_TJX const& attrib);
TJxENTITY get_owner_ent(TJxATTRIB_TJX const& attrib);

/// Takes the kind from the entity and all below it, whatever the level.
void strip_attribs(TJxENTITY const& entity, TJxAttribType type);
/// Takes off all marks but names.
void strip_tj_attribs(TJxBODY const& body);

/// All live entities, of all bodies, with a mark of a listed kind, oldest first.
std::vector<TJxENTITY> find_attrib_carriers(TJxAttribType type);

}  // namespace tjx

// Finding entities again after any number of operations, and learning how faces have moved.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxAttrib.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

// ---- Numbers: they go into copies, pieces, unfolded and refolded faces

TJxAttribType get_ATTRIB_TJX_TrackFace_TYPE();
void set_face_track_attrib(TJxENTITY const& entity, std::int32_t number);
bool get_trackface_attrib_data(TJxENTITY const& entity, std::int32_t& number);

// ---- Keys: any face, also of another body, also dead since. Copies do not carry them.

void set_face_tracking_attrib(TJxFACE const& face, TJxFACE const& key);
/// Of several pieces the largest; empty when the face has vanished.
TJxFACE find_tracked_face(TJxFACE const& key);
std::vector<TJxFACE> find_tracked_faces(TJxFACE const& key);

// ---- Cells: a value of the caller's, on edges or faces

TJxAttribType get_ATTRIB_TJX_EdgeTrack_TYPE();
using TJxCarry = void (*)(void* cell, TJxENTITY const& successor);
/// Once an operation is installed, `split` is called with the cell for each further piece of its carrier, and
/// `merge` for an entity into which its carrier went. Copies get a cell from `copy`, or share it when that is
/// null; `free` comes when the last carrier is gone. Each of the four may be null.
void set_tracking_attrib(void* cell, TJxENTITY const& entity, TJxCarry split, TJxCarry merge,
                         void (*free)(void*), void* (*copy)(void*));
/// The cell; null for any other mark.
void* get_qt_attrib_data(TJxATTRIB_TJX const& attrib);
/// All that carry a cell now.
std::vector<TJxENTITY> find_tracking_entities();

// ---- Corner entities. Copies do not carry them, so no stale twin answers.

/// Setting a key and index again replaces the entity.
void set_tracked_corner_entity(TJxENTITY const& entity, void const* key, std::int32_t index);
/// After a split the largest piece; empty when it has vanished.
TJxENTITY get_tracked_corner_entity(void const* key, std::int32_t index);
bool is_tracked_corner_entity(TJxENTITY const& entity);

// ---- Motions of faces: new place = motion × the place when the entry was set.
// Unfolding, refolding and `transform_body` count; entries follow copies, splits and lumps. The web of a
// roll is bent in its own plane: there an entry moves like the origin of the matrix that it was set with.

using TJxMotion = std::pair<std::int32_t, KyGeMatrix3d>;
/// One entry an id. It starts as the identity, whatever the matrix.
void set_position_tracking(TJxFACE const& face, TJxMotion const& entry);
void remove_position_tracking(TJxFACE const& face, std::int32_t id);
std::vector<TJxMotion> get_tracked_nettransforms(TJxFACE const& face);

/// The same, kept apart for each sketch that stands on the face.
void set_transpose_position_tracking(TJxFACE const& face, std::uint32_t key, TJxMotion const& entry);
void remove_transpose_position_tracking(TJxFACE const& face, std::uint32_t key, std::int32_t id = 0);
std::vector<TJxMotion> get_transpose_tracked_nettransforms(TJxFACE const& face, std::uint32_t key);

/// For punches: the placement given at the start, and `net`, the motion since.
void set_robust_position_tracking(TJxFACE const& face, KyGeMatrix3d const& placement,
                                  std::string const& punch);
bool get_robust_tracked_nettransforms(TJxFACE const& face, std::string const& punch, KyGeMatrix3d& placement,
                                      KyGeMatrix3d& net);
void remove_robust_position_tracking(TJxFACE const& face, std::string const& punch);

/// Gives a face the positions and punches that another tracks, unless it tracks them itself.
void hand_over_tracking(TJxFACE const& from, TJxFACE const& to);

/// One entry without id; tagging again starts it anew.
void tag_transform_track_faces(std::vector<TJxFACE> const& faces);
bool get_transfromation_matrix(TJxFACE const& face, KyGeMatrix3d& motion);

}  // namespace tjx

// Scopes without effect; `strip` takes their marks off a body.

/// Numbers and keys.
struct ATTRIB_TJX_FaceTrack_QT_handler {
  ATTRIB_TJX_FaceTrack_QT_handler() {}
  static void strip(TJxBODY const& body);
};
/// Cells.
struct ATTRIB_TJX_EdgeTrack_QT_handler {
  ATTRIB_TJX_EdgeTrack_QT_handler() {}
  static void strip(TJxBODY const& body);
};
struct ATTRIB_TJX_PK_CornerTracker_QT_handler {
  ATTRIB_TJX_PK_CornerTracker_QT_handler() {}
  static void strip(TJxBODY const& body);
};
struct ATTRIB_TJX_UF_ReplaceEdge_QT_handler {
  ATTRIB_TJX_UF_ReplaceEdge_QT_handler() {}
  static void strip(TJxBODY const& body);
};

// Whole bodies: copies, moves, lumps, deletion.
//
// As all that makes and changes bodies: an operation is all or nothing, a failure posts one message, an empty
// handle gives the status `tjx::code::kNothing`, lists handed out are appended to, and unnamed flags decide
// nothing.
#pragma once

#include <map>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxPartition.h"

namespace tjx {

/// Without entities, to be filled by `combine_bodies`.
TJxBODY make_body(OzeRef<TJxPartition> const& partition = {});

/// The copy shares the geometry, carries marks and names, and keeps the order of the entities.
BLxResult copy_body(TJxBODY const& body, TJxBODY& copy, OzeRef<TJxPartition> const& partition = {});
TJxBODY copy_body(TJxBODY const& body);
/// The same, and which face, edge or vertex is the copy of which.
BLxResult copy_body_and_get_entity_mapping(TJxBODY const& body, TJxBODY& copy,
                                           std::map<TJxENTITY, TJxENTITY>& toCopy,
                                           std::map<TJxENTITY, TJxENTITY>& fromCopy);
/// Of a body; of a face or an edge the copy is a free one.
BLxResult copy_entity(TJxENTITY const& entity, TJxENTITY& copy, OzeRef<TJxPartition> const& partition = {});

/// Kills a body with all below it, or a free edge, coedge or face. What is part of a larger body stays with
/// it. Empty, dead and used-up handles succeed.
BLxResult delete_entity(TJxENTITY const& entity);

/// The motion is rigid or a mirroring. Records stay, and marks that hold geometry move along.
BLxResult transform_body(TJxBODY const& body, KyGeMatrix3d const& motion);
BLxResult translate_body(TJxBODY const& body, KyGeVector3d const& way);
/// Of a body, or of a free edge, coedge or face.
BLxResult transform_entity(TJxENTITY const& entity, KyGeMatrix3d const& motion);

/// One body a lump or wire; the given handle keeps the first and is in the list. Handles, marks and names
/// survive.
BLxResult separate(TJxBODY const& body, std::vector<TJxBODY>& pieces);
BLxResult make_bodies_from_lumps(TJxBODY const& body, std::vector<TJxBODY>& pieces);

/// No boolean: lumps may overlap, solids and wires may lie in one body. The pieces are used up, their
/// entities live on; `into` may be among them.
BLxResult combine_bodies(TJxBODY const& piece, TJxBODY const& into);
BLxResult combine_bodies(std::vector<TJxBODY> const& pieces, TJxBODY const& into);
BLxResult heal_make_single_body(std::vector<TJxBODY> const& pieces, TJxBODY const& into);

BLxResult remove_lump(TJxBODY const& body, TJxLUMP const& lump);

}  // namespace tjx

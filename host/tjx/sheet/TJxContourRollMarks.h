// The marks by which the faces and edges of a contour roll are found again. A roll's id is its feature tag as
// text.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeCircArc3d.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

/// The "extent" faces and edges of a roll are those of its two ends.
enum EContourRollEntityType : std::int32_t { RollStart = 1, RollEnd = 2, RollBetweenEnds = 3 };

/// The neutral arc, once for all faces of a roll; it moves with them.
BLxResult tag_contour_roll_arc(std::vector<TJxFACE> const& faces, KyGeCircArc3d const& arc);
bool get_contour_roll_arc(TJxFACE const& face, KyGeCircArc3d& arc);
/// One arc and one list of faces a roll.
void get_contour_roll_entities_arc(TJxBODY const& body, std::vector<KyGeCircArc3d>& arcs,
                                   std::vector<std::vector<TJxFACE>>& faces);

/// An entity between two rolls carries the data of both. The face at an end marks its edges too, which keep
/// the mark when a union swallows the face.
BLxResult tag_contour_roll_data(TJxENTITY const& entity, EContourRollEntityType type, std::string const& roll,
                                double radius, double angle);
bool get_contour_roll_data(TJxENTITY const& entity, std::string const& roll, std::int32_t& type,
                           double& radius, double& angle);
/// Of any roll when the id is empty.
bool has_contour_roll_data(TJxENTITY const& entity, std::string const& roll = {});
/// The id of the face's roll; empty when it has none.
std::string get_contour_roll_face_robustID_data(TJxFACE const& face);
/// All rolls of a body, the lists in step.
void get_contour_roll_entities_data(TJxBODY const& body, std::vector<std::string>& ids,
                                    std::vector<double>& radii, std::vector<double>& angles,
                                    std::vector<std::vector<TJxFACE>>& faces,
                                    std::vector<std::vector<TJxEDGE>>& edges);

bool has_contour_roll_start_face_data(TJxFACE const& face);
bool has_contour_roll_end_face_data(TJxFACE const& face);
bool has_contour_roll_extent_face_data(TJxFACE const& face);
bool has_contour_roll_start_edge_data(TJxEDGE const& edge, std::string const& roll);
bool has_contour_roll_end_edge_data(TJxEDGE const& edge, std::string const& roll);
bool has_contour_roll_extent_edge_data(TJxEDGE const& edge);
void get_all_faces_from_same_cr(TJxBODY const& body, TJxFACE const& face, std::vector<TJxFACE>& faces);
void get_all_extent_edges_from_same_cr(TJxBODY const& body, TJxFACE const& face, std::vector<TJxEDGE>& edges);

/// The entity belongs to a roll that lies flat.
void apply_unroll_attrib(TJxENTITY const& entity);
bool is_unrolled_entity(TJxENTITY const& entity);
/// Of a roll that doesn't lie flat.
bool is_rolled_face(TJxFACE const& face);
/// Takes that mark off the face's roll. An edge that it shares with another flat roll keeps it.
void strip_matching_unrolled_entities(TJxBODY const& body, TJxFACE const& face);
/// The wire's edge shows where a roll ends in the flat pattern.
void set_roll_extent(TJxEDGE const& edge);

}  // namespace tjx

// Lays a bent sheet flat.
//
//   TJxUnfold unfold;
//   unfold.set_body(body);
//   unfold.set_thickness(0.1);
//   unfold.set_alignment(face, corner, alongEdge);
//   unfold.set_default_deformation_method(kFactors);
//   BLxResult const result = unfold.compute();
//
// The *front* is the side of the sheet with the stationary face. A *bend* is a pair of coaxial cylinders one
// thickness apart that runs smoothly into its neighbours; strips of it that an opening parts are one bend.
// Two parallel cones, or other surfaces that can be rolled out, are a *ruled* bend.
// Planes, cylinders, lines and circles come out exact, all other geometry within 1e-8.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/sheet/TJxDeformation.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"

class KyGeCurve3d;
class TJxTagManager;

struct TJxBend {
  std::vector<TJxFACE> front, back;
  std::vector<TJxEDGE> start, end;  ///< where it meets its neighbours; `start` towards the stationary face
  double innerRadius = 0, angle = 0, kFactor = 0, flatLength = 0;
};

/// A line where a flat bend begins or ends.
struct TJxBendExtent {
  TJxEDGE source;              ///< on the front skin
  TJxEDGE wire;                ///< its copy, in a wire body of its own
  TJxVERTEX start, end;        ///< of the copy
  TJxFACE startFace, endFace;  ///< the side faces at which it ends
};

/// The body changes behind its handle, and its entities keep theirs; after a failure it is as it was. Lists
/// are appended to. Bodies and curves handed out are the caller's.
class TJxUnfold {
public:
  using Curves = std::vector<std::unique_ptr<KyGeCurve3d>>;

  explicit TJxUnfold(TJxTagManager* tags = nullptr, std::int32_t version = -1);
  ~TJxUnfold();
  std::int32_t GetFlatpatternBirthday() const;

  // --- Set-up

  void set_body(TJxBODY const& body);
  void set_thickness(double thickness);
  /// With N the face's normal at the point, F = setCoordSystem(point, direction, N x direction, N). `compute`
  /// leaves the body carried by F: the inverse of F brings the stationary face back to where it was. Of a
  /// face that is a bend, the section through the point stays.
  void set_alignment(TJxFACE const& stationary, KyGePoint3d const& point, KyGeVector3d const& xDirection);
  /// The whole body must come to lie flat, and a body without bends is a success.
  void set_flatpattern_compute();
  /// Flat bends, ruled ones too, get the marks by which `TJxRefold` folds them again.
  void set_for_refold(bool forRefold);
  /// Whether `regularise` merges faces; it does unless told otherwise.
  void set_merge_faces(bool merge);
  /// 0: centre lines store the angle of the arc; 1: pi minus it, the angle between the plates.
  void set_bend_angle_rep(std::int32_t representation);
  /// Formed features: they are neither plates nor bends, and ride along.
  void set_excluded_faces_for_junctions(std::vector<TJxFACE> const& faces);
  /// A bend *stays folded* when all its faces are marked so, and what lies beyond it rides along. It may be
  /// part of a ring, or stuck. Counts from the next `analyze`.
  void MarkDeformable(TJxFACE const& staysFolded);
  /// One more such face.
  void MarkRigid(TJxFACE const& face);
  /// The faces with one number are a punch that `remove_punches` takes out. Until then they are rigid.
  void set_punch_face_remove_hint(TJxFACE const& face, std::uint64_t punch);

  /// Without one the K-factor is 0.5.
  void set_default_deformation_method(std::shared_ptr<TJxDeformation> deformation);
  /// For the bend that has one of these faces.
  BLxResult add_local_deformation(std::vector<TJxFACE> const& bend,
                                  std::shared_ptr<TJxDeformation> deformation);
  /// The values of a bend that lies flat already. `inside`: the face was the concave side.
  void TagUnfoldBendFace(TJxFACE const& face, double angle, double radius, double kFactor, bool inside,
                         std::uint32_t number);
  /// Triples of a tagged front face and its two extent edges, the strips of one bend: it gets its centre line
  /// and extents like the others. Repeats are ignored.
  void set_unfolded_bends(std::vector<TJxENTITY> const& faceEdgeEdge);

  // --- Running

  /// Finds skins and bends; changes nothing. `kNoBends`, `kClosedRing`, `kNoStationaryFace`, `kNotASheet`.
  BLxResult analyze();
  /// As `analyze`, and `kBendNotUnfoldable`. With the warnings `kFlatOverlaps` and `kKFactorGuessed` the body
  /// is flat; with `kNoBends` it is still carried by F. Each bend is then one planar face a strip and skin,
  /// which does not merge with the plates.
  BLxResult compute();
  /// Takes the punches with hints out of the flat body, and heals both skins over them. One stays, with all
  /// that touch it, if that would change a place that is `staying`.
  BLxResult remove_punches(std::vector<KyGePoint3d> const& staying = {});
  /// Merges what need not stay apart in the flat body.
  BLxResult regularise();

  // --- After `analyze`

  /// Those that open; after `compute` also those of `set_unfolded_bends`, with their front faces only.
  BLxResult get_Bends(std::vector<TJxBend>& bends) const;
  double get_thickness() const;
  /// All broad faces of the side, plates and bends, folded or flat.
  void get_front_faces(std::vector<TJxFACE>& faces) const;
  void get_back_faces(std::vector<TJxFACE>& faces) const;
  /// These four know all bends that are folded, also those that stay so, and also after `kClosedRing` and
  /// `kBendNotUnfoldable`.
  void get_front_bendfaces(std::vector<TJxFACE>& faces) const;
  void get_back_bendfaces(std::vector<TJxFACE>& faces) const;
  /// The other faces of its bend, on both skins.
  void get_partner_bend_faces(TJxFACE const& face, std::vector<TJxFACE>& partners) const;
  /// Across the sheet, where a cylindrical bend begins and where it ends; free ends too.
  void get_junction_planes(std::vector<KyGePlane>& planes) const;
  bool is_front_face(TJxFACE const& face) const;
  bool is_front_edge(TJxEDGE const& edge) const;
  /// For a bend that lies flat, with its extent edges: one list of the flat faces of all its strips on that
  /// skin; none when it is alone. Needs only the body.
  void get_bend_cycles(TJxFACE const& flatBend, TJxEDGE const& first, TJxEDGE const& second,
                       std::vector<std::vector<TJxFACE>>& cycles) const;

  // --- After `compute`

  /// After `remove_punches`: the faces that lie where the punch was, and go on with what its own have
  /// tracked; none when it has stayed.
  std::vector<TJxFACE> get_new_punch_faces(std::uint64_t punch) const;

  /// The faces of the flat bends, on both skins.
  std::vector<TJxFACE> get_unbent_faces() const;
  /// One straight edge a bend, in a wire body of its own, with the centre-line record. It lies on the concave
  /// side, which is the front or the back.
  void get_bend_centerlines_front(std::vector<TJxEDGE>& lines);
  void get_bend_centerlines_back(std::vector<TJxEDGE>& lines);
  /// What a centre line is named by: the faces of its bend on both skins, the side faces at its ends, its own
  /// vertices.
  void get_centerline_tagfaces(TJxEDGE const& line, std::vector<TJxFACE>& bend, std::vector<TJxFACE>& atStart,
                               std::vector<TJxFACE>& atEnd, std::vector<TJxVERTEX>& start,
                               std::vector<TJxVERTEX>& end) const;
  /// Brings the ends of the centre lines to the outline, where that has been drawn anew since they were made.
  /// A bend that has merged with a plate keeps its line as it is.
  void fit_bend_centerlines();
  /// The edges where the flat bends begin and end.
  void getBendExtents(std::vector<TJxEDGE>& front, std::vector<TJxEDGE>& back) const;
  std::vector<TJxBendExtent> build_extent_wires();
  /// The edges that still carry `ATTRIB_TJX_UF_ReplaceEdge`, which `compute` gives to all with the mark of a
  /// corner, relief, transition or notch.
  void get_replace_edges(std::vector<TJxEDGE>& edges) const;
  /// One edge of each corner of three bends that `TJxOmbrelCornerReliefReplace::Initialize` has set aside.
  void getOmbrelEdges(std::vector<TJxEDGE>& edges) const;
  /// Likewise of each notch, after `TJxLoftedFlangeNotchReplace::Initialize`.
  void GetLoftedFlangeNotchEdges(std::vector<TJxEDGE>& edges) const;

  // --- Reports. Curves are made at the call, from the body as it then lies.

  /// One report a call, with the entities that it is about; success: no more. `isError`: the body is not
  /// flat.
  BLxResult get_error_report(std::vector<TJxENTITY>& entities, bool& isError);
  /// The same for the punches that could not be taken out: a warning each, with its faces.
  BLxResult get_punch_error_report(std::vector<TJxENTITY>& entities);
  /// The edges of the entities, and those of the stationary face for orientation.
  void get_error_geom(std::vector<TJxENTITY> const& entities, Curves& faulty, Curves& stationary) const;
  bool lies_over_itself() const;
  /// The faces that lie over each other, and their outlines.
  std::vector<TJxENTITY> get_interfering_faces() const;
  void get_interfering_geom(Curves& first, Curves& second) const;
  /// The bend lines of a closed ring.
  void get_separation_failure_data(Curves& curves) const;

  /// The largest planar face that has another one thickness behind it.
  static TJxFACE get_align_face(TJxBODY const& body, double thickness, std::vector<TJxFACE> const& excluded);
  /// The face is a bend of its own, also beside a coaxial one.
  static void TagNoMergeBend(TJxFACE const& face);
  /// A named mark on the extent edges of a flat bend: 0 towards the stationary face, else 1.
  static constexpr char const* s_TJX_JunctionOrderAttribName = "JunctionOrder";

private:
  struct State;
  std::unique_ptr<State> m_state;
};

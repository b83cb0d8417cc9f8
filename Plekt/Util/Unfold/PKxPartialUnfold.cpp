#include "Plekt/Util/Unfold/PKxPartialUnfold.h"

#include "Plekt/FlatPattern/PKxDeformation.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace {

// Curved, and joined smoothly to a skin. So is the round of a rim, which stays within the sheet.
bool LeavesSkin(TJxFACE const& face, std::set<TJxFACE> const& skins, double thickness)
{
  KyGePoint3d origin;
  KyGeVector3d axis;
  if (!tjx::get_face_axis(face, origin, axis) || tjx::has_contour_roll_data(face))
    return false;
  if (tjx::is_CylindricalFace(face) && !tjx::IsInnerCylinder(face) &&
      tjx::get_cylinder_radius(face) < thickness + tjx::get_resabs())
    return false;
  return std::ranges::any_of(tjx::get_all_edges(face), [&](TJxEDGE const& edge) {
    return tjx::is_blend_smooth(edge) && skins.contains(tjx::get_adjacent_face(edge, face));
  });
}

}  // namespace

void PKxPartialUnfold::KeepOthersFolded(TJxUnfold& unfolder, std::set<TJxFACE> const& chosen)
{
  std::vector<TJxFACE> faces;
  unfolder.get_front_bendfaces(faces);
  unfolder.get_back_bendfaces(faces);
  for (TJxFACE const& face : faces)
    if (!chosen.contains(face))
      unfolder.MarkDeformable(face);
}

KyGeMatrix3d PKxPartialUnfold::AlignmentFrame() const
{
  std::vector<TJxEDGE> const edges = alignment ? std::vector{alignment} : tjx::get_all_edges(stationary);
  if (edges.empty())
    return {};
  KyGePoint3d const origin = tjx::edge_start_position(edges.front());
  KyGeVector3d const z = tjx::face_normal(stationary, origin).normal();
  KyGeVector3d x = tjx::edge_start_direction(edges.front()).orthoProject(z).normal();
  if (x.isZeroLength())
    x = z.perpVector().normal();
  return KyGeMatrix3d().setCoordSystem(origin, x, z.crossProduct(x), z);
}

BLxResult PKxPartialUnfold::Analyze(TJxUnfold& unfolder) const
{
  TJxBODY const body = tjx::get_body(stationary);
  std::vector<TJxFACE> formed;
  PKxUtil::GetNonUnfoldablePunchAffectedFaces(body, formed, settings->GetFragment());
  KyGeMatrix3d const frame = AlignmentFrame();
  unfolder.set_body(body);
  unfolder.set_thickness(thickness);
  unfolder.set_excluded_faces_for_junctions(formed);
  unfolder.set_alignment(stationary, frame * KyGePoint3d::kOrigin, frame * KyGeVector3d::kXAxis);

  BLxResultMessageParent messages;
  BLxResult result = unfolder.analyze();
  messages.AbortMessages();
  return result;
}

std::vector<PKxAPIBend> PKxPartialUnfold::ListBends() const
{
  TJxUnfold unfolder;
  (void)Analyze(unfolder);
  std::vector<TJxFACE> front;
  unfolder.get_front_bendfaces(front);

  std::vector<PKxAPIBend> bends;
  std::set<TJxFACE> taken;
  for (TJxFACE const& face : front) {
    if (taken.contains(face))
      continue;
    std::vector<TJxFACE> faces{face};
    unfolder.get_partner_bend_faces(face, faces);
    taken.insert(faces.begin(), faces.end());
    PKxAPIBend& bend = bends.emplace_back();
    for (TJxFACE const& ofBend : faces)
      (unfolder.is_front_face(ofBend) ? bend.frontFaces : bend.backFaces).push_back(ofBend);
  }
  return bends;
}

std::vector<TJxFACE> PKxPartialUnfold::ListHalfBends() const
{
  TJxUnfold unfolder;
  (void)Analyze(unfolder);
  std::vector<TJxFACE> known, formed;
  unfolder.get_front_faces(known);
  unfolder.get_back_faces(known);
  PKxUtil::GetPunchAffectedFaces(tjx::get_body(stationary), formed);
  std::set<TJxFACE> const skins(known.begin(), known.end()), punched(formed.begin(), formed.end());

  std::vector<TJxFACE> halves = tjx::get_all_faces(tjx::get_lump(stationary));
  std::erase_if(halves, [&](TJxFACE const& face) {
    return skins.contains(face) || punched.contains(face) || !LeavesSkin(face, skins, thickness);
  });
  return halves;
}

BLxResult PKxPartialUnfold::Run(TJxUnfold& unfolder, std::vector<TJxFACE> const& chosen) const
{
  // A ring fails this first look, but may be among what stays folded.
  (void)Analyze(unfolder);
  KeepOthersFolded(unfolder, {chosen.begin(), chosen.end()});
  if (BLxResult analysed = unfolder.analyze(); !analysed.IsOk())
    return analysed;

  BLxResult const styles = PKxFlatPatternUtils::SetupUnfoldDeformations(unfolder, unfolder, settings);
  if (style)
    unfolder.set_default_deformation_method(
        std::make_shared<PKxDeformation>(style, settings->GetFragment(), settings->GetUnitManager()));

  TJxBODY const body = tjx::get_body(stationary);
  KyGeMatrix3d const frame = AlignmentFrame();
  BLxResult result = unfolder.compute();
  if (!result.IsOk() && !result.IsWarning())
    return result;
  if (BLxResult moved = tjx::transform_body(body, frame.inverse()); !moved.IsOk())
    return moved;
  ATTRIB_TJX_UF_ReplaceEdge_QT_handler::strip(body);
  if (result.IsOk() && !styles.IsOk())
    return BLxWarning(tjx::code::kKFactorGuessed, "Util/PKxPartialUnfold");
  return result;
}

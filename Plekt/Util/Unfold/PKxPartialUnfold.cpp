#include "Plekt/Util/Unfold/PKxPartialUnfold.h"

#include <set>

#include "Plekt/FlatPattern/PKxDeformation.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace {

void KeepOthersFolded(TJxUnfold& unfolder, std::set<TJxFACE> const& chosen)
{
  std::vector<TJxFACE> faces;
  unfolder.get_front_bendfaces(faces);
  unfolder.get_back_bendfaces(faces);
  for (TJxFACE const& face : faces)
    if (!chosen.contains(face))
      unfolder.MarkDeformable(face);
}

}  // namespace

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

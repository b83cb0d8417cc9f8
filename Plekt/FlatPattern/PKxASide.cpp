#include "Plekt/FlatPattern/PKxASide.h"

#include <set>

#include "Plekt/FlatPattern/PKxASideConstraint.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/tjx/entities/TJxCodes.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace {

constexpr char const* kSource = "Main/ASideConstraint";

BLxResult ReportLost(OzeRef<GYxFace> const& face, OzeRef<PKxASideConstraint> const& constraint,
                     GYxComputeContext* context, char const* source)
{
  BLxResult const lost = BLxWarning(PKxCode::kASideLost, source);
  if (face)
    face->SetComatose();
  if (constraint) {
    constraint->SetComatose();
    BLxHospital::DischargePatient(constraint);
    PKxDiagnose::Admit<PKxDiagASideError>(context, constraint, lost, constraint);
  }
  return lost;
}

// The skin with the face, or the other one; none when the body is no sheet.
std::vector<TJxFACE> SkinOf(TJxFACE const& face, double thickness, bool otherSide)
{
  TJxEDGE const edge = tjx::get_all_edges(face).front();
  TJxUnfold unfolder;
  unfolder.set_flatpattern_compute();
  unfolder.set_body(tjx::get_body(face));
  unfolder.set_thickness(thickness);
  unfolder.set_alignment(face, tjx::edge_start_position(edge), tjx::edge_start_direction(edge));

  std::vector<TJxFACE> skin;
  BLxResultMessageParent attempt;
  if (!unfolder.analyze().IsOk())
    attempt.AbortMessages();
  else if (otherSide)
    unfolder.get_back_faces(skin);
  else
    unfolder.get_front_faces(skin);
  return skin;
}

void MarkASide(std::vector<TJxFACE> const& skin, std::uint32_t faceNode)
{
  for (TJxFACE const& face : skin)
    if (std::uint32_t earlier = 0; !tjx::is_A_Side_Face(face, earlier))
      tjx::set_A_Side_Face(face, faceNode);
}

}  // namespace

TJxFACE PKxFirstFaceOf(OzeRef<GYxFace> const& face, TJxBODY const& body)
{
  std::vector<TJxFACE> faces;
  return face && face->GetFaceForPreview(body, faces) ? faces.front() : TJxFACE();
}

OzeRef<PKxASideConstraint> PKxASideConstraintOf(OzeRef<GYxFace> const& face)
{
  return face ? face->GetFragment()->ImmediateSuccessor<PKxASideConstraint>(face) : nullptr;
}

BLxResult PKxReportLostASide(OzeRef<GYxFace> const& face, GYxComputeContext* context, char const* source)
{
  return ReportLost(face, PKxASideConstraintOf(face), context, source);
}

BLxResult PKxASideConstraint::Compute(GYxComputeContext* context)
{
  PropagateHealthToSelf();
  if (m_face && m_face->GetInputBody() && PKxFirstFaceOf(m_face, m_face->GetModelerBody()))
    return {};
  return ReportLost(m_face, this, context, kSource);
}

BLxResult PKxASideSinkerConstraint::Compute(GYxComputeContext*)
{
  PropagateHealthToSelf();
  OzeRef<GYxPart> const part = GYxPart::Of(*this);
  auto const settings = PKxUtil::GetMetalBendSettings(part);
  if (!settings)
    return BLxResultCode{tjx::code::kNothing};
  auto* const application =
      Oze::StaticInterfaceSet()->Find<IFxFlatPatternUtil>(BLxGuidForIFxFlatPatternUtil());
  bool const swapped = application && application->AreSidesSwapped(part);

  std::set<TJxBODY> marked;
  for (OzeRef<GYxMatchedFace> const& aSide : settings->Get_ASide_Faces()) {
    std::vector<TJxFACE> faces;
    if (aSide)
      aSide->GetFace(faces);
    for (TJxFACE const& face : faces) {
      if (marked.contains(tjx::get_body(face)))
        continue;
      std::vector<TJxFACE> const skin = SkinOf(face, settings->GetThickness(), swapped);
      MarkASide(skin, aSide->GetNodeId());
      if (!skin.empty())
        marked.insert(tjx::get_body(face));
    }
  }
  return {};
}

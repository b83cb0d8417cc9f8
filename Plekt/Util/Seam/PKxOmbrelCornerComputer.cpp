/*
 * Builds a corner in which the two main plates are joined through two further plates and three
 * bends. LinkPlates walks the path from both main plates inwards and stores the inner plates and
 * the middle bend, which the later steps rely on. Compute lists the middle corner first, then the
 * gaps, the extended faces and the outer bends, and leaves draining the middle bend to the end.
 * Outside overlap corners, the bend steps also put relief marks on the new edges.
 */
#include "Plekt/Util/Seam/PKxOmbrelCornerComputer.h"

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"

bool PKxOmbrelCornerComputer::LinkPlates(std::vector<TJxFACE> const& path)
{
  // The path must hold at least five faces: entry 2 is the second plate and entry 4 the fourth.
  m_secondPlate = LinkOverBend(m_dominant, path[2]);
  m_fourthPlate = LinkOverBend(m_submissive, path[4]);
  if (!m_secondPlate || !m_fourthPlate)
    return false;
  // This needs both inner plates, as the bend is sought from one to the other.
  m_middleBend =
      LinkBend(*m_secondPlate, *m_fourthPlate, m_secondPlate->junctions[0]->AwayFrom(*m_secondPlate));
  FindNeighbour(m_dominant);
  FindNeighbour(m_submissive);
  return m_middleBend != nullptr;
}

BLxResult PKxOmbrelCornerComputer::Compute()
{
  return InTurn({
      [&] { return FillMiddleCorner(); },
      [&] { return CloseFarJunctionGaps(); },
      [&] { return ExtendFaces(); },
      [&] { return BuildOuterBendDetail(m_submissive); },
      [&] { return BuildOuterBendDetail(m_dominant); },
      [&] { return BuildNeighbourDetails(); },
      [&] { return ApplyBendTransition(); },
      [&] { return KeepClearOfMiddleBend(); },
      [&] { return FillAndDrainCorner(); },
      [&] { return DrainMiddleBend(); },
  });
}

BLxResult PKxOmbrelCornerComputer::FillMiddleCorner()
{
  // Both inner plates are squared before the middle bend between them gets its end.
  return InTurn({
      [&] { return SquareCorner(*m_secondPlate); },
      [&] { return SquareCorner(*m_fourthPlate); },
      [&] { return BuildMiddleBendDetail(); },
      [&] { return Fill(tjx::get_body(m_middleBend->GetFrontFace()), {m_middleBend->extension}, {}); },
  });
}

BLxResult PKxOmbrelCornerComputer::BuildMiddleBendDetail()
{
  BLxResult const result =
      EndBendStraight(*m_middleBend, CornerPointsOf(*m_middleBend), m_dominant.GetFrontFace());
  if (m_settings.IsOverlapCorner())
    return result;
  auto const [type, radius] = m_settings.ombrelRelief;
  for (TJxEDGE const& edge : EdgesOnSkins(m_middleBend->extension, m_middleBend->GetFrontFace())) {
    tjx::set_corner_attrib(edge, type, radius, 0);
    tjx::set_ombrelcorner_attrib(edge, type, radius, 0);
  }
  return result;
}

// Under an overlap the bend ends square, and the blank shows it so.
BLxResult PKxOmbrelCornerComputer::BuildOuterBendDetail(Node& mainPlate)
{
  // The bend that leads on to the other main plate is at index 1.
  Node& bend = *Neighbour(mainPlate, 1);
  TJxFACE const facing = Neighbour(Opposite(mainPlate), 1)->GetFrontFace();
  if (m_settings.IsOverlapCorner())
    return EndBendStraight(bend, AlignedCornerPointsOf(bend), facing);

  BLxResult const result = EndBendStraight(bend, CornerPointsOf(bend), facing);
  std::vector<TJxEDGE> marked = EdgesOnSkins(bend.extension, bend.GetFrontFace());
  PKxJunction const& junction = *bend.junctions[0];
  // One more edge is marked, through the thickness at the bend's first junction. It is found
  // halfway down: with a thickness of 2 the search point lies 1 below the corner point.
  marked.push_back(tjx::find_edge_at_point(
      bend.extension, junction.cornerPoint - junction.normal * (m_settings.thickness / 2),
      tjx::get_resfit()));
  for (TJxEDGE const& edge : marked)
    tjx::set_corner_attrib(edge, m_settings.ombrelRelief.type, m_settings.ombrelRelief.size, 0);
  return result;
}

// Between plates of different width the middle bend ends aslant, and may lie in a flange's way.
BLxResult PKxOmbrelCornerComputer::KeepClearOfMiddleBend() const
{
  // Either flange touching the middle bend is enough to fail.
  bool const meets =
      DetailsInterfere(m_submissive, {m_middleBend}) || DetailsInterfere(m_dominant, {m_middleBend});
  return meets ? Failure(PKxCode::kSeamRunsIntoSheet) : BLxResult();
}

BLxResult PKxOmbrelCornerComputer::DrainMiddleBend()
{
  // All three bends are handed over to be kept clear, though only the middle one is drained.
  std::vector<Node*> const bends{m_middleBend, Neighbour(m_dominant, 1), Neighbour(m_submissive, 1)};
  auto const drain = [&] { return Drain(tjx::get_body(m_middleBend->GetFrontFace()), {m_middleBend}); };
  return InTurn({[&] { return KeepSkinsClear(bends, drain); }, [&] { return SettleEnd(*m_middleBend); }});
}

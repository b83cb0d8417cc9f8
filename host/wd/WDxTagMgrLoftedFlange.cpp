/*
 * Names the pieces of a lofted flange from the tags of its sections. SetLoftWireTag has to run for
 * the sections before the loft reports to OnLofted, which looks their tags up.
 */
#include "host/wd/WDxTagMgrLoftedFlange.h"

#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxRecord.h"

void WDxTagMgrLoftedFlange::SetLoftWireTag(TJxWIRE const& section, std::uint32_t id)
{
  std::uint32_t count = 0;
  auto const note = [&](TJxENTITY const& entity) {
    auto const record = WDxRecord::Of(entity);
    // Edges and vertices without a record share one count, so no two of them in a section get the
    // same number.
    m_sectionTags[entity] = record ? record->tag : WDxGenTag{++count};
    m_sectionTags[entity].SetPathNumber(id);
  };
  std::ranges::for_each(tjx::get_all_edges(section), note);
  std::ranges::for_each(tjx::get_all_vertices(section), note);
}

void WDxTagMgrLoftedFlange::OnLofted(TJxENTITY const& made, TJxLoftOrigin const& origin)
{
  WDxGenTag tag;
  if (made.Is(tjx::EntityKind::Face))
    tag.SetProfileFaceTag(origin.number);
  else
    tag.SetProfileEdgeTag(origin.number);
  tag.SetPathNumber(origin.role);

  WDxRecord record(m_feature, tag);
  // A piece between the sections is named by the two entities it comes from; those at the start
  // and end go by number and role alone.
  if (origin.role != TJxLoftOrigin::Start && origin.role != TJxLoftOrigin::End)
    record.place = "@" + m_sectionTags[origin.first].Text() + "@" + m_sectionTags[origin.second].Text();
  if (origin.role == TJxLoftOrigin::Bend)
    record.AddModifier(m_bend.FeatureTag());
  record.AttachTo(made);
}

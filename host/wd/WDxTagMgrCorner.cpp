/*
 * Writes the names of corner faces straight onto them instead of waiting for an operator's
 * reports. A detail face is named by the faces at its two entities, a tool's face by the model
 * face it goes on with, and where a face has to answer to two names, one record is merged into the
 * other.
 */
#include "host/wd/WDxTagMgrCorner.h"

#include <algorithm>

#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxRecord.h"

namespace {

std::string PlaceAt(TJxENTITY const& entity)
{
  WDxName::Content name{WDxName::Face};
  for (TJxFACE const& face : tjx::get_all_faces(entity)) {
    if (auto const record = WDxRecord::Of(face))
      name.keys.push_back(record->Key());
  }
  // The order in which the faces are listed must not change the name.
  std::ranges::sort(name.keys);
  return WDxPlaceOf(WDxName(std::move(name)).Id());
}

}  // namespace

void WDxTagMgrCorner::TagCornerDetailFace(TJxFACE const& face, TJxENTITY const& first,
                                          TJxENTITY const& second) const
{
  WDxGenTag tag;
  tag.SetLateralFaceTag(0, 0);
  tag.SetSMFCorner();
  WDxRecord record = NewRecord(face, tag);
  record.place += PlaceAt(first) + PlaceAt(second);
  record.AttachTo(face);
}

void WDxTagMgrCorner::TagFlangeModifiedFace(TJxFACE const& face, TJxFACE const& modelFace) const
{
  auto const model = WDxRecord::Of(modelFace);
  if (!model)
    return;
  // Works on a copy, so the model face's own record doesn't list the corner.
  WDxRecord record = *model;
  record.AddModifier(m_feature.FeatureTag(), true);
  record.AttachTo(face);
}

void WDxTagMgrCorner::StandIn(TJxFACE const& face, TJxFACE const& modelFace)
{
  auto const own = WDxRecord::Of(face), model = WDxRecord::Of(modelFace);
  // Equal keys are left alone: the face already answers to that name.
  if (own && model && own->Key() != model->Key())
    tjx::set_attrib(face, WDxRecord::Type(), own->Merged(*model));
}

void WDxTagMgrCorner::TakeOver(TJxFACE const& face, TJxFACE const& detail)
{
  auto const old = WDxRecord::Of(face), record = WDxRecord::Of(detail);
  // The reverse of StandIn: the detail's record leads and the old one is merged into it.
  if (old && record && old->Key() != record->Key())
    tjx::set_attrib(face, WDxRecord::Type(), record->Merged(*old));
}

bool WDxTagMgrCorner::IsCornerFace(TJxFACE const& face)
{
  auto const record = WDxRecord::Of(face);
  return record && (record->tag.Has(WDxGenTag::kCorner) || record->tag.Has(WDxGenTag::kCornerRelief));
}

/*
 * Names the faces of a cutting tool by a tag and by the sheet's face that they lie under. Tag puts
 * that face's key into the place, behind a prefix by which GetCutXBendRimFaceData later knows the
 * walls again. RenumberRimFaces rewrites the numbers both in the tag and in the merged keys, so
 * that the further names of a face stay in step with its own.
 */
#include "host/wd/WDxTagMgrCut.h"

#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxRecord.h"

namespace {

constexpr char kAcrossBends[] = "/across";

// How it stands in a key.
std::string RimText(WDxCutXBendNameUtil::Numbers const& numbers)
{
  // The colon before and the prefix after the tag's text keep a search from matching part of a
  // longer number.
  WDxGenTag tag;
  tag.SetLateralFaceTag(numbers.first, numbers.second);
  return ":" + tag.Text() + kAcrossBends;
}

}  // namespace

// By the reference's key alone: what else is cut into that face must not rename the cut. On a further piece
// of a wall it answers to the name after the first as well, which it had until a notch parted that.
void WDxTagMgrCutXBend::Tag(TJxFACE const& face, WDxGenTag const& tag, TJxENTITY const& reference) const
{
  WDxRecord record = NewRecord(face, tag);
  record.place = kAcrossBends;
  if (auto const under = WDxRecord::Of(reference)) {
    auto const placeUnder = [](std::string const& key) {
      return kAcrossBends + WDxPlaceOf(WDxName({WDxName::Face, {key}}).Id());
    };
    if (std::string const first = m_sheet.KeyOnFirstPiece(under->Key()); first != under->Key()) {
      record.place = placeUnder(first);
      // Attached under the first piece's name just to read that key back; the attachment at the
      // end puts the final record in its place, with this key as a merged one.
      record.AttachTo(face);
      record.mergedKeys = {WDxRecord::Of(face)->Key()};
    }
    record.place = placeUnder(under->Key());
  }
  record.AttachTo(face);
}

void WDxTagMgrCutXBend::TagCappingFace(TJxFACE const& face, bool againstDirection,
                                       TJxFACE const& reference) const
{
  WDxGenTag tag;
  if (againstDirection)
    tag.SetBackFaceTag(0);
  else
    tag.SetProfileFaceTag(0);
  Tag(face, tag, reference);
}

void WDxTagMgrCutXBend::TagRimFace(TJxFACE const& face, TJxENTITY const& reference, std::uint32_t first,
                                   std::uint32_t second) const
{
  WDxGenTag tag;
  tag.SetLateralFaceTag(first, second);
  Tag(face, tag, reference);
}

bool WDxCutXBendNameUtil::GetCutXBendRimFaceData(TJxFACE const& face, std::uint32_t& first,
                                                 std::uint32_t& second)
{
  auto const record = WDxRecord::Of(face);
  // The prefix leaves out faces named in other ways, the lateral flag the caps, which share the
  // prefix. On false the outputs stay as they were.
  if (!record || !record->place.starts_with(kAcrossBends) || !record->tag.Has(WDxGenTag::kLateral))
    return false;
  first = record->tag.first;
  second = record->tag.second;
  return true;
}

void WDxCutXBendNameUtil::RenumberRimFaces(TJxBODY const& tool, std::map<Numbers, Numbers> const& numbers)
{
  for (TJxFACE const& face : tjx::get_all_faces(tool)) {
    Numbers own;
    auto const renamed =
        GetCutXBendRimFaceData(face, own.first, own.second) ? numbers.find(own) : numbers.end();
    WDxRecord::Edit(face, [&](WDxRecord& record) {
      if (renamed != numbers.end())
        record.tag.SetLateralFaceTag(renamed->second.first, renamed->second.second);
      for (std::string& key : record.mergedKeys)
        for (auto const& [from, to] : numbers)
          if (std::size_t const place = key.find(RimText(from)); place != std::string::npos) {
            // One replacement per key: with (1, 2) going to (3, 4) and (3, 4) to (5, 6), carrying
            // on would turn (1, 2) into (5, 6).
            key.replace(place, RimText(from).size(), RimText(to));
            break;
          }
    });
  }
}

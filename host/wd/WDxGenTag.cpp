#include "host/wd/WDxGenTag.h"

#include "host/oze/OzeFields.h"

namespace {

// Stored names are made of these words: they must never change.
constexpr std::pair<WDxGenTag::Flag, char const*> kFlagWords[] = {
    {WDxGenTag::kSheetMetal, "sm"},     {WDxGenTag::kVertex, "vertex"},
    {WDxGenTag::kEdge, "edge"},         {WDxGenTag::kFace, "face"},
    {WDxGenTag::kLateral, "side"},      {WDxGenTag::kFront, "front"},
    {WDxGenTag::kBack, "back"},         {WDxGenTag::kFrontVertex, "onfront"},
    {WDxGenTag::kBackVertex, "onback"}, {WDxGenTag::kAcrossSheet, "across"},
    {WDxGenTag::kNear, "near"},         {WDxGenTag::kFar, "far"},
    {WDxGenTag::kStart, "start"},       {WDxGenTag::kEnd, "end"},
    {WDxGenTag::kBend, "bend"},         {WDxGenTag::kBendEnd, "bendend"},
    {WDxGenTag::kCorner, "corner"},     {WDxGenTag::kCornerRelief, "relief"},
};

}  // namespace

void WDxGenTag::SetProfileFaceTag(std::uint32_t number)
{
  *this = {number, 0, kFace | kFront};
}
void WDxGenTag::SetBackFaceTag(std::uint32_t number)
{
  *this = {number, 0, kFace | kBack};
}
void WDxGenTag::SetLateralFaceTag(std::uint32_t profile, std::uint32_t path)
{
  *this = {profile, path, kFace | kLateral};
}
void WDxGenTag::SetProfileEdgeTag(std::uint32_t number)
{
  *this = {number, 0, kEdge};
}
void WDxGenTag::SetProfileVertexTag(std::uint32_t number)
{
  *this = {number, 0, kVertex};
}
void WDxGenTag::SetBackVertexTag(std::uint32_t profile, std::uint32_t path)
{
  *this = {profile, path, kVertex | kBack};
}
void WDxGenTag::SetSMFFrontVertex(std::uint32_t profile, std::uint32_t path)
{
  *this = {profile, path, kSheetMetal | kVertex | kFrontVertex};
}
void WDxGenTag::SetSMFBackVertex(std::uint32_t profile, std::uint32_t path)
{
  *this = {profile, path, kSheetMetal | kVertex | kBackVertex};
}
void WDxGenTag::SetSMFFrontEdge(std::uint32_t profile, std::uint32_t path)
{
  *this = {profile, path, kSheetMetal | kEdge | kFront};
}
void WDxGenTag::SetSMFBackEdge(std::uint32_t profile, std::uint32_t path)
{
  *this = {profile, path, kSheetMetal | kEdge | kBack};
}
void WDxGenTag::SetSMFNearEdge(std::uint32_t profile, std::uint32_t path)
{
  *this = {profile, path, kSheetMetal | kEdge | kAcrossSheet | kNear};
}
void WDxGenTag::SetSMFFarEdge(std::uint32_t profile, std::uint32_t path)
{
  *this = {profile, path, kSheetMetal | kEdge | kAcrossSheet | kFar};
}
void WDxGenTag::SetSMFStartEdge(std::uint32_t profile, std::uint32_t path)
{
  *this = {profile, path, kSheetMetal | kEdge | kStart};
}
void WDxGenTag::SetSMFEndEdge(std::uint32_t profile, std::uint32_t path)
{
  *this = {profile, path, kSheetMetal | kEdge | kEnd};
}

std::string WDxGenTag::Text() const
{
  std::string text;
  std::uint32_t unworded = flags;
  for (auto const& [flag, word] : kFlagWords) {
    if (!Has(flag))
      continue;
    text += text.empty() ? "" : ",";
    text += word;
    unworded &= ~flag;
  }
  if (unworded != 0)
    text += "," + std::to_string(unworded);
  return text + "(" + std::to_string(first) + "." + std::to_string(second) + ")";
}

void OzeSaveData(WDxGenTag const& tag, OzeStream& stream)
{
  stream.Write(std::array{tag.first, tag.second, tag.flags});
}

void OzeLoadData(WDxGenTag& tag, OzeStream& stream)
{
  OzeFields{stream}(tag.first, tag.second, tag.flags);
}

// The names of the faces that cuts leave.
#pragma once

#include <map>
#include <utility>

#include "host/wd/WDxNameIndex.h"
#include "host/wd/WDxTagMgr.h"

// Names the pieces of a tool that follows the sheet across its bends, each after the face of the sheet that
// it lies under.
class WDxTagMgrCutXBend : public WDxTagMgr {
public:
  // `sheet`: its body. It must outlive this.
  WDxTagMgrCutXBend(WDxFeatureIdentifier const& feature, WDxNameIndex const& sheet)
      : WDxTagMgr(WDxScope::kFlange, feature), m_sheet(sheet)
  {
  }

  // `againstDirection`: the cap at the bottom of the cut.
  void TagCappingFace(TJxFACE const& face, bool againstDirection, TJxFACE const& reference) const;
  void TagRimFace(TJxFACE const& face, TJxENTITY const& reference, std::uint32_t first,
                  std::uint32_t second) const;

private:
  void Tag(TJxFACE const& face, WDxGenTag const& tag, TJxENTITY const& reference) const;

  WDxNameIndex const& m_sheet;
};

// Tells apart the two square walls that one slanted wall may leave.
class WDxTagMgrCutNormal : public WDxTagMgr {
public:
  explicit WDxTagMgrCutNormal(WDxFeatureIdentifier const& feature) : WDxTagMgr(WDxScope::kFlange, feature) {}
};

struct WDxCutXBendNameUtil {
  // The numbers that TagRimFace was given; false for any other face.
  static bool GetCutXBendRimFaceData(TJxFACE const& face, std::uint32_t& first, std::uint32_t& second);

  using Numbers = std::pair<std::uint32_t, std::uint32_t>;
  // A wall that no sketch curve has made goes by the last named one before it. Stored names hold these
  // numbers.
  static Numbers NumbersAfter(Numbers const& named) { return {named.second + 500, named.first + 25}; }
  // For a copy that stands for another outline: the numbers there, by those that TagRimFace was given.
  static void RenumberRimFaces(TJxBODY const& tool, std::map<Numbers, Numbers> const& numbers);
};

#pragma once

#include "host/wd/WDxBendConnectionStateData.h"
#include "host/wd/WDxTagMgr.h"

// Names a flange that is thickened and folded from its flat blank, and the tools cut at its sides. The skin
// that the blank itself becomes is the front, the other one the back. All faces belong to `flange`; those
// at its bends and corner reliefs list `bend` or `corner` as a modifier.
class WDxTagMgrFlangeExtrude : public WDxTagMgr {
public:
  WDxTagMgrFlangeExtrude(TJxTaggingScope scope, WDxFeatureIdentifier const& flange,
                         WDxFeatureIdentifier const& corner, WDxFeatureIdentifier const& bend,
                         WDxBendConnectionStateData const& connection);

  // Adds the end of the model edge at which a side tool stands to the names.
  void SetEmbeddedName(TJxVERTEX const& vertex);

  // Takes the roles below off a body, so that the walls that it leaves as a cutting tool don't pass for a
  // flange.
  static void ResetSheetMetalEnumFlags(TJxBODY const& body);

  static bool IsFlangeFace(TJxFACE const& face);
  static bool IsFrontFace(TJxFACE const& face);
  static bool IsBackFace(TJxFACE const& face);
  // A curved skin of a bend, or the side face that ends it.
  static bool IsFlangeBendFace(TJxFACE const& face);
  // A plane side face that touches a bend.
  static bool IsFlangeNearBendFace(TJxFACE const& face);
  static bool IsCornerReliefFace(TJxFACE const& face);

protected:
  WDxRecord NewRecord(TJxENTITY const& made, WDxGenTag const& tag) const override;

private:
  WDxFeatureIdentifier m_corner;
  WDxFeatureIdentifier m_bend;
};

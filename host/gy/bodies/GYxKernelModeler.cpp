#include "host/gy/bodies/GYxKernelModeler.h"

#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/features/GYxToolCodes.h"
#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/building/TJxSheets.h"
#include "host/tjx/building/TJxThicken.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameIndex.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrThicken.h"

BLxResult GYxKernelModeler::ThickenBody(WDxFeatureIdentifier const& feature, GYxOperationEnumValue operation,
                                        TJxFACE const& face, double distance, TJxBODY& tool)
{
  if (BLxResult copied = tjx::make_sheet_from_face(face, tool); !copied.IsOk())
    return copied;

  // Each side of the tool is named after the face beyond its edge.
  WDxNameUtil::StripAttribs(tool);
  WDxNameIndex const index(tjx::get_body(face));
  for (TJxEDGE const& edge : tjx::get_all_edges(face)) {
    WDxGenTag tag;
    tag.SetProfileEdgeTag(index.NameOf(tjx::get_adjacent_face(edge, face)).Id().NameCookie());
    WDxNameUtil::MakeGenTagAttrib(
        tjx::find_edge_at_point(tool, tjx::edge_mid_position(edge), tjx::get_resabs()), feature, tag);
  }
  WDxTagMgrThicken names(feature);
  return TJxThicken(false, operation != kCut, &names).AsTool().compute(distance, tool);
}

BLxResult GYxKernelModeler::PerformBoolean(GYxOperationEnumValue operation, TJxBODY const& tool,
                                           TJxBODY const& blank, bool& changed)
{
  changed = false;
  switch (operation) {
    case kJoin:
      return tjx::unite(tool, blank, changed);
    case kCut:
      return tjx::subtract(tool, blank, changed);
    case kIntersect:
      return tjx::intersect(tool, blank, changed);
    case kNewBody:
      break;
  }
  return BLxError(kUnknownOperation, "gy/GYxKernelModeler");
}

BLxResult GYxKernelModeler::ApplyTool(GYxOperationEnumValue operation, TJxBODY const& tool,
                                      TJxBODY const& blank)
{
  std::size_t const piecesBefore = tjx::get_all_lumps(blank).size();
  bool changed = false;
  if (BLxResult applied = PerformBoolean(operation, tool, blank, changed); !applied.IsOk())
    return applied;
  std::size_t const pieces = tjx::get_all_lumps(blank).size();
  if (pieces == 0)
    return BLxError(kNoMaterialLeft, "gy/GYxKernelModeler");
  bool const met = changed && (operation != kJoin || pieces <= piecesBefore);
  return met ? BLxResult() : BLxWarning(kBooleanHadNoEffect, "gy/GYxKernelModeler");
}

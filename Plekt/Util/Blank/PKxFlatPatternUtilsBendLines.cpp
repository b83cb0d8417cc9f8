#include <algorithm>
#include <numbers>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/features/GYxPart.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/wd/WDxNameUtil.h"

namespace {

// A wire body holds lines of one kind; another body may carry some as wires beside its faces.
void CollectLines(OzeRef<GYxPart> const& part, bool (*isWanted)(TJxEDGE const&), std::vector<TJxEDGE>& lines)
{
  if (!part)
    return;
  for (OzeRef<GYxBody> const& body : part->GetBodies()) {
    if (body->GetType() != GYxBody::kWire) {
      for (TJxWIRE const& wire : tjx::get_all_wires(body->GetModelerBody()))
        std::ranges::copy_if(tjx::get_all_edges(wire), std::back_inserter(lines), isWanted);
      continue;
    }
    std::vector<TJxEDGE> const edges = tjx::get_all_edges(body->GetModelerBody());
    if (!edges.empty() && isWanted(edges.front()))
      lines.insert(lines.end(), edges.begin(), edges.end());
  }
}

}  // namespace

bool PKxFlatPatternUtils::GetBendCenterLineData(TJxEDGE const& line, tjx::TJxBendLine& record)
{
  if (!tjx::get_bend_centerline_data(line, record))
    return false;
  // The open angle of a bend by more than half a turn is negative.
  bool const isGiven = record.angle != tjx::TJxBendLine().angle;
  if (!std::exchange(record.arcAngle, true) && isGiven)
    record.angle = std::numbers::pi - record.angle;
  return true;
}

bool PKxFlatPatternUtils::ShowsOpenAngles(OzeRef<PKxBendAngleRepType> option,
                                          PKxUserSettingsAttribute const& settings)
{
  if (option && option->GetValue() == PKxBendAngleRepType::kPartDefault)
    option = settings.GetDefaultBendRepTypeRef();
  return option && option->GetValue() == PKxBendAngleRepType::kOpenAngle;
}

void PKxFlatPatternUtils::GetBendCenterlines(OzeRef<GYxPart> const& flatPart, std::vector<TJxEDGE>& lines)
{
  CollectLines(flatPart, WDxNameUtil::IsBendCenterlineEdge, lines);
}

void PKxFlatPatternUtils::GetBendExtentEdges(OzeRef<GYxPart> const& flatPart, std::vector<TJxEDGE>& lines)
{
  CollectLines(flatPart, WDxNameUtil::IsBendExtentEdge, lines);
}

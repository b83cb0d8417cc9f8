// The oldest reliefs marked the edges of the bends beside them for the flat pattern of their time.

#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxFlatPattern.h"
#include "host/oze/OzeRoots.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr std::int32_t kMarksNoEdges = 0;  // the birthday from which a relief does so

// Both the flat pattern part and the interface must be found; if either is missing the answer is
// false and no edges are marked.
bool HasProjectionFlatPattern(GYxNode const& node)
{
  auto const flatPart = OzeCast<GYxPart>(node.GetSegment()->GetRoot(OzeRoots::kFlatPatternPart));
  auto* const flatPatterns = Oze::StaticInterfaceSet()->Find<IFxFlatPattern>(BLxGuidForIFxFlatPattern());
  return flatPart && flatPatterns && flatPatterns->IsDataMFlatPatternPart(flatPart);
}

void MarkCurvedEdgesAt(TJxVERTEX const& vertex)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(vertex)) {
    // Edges that already carry the attribute are skipped, since the same edge can be reached from
    // several vertices.
    if (!tjx::is_LinearEdge(edge) && !tjx::get_attrib(edge, tjx::get_ATTRIB_TJX_CornerEdge_TYPE()))
      tjx::set_attrib(edge, tjx::get_ATTRIB_TJX_CornerEdge_TYPE());
  }
}

}  // namespace

// With the limit at 0, only a relief with a negative birthday, such as -1, gets past the first
// test.
void PKxBendReliefState::MarkCornerEdges(TJxBODY const& body, double thickness)
{
  if (GetBirthday() >= kMarksNoEdges || !HasProjectionFlatPattern(*this))
    return;
  // Taking the points out of the member means that each is used once; a second call finds none.
  for (KyGePoint3d const& point : std::exchange(m_reliefPoints, {})) {
    TJxVERTEX const vertex = tjx::find_vertex_at_point(body, point, 10 * tjx::get_resfit());
    MarkCurvedEdgesAt(vertex);
    // A straight edge as long as the thickness leads across the sheet, so the curved edges at its
    // far end are marked as well.
    for (TJxEDGE const& edge : tjx::get_all_edges(vertex)) {
      if (tjx::is_LinearEdge(edge) && IsSameLength(tjx::edge_length(edge), thickness))
        MarkCurvedEdgesAt(tjx::get_start_vertex(edge) == vertex ? tjx::get_end_vertex(edge)
                                                                : tjx::get_start_vertex(edge));
    }
  }
}

// The pieces of a cut across bends that is older than the exact wrap. They go right through the sheet.

#include "Plekt/Util/Cut/PKxCutRegions.h"
#include "Plekt/Util/Cut/PKxCutXBendUtil.h"
#include "Plekt/Util/Cut/PKxRadialWalls.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// Builds one wall of the opening on a bend: the edge's curve is sampled, the samples are wrapped
// about the axis into a grid of points, and a face is fitted through that grid. The sampling is
// given the axis because edges along it need only a few points.
BLxResult WrapCoedgeOntoBend(TJxCOEDGE const& coedge, KyGeLine3d const& entry, PKxBendCrossing const& bend,
                             double thickness, TJxFACE& wall)
{
  KyArray<KyGePoint3d> samples;
  if (std::unique_ptr<KyGeCurve3d> const curve = tjx::make_curve3d(tjx::get_edge(coedge)))
    sample_profile_curve(*curve, bend.Axis(), samples);

  PKxRadialWalls::Rim rim;
  if (BLxResult wrapped = PKxRadialWalls::Wrap(coedge, samples, entry, bend.Axis(), rim); !wrapped.IsOk())
    return wrapped;
  return PKxCutXBendUtil::FitSheetThroughPointGrid(rim.points, bend.Axis(), bend.innerRadius, thickness,
                                                   &rim.middle, &rim.outward, wall);
}

}  // namespace

BLxResult PKxCutXBendUtil::SweepLegacy(TJxBODY const& region, TJxFACE const& plate)
{
  // The feature goes along only when tagging is on; otherwise the pointer is null.
  PKxRadialWalls::Pieces pieces{m_pieces, m_tagging ? &m_feature : nullptr, m_tagIndex};
  return pieces.AddUnder(region, tjx::plane_normal(plate) * -m_thickness);
}

BLxResult PKxCutXBendUtil::MapStripOntoBendLegacy(TJxBODY const& strip, PKxBendCrossing const& bend)
{
  KyGeLine3d entry(bend.origin, bend.along);
  TJxBODY zone;
  // Has to come before the walls are made: they are wrapped from `strip` and `entry` as this call
  // leaves them.
  BLxResult result = PKxRadialWalls::MoveToNeutralRadius(strip, bend.Axis(), entry, bend.neutralRadius);
  if (!result.KeepFirst(CopyZone(bend.face, zone)).IsOk())
    return result;

  PKxRadialWalls::Pieces pieces{m_pieces, m_tagging ? &m_feature : nullptr, m_tagIndex};
  // The callback makes the wall for a coedge it is handed, with the entry line and bend of this
  // crossing.
  return pieces.AddWithinWalls(strip, zone, [&](TJxCOEDGE const& coedge, TJxFACE& wall) {
    return WrapCoedgeOntoBend(coedge, entry, bend, m_thickness, wall);
  });
}

#include "Plekt/diagnoses/PKxCurveList.h"

#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeStream.h"
#include "host/tjx/queries/TJxEdgeQueries.h"
#include "host/tjx/queries/TJxWalk.h"

namespace {

std::unique_ptr<KyGeCurve3d> CopyOf(KyGeCurve3d const* curve)
{
  return std::unique_ptr<KyGeCurve3d>(curve ? curve->copy() : nullptr);
}

}  // namespace

PKxCurveList::PKxCurveList(std::vector<std::unique_ptr<KyGeCurve3d>>&& curves)
{
  for (auto& curve : std::exchange(curves, {}))
    Add(std::move(curve));
}

PKxCurveList::PKxCurveList(std::vector<std::unique_ptr<KyGeCurve3d>> const& curves)
{
  for (auto const& curve : curves)
    Add(CopyOf(curve.get()));
}

PKxCurveList::PKxCurveList(std::vector<KyGeCurve3d*> const& curves)
{
  for (KyGeCurve3d const* curve : curves)
    Add(CopyOf(curve));
}

PKxCurveList::PKxCurveList(std::vector<TJxEDGE> const& edges)
    : PKxCurveList(std::vector<std::vector<TJxEDGE>>(1, edges))
{
}

PKxCurveList::PKxCurveList(std::vector<std::vector<TJxEDGE>> const& edgeGroups)
{
  for (std::vector<TJxEDGE> const& group : edgeGroups) {
    for (TJxEDGE const& edge : group)
      Add(tjx::make_curve3d(edge));
  }
}

PKxCurveList::PKxCurveList(TJxBODY const& body) : PKxCurveList(tjx::get_all_edges(body)) {}

std::vector<KyGeCurve3d*> PKxCurveList::Pointers() const
{
  std::vector<KyGeCurve3d*> pointers;
  for (auto const& curve : m_curves)
    pointers.push_back(curve.get());
  return pointers;
}

void PKxCurveList::Add(std::unique_ptr<KyGeCurve3d> curve)
{
  if (curve)
    m_curves.push_back(std::move(curve));
}

void OzeSaveData(PKxCurveList const& list, OzeStream& stream)
{
  stream.WriteCount(list.m_curves.size());
  for (auto const& curve : list.m_curves)
    SaveKyGeCurve3dObject(stream, curve.get());
}

void OzeLoadData(PKxCurveList& list, OzeStream& stream)
{
  list = {};
  for (std::uint32_t left = stream.ReadCount(); left > 0; --left) {
    std::unique_ptr<KyGeCurve3d> curve(LoadKyGeCurve3dObject(stream));
    if (!curve)
      throw OzeStreamError("a curve of a diagnosis makes no sense");
    list.Add(std::move(curve));
  }
}

#include "host/gy/sketches/GYxDerivedPartUtil.h"

#include <algorithm>

#include "host/gy/core/GYxFragment.h"
#include "host/gy/sketches/GYxProfile.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxSpline2.h"
#include "host/oze/OzeNew.h"

namespace {

using Curves = std::vector<OzeRef<GYxCurve2>>;

// With empty places for those that are gone.
Curves CurvesOf(GYxLoop const& loop)
{
  Curves curves;
  for (OzeRef<GYxCurve2Traversal> const& traversal : loop.GetTraversals())
    curves.push_back(OzeCast<GYxCurve2>(traversal->GetCurve().GetGeometry()));
  return curves;
}

bool IsAlive(OzeRef<GYxCurve2> const& curve)
{
  return bool(curve);
}

// The answer is the curves of the loops that stay.
GYxNodeSet RemoveEmptyLoops(GYxProfile& profile)
{
  GYxNodeSet used;
  for (OzeRef<GYxLoop> const& loop : std::vector(profile.GetLoops())) {
    Curves const curves = loop ? CurvesOf(*loop) : Curves();
    for (OzeRef<GYxCurve2> const& curve : curves)
      used.insert(curve);
    if (std::ranges::none_of(curves, IsAlive)) {
      profile.RemoveLoop(loop);
      Oze::Delete(loop);
    }
  }
  return used;
}

}  // namespace

void GYxGeometry2::Accept(GYxSketchVisitor& visitor)
{
  visitor.VisitShape(OzeRefTo(this));
}

void GYxDerivedPartGeometryVisitor::VisitShape(OzeRef<GYxGeometry2> const& copy)
{
  if (m_source && m_source->GetMeta() == copy->GetMeta())
    copy->SetShapeValues(m_source->GetShapeValues());
}

bool GYxDerivedUtil::IsSplineCurve(OzeRef<GYxGeometry2> const& geometry)
{
  return bool(OzeCast<GYxSpline2>(geometry));
}

void GYxDerivedPartUtil::Adopt(OzeRef<GYxGeometry2> const& source, OzeRef<GYxGeometry2> const& copy,
                               GeomMapWrapper& map, Sketch into)
{
  copy->UnsetCopiedURGeometry();  // the clone of a copy brings its mark along
  copy->SetSketch(into);
  copy->SetGeomFlags(GYxGeometry2::kReference, true);
  copy->SetFlag(GYxGeometry2::kCopy);
  into->AddGeometry(copy);
  map.AddCopyAttribute(source, copy);
  map.AddMappedGeometry(source, copy);
}

void GYxDerivedPartUtil::CreateAndAddEachSpline(OzeRef<GYxGeometry2> const& source, GeomMapWrapper& map,
                                                GYxDerivedPartGeometryVisitor& visitor, Sketch into)
{
  auto const copy = OzeNew<GYxSpline2>(into, into->GetFragment(), into, std::vector<OzeRef<GYxPoint2>>(2));
  UpdateCurvePointUses(*source, *copy, map);
  Adopt(source, copy, map, into);
  visitor.Created().insert(copy);
}

void GYxDerivedPartUtil::UpdateCurvePointUses(GYxGeometry2 const& source, GYxGeometry2& copy,
                                              GeomMapWrapper const& map)
{
  GYxGeometry2::Links links = source.GetLinks();
  for (OzeRef<GYxGeometry2>& link : links)
    link = map.GetMappedGeometry(link);
  if (source.GetMeta() == copy.GetMeta())
    copy.SetLinks(links);
}

void GYxDerivedPartUtil::UpdateCurveKeyPoints(GeomMapWrapper const& map,
                                              std::vector<OzeRef<GYxGeometry2>> const& sources)
{
  for (OzeRef<GYxGeometry2> const& source : sources)
    if (OzeRef<GYxGeometry2> const copy = map.GetMappedGeometry(source); map.IsCopiedGeometry(copy))
      UpdateCurvePointUses(*source, *copy, map);
}

void GYxDerivedPartUtil::UpdateProfile(GeomMapWrapper const& map, Sketch source, Sketch copy)
{
  auto const given = source->GetFragment()->ImmediateSuccessor<GYxProfile>(source);
  auto profile = copy->GetFragment()->ImmediateSuccessor<GYxProfile>(copy);
  GYxNodeSet const used = profile ? RemoveEmptyLoops(*profile) : GYxNodeSet();
  if (!given)
    return;
  for (OzeRef<GYxLoop> const& loop : given->GetLoops()) {
    Curves curves = loop ? CurvesOf(*loop) : Curves();
    for (OzeRef<GYxCurve2>& curve : curves)
      curve = OzeCast<GYxCurve2>(map.GetMappedGeometry(curve));
    if (curves.empty() || !std::ranges::all_of(curves, IsAlive) || used.contains(curves.front()))
      continue;
    if (!profile)
      profile = GYxSketchUtil::MakeProfile(copy->GetFragment());
    profile->AddLoop(GYxSketchUtil::MakeLoop(curves));
  }
}

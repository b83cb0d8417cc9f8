#include "host/wd/WDxFeatureMarks.h"

#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeStream.h"
#include "host/tjx/entities/TJxAttrib.h"

namespace {

struct Orientation : TJxAttribData {
  explicit Orientation(std::unique_ptr<KyGeCurve3d> way) : curve(std::move(way)) {}

  Ptr Moved(KyGeMatrix3d const& motion) const override
  {
    std::unique_ptr<KyGeCurve3d> moved(curve->copy());
    moved->transformBy(motion);
    return std::make_shared<Orientation>(std::move(moved));
  }
  void Save(OzeStream& stream) const override { SaveKyGeCurve3dObject(stream, curve.get()); }
  static Ptr Load(OzeStream& stream)
  {
    std::unique_ptr<KyGeCurve3d> loaded(LoadKyGeCurve3dObject(stream));
    if (!loaded)
      throw OzeStreamError("the way of a feature makes no sense");
    return std::make_shared<Orientation>(std::move(loaded));
  }

  std::unique_ptr<KyGeCurve3d> const curve;
};

TJxAttribType const kOrientation =
    tjx::register_attrib({.name = "FeatureOrientation", .load = Orientation::Load});
TJxAttribType const kBendFlag = tjx::register_attrib({.name = "BendFlag"});

}  // namespace

void WDxFeatureMarks::SetFeatureOrientationCurve(std::vector<TJxFACE> const& faces, KyGeCurve3d const& curve)
{
  auto const mark = std::make_shared<Orientation>(std::unique_ptr<KyGeCurve3d>(curve.copy()));
  for (TJxFACE const& face : faces)
    tjx::set_attrib(face, kOrientation, mark);
}

std::unique_ptr<KyGeCurve3d> WDxFeatureMarks::GetFeatureOrientationCurve(TJxFACE const& face)
{
  auto const mark = std::static_pointer_cast<Orientation const>(tjx::get_attrib(face, kOrientation).Data());
  return std::unique_ptr<KyGeCurve3d>(mark ? mark->curve->copy() : nullptr);
}

void WDxFeatureMarks::SetBendFlag(TJxFACE const& face)
{
  tjx::set_attrib(face, kBendFlag);
}

bool WDxFeatureMarks::HasBendFlag(TJxFACE const& face)
{
  return static_cast<bool>(tjx::get_attrib(face, kBendFlag));
}

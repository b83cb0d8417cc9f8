#include "Plekt/Util/Blank/PKxTransposeSketchUtil.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxSketchUtil.h"

bool PKxTransposeSketchUtil::GetSketchAlignerFace(OzeRef<GYxPlanarSketch> const& sketch, TJxFACE& face)
{
  auto const aligner = sketch ? OzeCast<GYxFaceAligner>(GYxSketchUtil::SketchAligner(sketch)) : nullptr;
  if (!aligner)
    return false;
  face = aligner->KernelFaceInput();
  auto const settings = PKxUtil::GetMetalBendSettings(sketch->GetFragment());
  return face && settings && !PKxSheetMetalFace(face, settings->GetThickness(), true).IsSideFace();
}

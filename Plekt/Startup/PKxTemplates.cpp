// The templates of the module's features, which the host finds by their GUIDs. They register in this order.

#include "Plekt/FlatPattern/Cosmetic/PKxCosmeticHitLines.h"
#include "Plekt/FlatPattern/PKxFlatPatternTemplate.h"
#include "Plekt/FlatPattern/Projection/PKxExtrusion.h"
#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Contour/PKxContourRoll.h"
#include "Plekt/Main/Corner/PKxCornerBlends.h"
#include "Plekt/Main/Corner/PKxFlangeCorner.h"
#include "Plekt/Main/Cut/PKxCut.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Fold/PKxFold.h"
#include "Plekt/Main/Hem/PKxHem.h"
#include "Plekt/Main/LoftedFlange/PKxLoftedFlange.h"
#include "Plekt/Main/Rip/PKxRip.h"
#include "Plekt/Main/Seam/PKxCornerSeam.h"
#include "Plekt/Main/Unfold/PKxUnBend.h"
#include "host/gy/features/GYxPrimitiveTemplate.h"
#include "host/gy/features/GYxTemplateFactory.h"

namespace {

GYxTemplateFactory factories[] = {
    {PKxExtrusion::g_guid, PKxExtrusion::kDisplayName, CreateFlatPatternExtrusionTemplate},
    {PKxFlatPatternTemplate::g_guid, PKxFlatPatternTemplate::kDisplayName, CreateFlatPatternTemplate},
    {PKxBend::g_guid, PKxBend::kDisplayName, CreateBendPrimitiveTemplate},
    {PKxCornerSeam::g_guid, PKxCornerSeam::kDisplayName, CornerPrimitiveCreator},
    {PKxFlangeCorner::g_guid, PKxFlangeCorner::kDisplayName, CreateFlangeCornerTemplate},
    {PKxHem::g_guid, PKxHem::kDisplayName, PKxHem::CreateTemplate},
    {PKxCornerChamfer::g_guid, PKxCornerChamfer::kDisplayName, CornerChamferPrimitiveCreator},
    {PKxContourRoll::g_guid, PKxContourRoll::kDisplayName, PKxContourRoll::CreateTemplate},
    {PKxCosmeticHitLines::g_guid, PKxCosmeticHitLines::kDisplayName, CosmeticHitLinesPrimitiveCreator},
    {PKxCut::g_guid, PKxCut::kDisplayName, CreateCutTemplate},
    {PKxCornerRound::g_guid, PKxCornerRound::kDisplayName, CornerRoundPrimitiveCreator},
    {PKxFold::g_guid, PKxFold::kDisplayName, PKxFold::CreateTemplate},
    {PKxLoftedFlange::g_guid, PKxLoftedFlange::kDisplayName, PKxLoftedFlange::CreateTemplate},
    {PKxRefold::g_guid, PKxRefold::kDisplayName, CreateRefoldTemplate},
    {PKxRip::g_guid, PKxRip::kDisplayName, CreateRipTemplate},
    {PKxUnBend::g_guid, PKxUnBend::kDisplayName, CreateUnBendTemplate},
    {PKxPlate::g_guid, PKxPlate::kDisplayName, CreatePlateTemplate},
};

}  // namespace

#include "host/gy/documents/GYxDocumentUtil.h"

#include <stdexcept>

#include "host/gy/features/GYxPart.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/noq/SMxGroupNode.h"
#include "host/oze/OzeRoots.h"
#include "host/qh/QHxPropertyManager.h"
#include "host/qh/QHxStylesManager.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"

std::unique_ptr<OzeDatabase> GYxDocumentUtil::NewPartDocument(std::wstring const& partName,
                                                              GYxUnit const& length)
{
  auto document = std::make_unique<OzeDatabase>();
  if (!GYxUnitManager::Of(*document)->SetUnits(length, GYxUnit::Symbol::kDegree))
    throw std::invalid_argument("a document's unit of length must be a length");
  QHxPropertyManager::Of(*document);
  QHxLocalStylesManager::Of(*document);

  OzeSegment* const brep = document->MakeSegment(OzeDatabase::kBrepSegment);
  brep->SetRoot(0, OzeNew<OzeKernelEntityContainer>(brep));
  OzeSegment* const graphics = document->MakeSegment(OzeDatabase::kGraphicsSegment);
  graphics->SetRoot(0, OzeNew<SMxGroupNode>(graphics));

  OzeSegment* const main = document->GetMainSegment();
  main->SetRoot(OzeRoots::kPart, OzeNew<GYxPart>(main, partName, brep));
  return document;
}

OzeRef<GYxPart> GYxDocumentUtil::PartOf(OzeDatabase const& document)
{
  return OzeCast<GYxPart>(document.GetMainSegment()->GetRoot(OzeRoots::kPart));
}

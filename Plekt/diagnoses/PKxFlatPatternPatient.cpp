#include "Plekt/diagnoses/PKxFlatPatternPatient.h"

#include "host/oze/OzeVMeta.h"

PKxFlatPatternPatient const* PKxFlatPatternPatient::Of(OzeRefBase const& patient)
{
  return dynamic_cast<PKxFlatPatternPatient const*>(patient.GetTarget());
}

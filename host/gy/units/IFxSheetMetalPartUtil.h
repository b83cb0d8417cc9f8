#pragma once

#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"

class GYxComputeContext;
class GYxDerivedPart;
class GYxFragment;
class GYxScalar;

// Static interface, implemented by the sheet-metal module. Equations ask it before they evaluate.
class IFxSheetMetalPartUtil : public IFxStaticInterface {
public:
  // For a parameter of a feature whose body has a rule style of its own: the fragment that holds that body's
  // versions of the document variables which the parameter names. Else empty. The context may be null.
  virtual OzeRef<GYxFragment> CopyParameterToRuleState(OzeRef<GYxScalar> parameter, GYxComputeContext*) = 0;
  // It computes in this run, so its bodies are to get the rule styles of their sources.
  virtual void RegisterDerivedPart(GYxComputeContext*, OzeRef<GYxDerivedPart>) = 0;
};

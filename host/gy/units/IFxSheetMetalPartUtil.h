#pragma once

#include <string>

#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"

class GYxBody;
class GYxComputeContext;
class GYxDerivedPart;
class GYxFragment;
class GYxNode;
class GYxNodeSet;
class GYxPart;
class GYxScalar;

// Static interface, implemented by the sheet-metal module: its settings and rule styles, for a host that
// doesn't know its classes. Nothing fails: what is missing answers false, empty or nothing.
class IFxSheetMetalPartUtil : public IFxStaticInterface {
public:
  // The node that stands for the part's sheet-metal settings in the graph.
  virtual bool IsSettingsConstraint(OzeRef<GYxNode> node) = 0;
  // It computes in this run, so its bodies are to get the rule styles of their sources.
  virtual void RegisterDerivedPart(GYxComputeContext*, OzeRef<GYxDerivedPart>) = 0;
  // The run gets what keeps the parameters of bodies with rules of their own fresh.
  virtual void EnsureParameterComputeAttribute(GYxComputeContext*, OzeRef<GYxPart> part) = 0;
  virtual bool HasSheetMetalSettings(OzeRef<GYxPart> part) = 0;
  // For a parameter of a feature whose body has a rule style of its own: the fragment that holds that body's
  // versions of the document variables which the parameter names. Else empty. The context may be null.
  // Equations ask it before they evaluate.
  virtual OzeRef<GYxFragment> CopyParameterToRuleState(OzeRef<GYxScalar> parameter, GYxComputeContext*) = 0;
  // Adds to the set what else follows the reals in it, and those that they drive: parameters of features
  // whose rule style names such a real too.
  virtual void AddRuleStyleDependencies(OzeRef<GYxFragment> fragment, GYxNodeSet& nodes) = 0;
  // Deletes what ties the body to rules of its own, with the thickness that its features take. So it is for a
  // body that goes; one that stays is given an empty style.
  virtual void RemoveRuleStyleOverride(OzeRef<GYxNode> body) = 0;
  // Of the rule style in force for the body, the part's included; empty without one.
  virtual void GetBodySheetMetalStyleName(std::wstring& name, OzeRef<GYxBody> body) = 0;
};

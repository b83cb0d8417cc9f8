/*
 * Declares the questions and commands through which other code reaches the flat pattern without
 * knowing the sheet-metal types. It covers recognising parts and nodes, finding the pattern's
 * data, the export settings and the state of health. All methods are pure virtual, so an
 * implementation must supply the whole set.
 */
#pragma once

#include <string>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"

class GYxAttribute;
class GYxComponent;
class GYxDirectedConstraint;
class GYxFragment;
class GYxNode;
class GYxPart;
class OzeKernelEntityContainer;
class OzeSegment;
class SMxGroupNode;

// Interface of a document, implemented by the sheet-metal module: how everybody finds the flat pattern. Parts
// and nodes answer it through their document.
class IFxFlatPattern : public IFxInterface {
public:
  virtual bool IsQRNFlatPatternPart(OzeRef<GYxComponent> component) = 0;
  virtual bool IsDataMFlatPatternPart(OzeRef<GYxComponent> component) = 0;
  virtual bool IsFlatPatternPart(OzeRef<GYxFragment> fragment) = 0;
  virtual bool IsFlatPatternPart(OzeRef<GYxComponent> component) = 0;

  virtual OzeRef<SMxGroupNode> GetFlatPatternSceneRoot() = 0;
  // Segments come back as plain pointers, unlike the counted references around them, so the type
  // does not keep a segment alive for the caller.
  virtual OzeSegment* GetGraphicsSegment(OzeRef<GYxPart> part) = 0;
  virtual OzeSegment* GetBREPSegment(OzeRef<GYxFragment> fragment) = 0;
  virtual OzeSegment* GetBREPSegment(OzeRef<GYxPart> part) = 0;
  virtual OzeRef<OzeKernelEntityContainer> GetFlatPatternContainer(OzeRef<GYxPart> part) = 0;
  virtual OzeRef<GYxDirectedConstraint> GetComputingConstraint(OzeRef<GYxPart> part) = 0;

  // The export flag and layer settings take no part, so they belong to the object as a whole. The
  // getter takes its two lists in the same order as the setter.
  virtual bool IsFlatPatternExport() = 0;
  virtual void SetFlatPatternExport(bool exporting) = 0;
  virtual void SetFlatPatternExportLayerSettings(std::vector<std::wstring> const& first,
                                                 std::vector<std::wstring> const& second) = 0;
  virtual void GetFlatPatternExportLayerSettings(std::vector<std::wstring>& first,
                                                 std::vector<std::wstring>& second) = 0;

  virtual bool IsPKxQRNFlatPattern(OzeRef<GYxNode> node) = 0;
  virtual bool IsPKxQRNFlatPatternAligner(OzeRef<GYxNode> node) = 0;
  virtual bool IsPKxOppositeFace(OzeRef<GYxNode> node) = 0;
  virtual bool IsFlatPatternAttribute(OzeRef<GYxAttribute> attribute) = 0;
  virtual bool IsPKxFlatPatternProj(OzeRef<GYxNode> node) = 0;
  virtual bool IsFacePosConstraint(OzeRef<GYxNode> node) = 0;

  // One query faces three setters: a caller can tell healthy from not healthy, but not sick from
  // comatose.
  virtual bool IsFlatPatternHealthy(OzeRef<GYxPart> part) = 0;
  virtual void SetFlatPatternHealthy(OzeRef<GYxPart> part) = 0;
  virtual void SetFlatPatternSick(OzeRef<GYxPart> part) = 0;
  virtual void SetFlatPatternComatose(OzeRef<GYxPart> part) = 0;
  virtual bool IsFlatPatternOutOfDate(OzeRef<GYxPart> part) = 0;
  // Only sets the mark; this interface has no call that takes it back.
  virtual void SetFlatPatternOutOfDate(OzeRef<GYxPart> part) = 0;
};

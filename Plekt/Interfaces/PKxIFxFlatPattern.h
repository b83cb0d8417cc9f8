#pragma once

#include "host/gy/interfaces/IFxFlatPattern.h"
#include "host/oze/OzeInterface.h"

// Every document has one. Nothing of it is stored and nothing fails: what is missing is false, null or empty.
// The health of a flat pattern is asked and set at its flat-pattern part.
class PKxIFxFlatPattern : public OzePerDocument<IFxFlatPattern> {
public:
  PKxIFxFlatPattern() : OzePerDocument(BLxGuidForIFxFlatPattern()) {}

  bool IsQRNFlatPatternPart(OzeRef<GYxComponent>) override;
  bool IsDataMFlatPatternPart(OzeRef<GYxComponent>) override;
  bool IsFlatPatternPart(OzeRef<GYxFragment>) override;
  bool IsFlatPatternPart(OzeRef<GYxComponent>) override;

  OzeRef<SMxGroupNode> GetFlatPatternSceneRoot() override;
  // These two only for a flat-pattern part.
  OzeSegment* GetGraphicsSegment(OzeRef<GYxPart>) override;
  OzeSegment* GetBREPSegment(OzeRef<GYxFragment>) override;
  // These two for any part.
  OzeSegment* GetBREPSegment(OzeRef<GYxPart>) override;
  OzeRef<OzeKernelEntityContainer> GetFlatPatternContainer(OzeRef<GYxPart>) override;
  OzeRef<GYxDirectedConstraint> GetComputingConstraint(OzeRef<GYxPart>) override;

  bool IsFlatPatternExport() override { return m_exporting; }
  void SetFlatPatternExport(bool exporting) override { m_exporting = exporting; }
  // The lists are parallel: two of different lengths are ignored.
  void SetFlatPatternExportLayerSettings(std::vector<std::wstring> const& first,
                                         std::vector<std::wstring> const& second) override;
  void GetFlatPatternExportLayerSettings(std::vector<std::wstring>& first,
                                         std::vector<std::wstring>& second) override;

  bool IsPKxQRNFlatPattern(OzeRef<GYxNode>) override;
  bool IsPKxQRNFlatPatternAligner(OzeRef<GYxNode>) override;
  bool IsPKxOppositeFace(OzeRef<GYxNode>) override;
  bool IsFlatPatternAttribute(OzeRef<GYxAttribute>) override;
  bool IsPKxFlatPatternProj(OzeRef<GYxNode>) override;
  bool IsFacePosConstraint(OzeRef<GYxNode>) override;

  bool IsFlatPatternHealthy(OzeRef<GYxPart>) override;
  void SetFlatPatternHealthy(OzeRef<GYxPart>) override;
  void SetFlatPatternSick(OzeRef<GYxPart>) override;
  void SetFlatPatternComatose(OzeRef<GYxPart>) override;
  bool IsFlatPatternOutOfDate(OzeRef<GYxPart>) override;
  void SetFlatPatternOutOfDate(OzeRef<GYxPart>) override;

private:
  bool m_exporting = false;
  std::vector<std::wstring> m_firstLayerSettings;
  std::vector<std::wstring> m_secondLayerSettings;
};

// The cut across bends of release 4, by which the cuts of its documents are still computed. It differs from
// PKxCutXBendUtil so:
//
// - It walks from plate to plate, so it crosses no two bends that follow each other without one.
// - It always goes through the sheet, and the walls on bends are fitted through 25 points.
// - A bend without a flat length is not crossed. A step that fails ends the walk of its outline alone, and is
//   answered only when there is no tool at all.
#pragma once

#include <set>
#include <vector>

#include "Plekt/Util/Cut/PKxRadialWalls.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/oze/OzeRef.h"

class PKxBendExtentInfo_R4;
class PKxCutOutline;
class PKxUserSettingsAttribute;

struct PKxCutXBendWorkItem_R4 {
  TJxFACE face;
  KyGeMatrix3d carry{};  // takes the outline into its plane
};

class PKxCutXBendUtil_R4 {
public:
  PKxCutXBendUtil_R4(WDxFeatureIdentifier feature, double thickness)
      : m_feature(std::move(feature)), m_thickness(thickness)
  {
  }

  void SetProfiles(std::vector<TJxBODY> profiles) { m_profiles = std::move(profiles); }
  void SetStartFace(TJxFACE const& face) { m_startFace = face; }
  void SetSettings(OzeRef<PKxUserSettingsAttribute> const& settings) { m_settings = settings; }

  // The tool is empty when the outlines miss the sheet.
  BLxResult Compute(TJxBODY& tool);

private:
  BLxResult Walk(TJxBODY const& profile);
  BLxResult CutFace(PKxCutOutline const& outline, PKxCutXBendWorkItem_R4 const& item);
  BLxResult CutBend(PKxCutOutline const& outline, PKxCutXBendWorkItem_R4 const& item,
                    PKxBendExtentInfo_R4 const& bend);
  BLxResult WrapProfileOntoBend(TJxBODY const& strip, PKxBendExtentInfo_R4 const& bend, KyGeLine3d tangent);
  PKxRadialWalls::Pieces Pieces() { return {m_pieces, &m_feature, m_tagIndex}; }

  WDxFeatureIdentifier m_feature;
  double m_thickness;
  std::vector<TJxBODY> m_profiles;
  TJxFACE m_startFace;
  OzeRef<PKxUserSettingsAttribute> m_settings;

  std::vector<PKxCutXBendWorkItem_R4> m_workList;
  std::set<TJxFACE> m_visited;
  std::vector<TJxBODY> m_pieces;
  std::uint32_t m_tagIndex = 0;
};

#pragma once

#include "host/tjx/entities/TJxTagManager.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "host/wd/WDxGenTag.h"
#include "host/wd/WDxName.h"

struct WDxRecord;

// What is being built. It decides the roles of the new faces and keeps the names of a feature's different
// tool bodies apart.
namespace WDxScope {
inline constexpr TJxTaggingScope kSweep = 1;
inline constexpr TJxTaggingScope kFlange = 2;  // also the unfolder
inline constexpr TJxTaggingScope kThicken = 6;
inline constexpr TJxTaggingScope kBendBody = 18;
inline constexpr TJxTaggingScope kPlainBend = 19;
inline constexpr TJxTaggingScope kTrimWithWaste = 20;
inline constexpr TJxTaggingScope kTrimAtPoint = 21;
inline constexpr TJxTaggingScope kReliefBody = 22;
inline constexpr TJxTaggingScope kTrimExtension = 23;
inline constexpr TJxTaggingScope kContourFlangeBend = 24;
inline constexpr TJxTaggingScope kReliefEdgeBody = 25;
inline constexpr TJxTaggingScope kFlatCornerRelief = 26;
inline constexpr TJxTaggingScope kFlatTransition = 27;
inline constexpr TJxTaggingScope kFlatBendRelief = 28;
inline constexpr TJxTaggingScope kFlangePlate = 29;
inline constexpr TJxTaggingScope kSingleEdgeFlangeBend = 30;
inline constexpr TJxTaggingScope kFlatLoftedNotch = 32;
}  // namespace WDxScope

// Names what a kernel operator makes, from the entity that it is made from:
//
//   side face of an edge tagged (n, p)    SetLateralFaceTag(p, n), with the edge's kind and marks
//   start cap, end cap                    SetProfileFaceTag, SetBackFaceTag
//   edges and vertices of the start cap   keep their tags; those of the end cap add the back mark
//   successor                             the record of what it replaces
//
// The classes derived from it differ in their scope and in what they know about the feature.
class WDxTagMgr : public TJxTagManager {
public:
  WDxTagMgr(TJxTaggingScope scope, WDxFeatureIdentifier const& feature);

  void OnMade(TJxENTITY const& made, TJxENTITY const& from, EMade how) override;

protected:
  // A record of this feature for `made`, with the roles that the scope gives to it.
  virtual WDxRecord NewRecord(TJxENTITY const& made, WDxGenTag const& tag) const;
  // Adds an entity that all new ones stand on to their names.
  void StandOn(WDxEmbeddedName name);

  TJxTaggingScope m_scope;
  WDxFeatureIdentifier m_feature;
  std::string m_place;            // where in the feature this manager works; part of every name
  std::uint32_t m_capNumber = 0;  // tells the caps of several sweeps apart

private:
  WDxGenTag TagFor(TJxENTITY const& made, TJxENTITY const& from, EMade how);

  std::uint32_t m_untaggedSources = 0;
};

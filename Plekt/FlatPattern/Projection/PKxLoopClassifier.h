// Decides what becomes of the inner loops of a flat skin, by asking who made the faces along each in the
// folded part. A hole may be blind and a punch may form the sheet, so an outline can't show them: they are
// made anew on the blank, moved there by
//
//   F x T x P      P: from the original to its occurrence in a pattern
//                  T: by the folds that came after it
//                  F: from an edge of its rim, on a plate, to that edge in the blank
#pragma once

#include <map>
#include <set>

#include "Plekt/FlatPattern/Bridge/PKxFlatOutline.h"
#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "host/wd/WDxFeatureId.h"

class GYxPlanarSketch;
class GYxPoint2;

// Lives for one compute.
class PKxLoopClassifier {
public:
  enum InnerProfileType {
    kInnerProfile,         // is cut by the outline
    kNonProfileLoop,       // something stands on the sheet there: it is only drawn
    kTransferredFeatures,  // is made by the features in the list
  };

  // Empties the list.
  PKxLoopClassifier(OzeRef<GYxFragment> const& folded, OzeRef<GYxPlanarSketch> const& sketch,
                    OzeRef<PKxTransformedFeatureListState> const& list, double thickness);

  // Enters the features of a loop into the list when they make all of it. On the skin that the sketch shows,
  // `updateProfile`, each punch gets a point at its centre.
  InnerProfileType LoopType(PKxDMLoop const& loop, std::vector<PKxEdge> const& edges, bool updateProfile);
  // After the last loop: deletes the points of punches that are gone.
  void DeleteUnusedOrigins();

private:
  struct Owner;
  struct Rim;
  using OriginKey = std::pair<WDxFeatureTag, std::uint32_t>;

  Owner OwnerOf(TJxFACE const& face) const;
  bool ClaimsAsCutOrBend(Owner const& owner, TJxFACE const& sheet, PKxEdge const& edge, Rim& rim);
  bool ClaimsAsPunch(Owner const& owner, TJxFACE const& sheet, PKxEdge const& edge, Rim& rim);
  KyGeMatrix3d MotionOf(Owner const& owner, TJxFACE const& sheet, PKxEdge const& edge) const;
  bool StartsFrom(OzeRef<GYxFeature> const& cutout, TJxFACE const& sheet);
  bool IsOnBack(PKxEdge const& edge) const;
  void AddOrUpdateDeselOriginInSketch(Owner const& owner, std::uint32_t index, KyGeMatrix3d const& motion);

  OzeRef<GYxFragment> m_folded;
  OzeRef<GYxPlanarSketch> m_sketch;
  OzeRef<PKxTransformedFeatureListState> m_list;
  double m_thickness;
  std::map<std::pair<OzeRef<GYxFeature>, TJxFACE>, bool> m_startsFrom;
  std::set<std::pair<OzeRef<GYxFeature>, TJxFACE>> m_named;  // the list knows the names of these faces
  std::map<OriginKey, OzeRef<GYxPoint2>> m_origins;
  std::set<OriginKey> m_usedOrigins;
};

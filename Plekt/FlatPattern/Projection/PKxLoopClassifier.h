// Decides what becomes of the inner loops of a flat skin, by asking who made the faces along each in the
// folded part. A hole may be blind and a punch may form the sheet, so an outline can't show them: they are
// made anew on the blank, moved there by
//
//   F x T x P      P: from the original to its occurrence in a pattern
//                  T: by the folds that came after it
//                  F: from an edge of its rim, on a plate, to that edge in the blank
//
// An edge is *blind* when the wall there, of a cut, hole or punch, doesn't reach the other skin. A loop of
// such edges bounds a pocket or a formed place: cutting it out would be wrong.
#pragma once

#include <array>
#include <map>
#include <set>
#include <unordered_map>

#include "Plekt/FlatPattern/Bridge/PKxFlatOutline.h"
#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "host/wd/WDxFeatureId.h"

class GYxPlanarSketch;
class GYxPoint2;

// Lives for one compute: first all loops, then Finish.
class PKxLoopClassifier {
public:
  enum InnerProfileType {
    kInnerProfile,         // is cut by the outline
    kNonProfileLoop,       // something stands on the sheet there: it is only drawn
    kTransferredFeatures,  // is made by the features in the list
  };

  // Features made anew bring all their openings with them, also one that was filled later. `kByOutline`
  // leaves them out where the outline can show an opening as well.
  enum Preference { kAnew, kByOutline };

  // Empties the list.
  PKxLoopClassifier(OzeRef<GYxFragment> const& folded, OzeRef<GYxPlanarSketch> const& sketch,
                    OzeRef<PKxTransformedFeatureListState> const& list, double thickness,
                    std::array<PKxOutlineSet const*, 2> const& skins, Preference preference);

  // Decides whether the features of a loop are made anew: they must make all of it. On the skin that the
  // sketch shows, `updateProfile`, each punch gets a point at its centre.
  InnerProfileType LoopType(PKxDMLoop const& loop, std::vector<PKxEdge> const& edges, bool updateProfile);
  // A pocket that runs out over the rim is made anew too, unless the sketch shows the skin that it is in.
  void CheckOuterLoop(PKxOutlineSet const& outline, bool updateProfile);
  // A feature that is made anew has cut another loop too, which is not all its own. To cut along an opening
  // that is there already is more than the geometry library can bear.
  bool CutsTwice() const;
  // Fills the list, and deletes the points of punches that are gone. A warning when the blank can't show all.
  BLxResult Finish();

private:
  using Entry = PKxTransformedFeatureListState::Entry;
  struct Owner;
  struct Rim;
  struct Candidate {
    Entry entry;
    PKxTransformedFeatureListState::SheetFace sitsOn;
    bool allowRepeatedHoles = false;
  };
  using OriginKey = std::pair<WDxFeatureTag, std::uint32_t>;
  using InstanceKey = std::tuple<OzeRef<GYxFeature>, std::uint16_t, std::vector<std::uint32_t>>;

  Owner OwnerOf(TJxFACE const& face) const;
  Entry EntryOf(Owner const& owner, TJxFACE const& sheet) const;
  void Claim(PKxEdge const& edge, Rim& rim);
  bool ClaimsAsCutOrBend(Owner const& owner, TJxFACE const& sheet, PKxEdge const& edge, Rim& rim);
  bool ClaimsAsPunch(Owner const& owner, TJxFACE const& sheet, PKxEdge const& edge, Rim& rim);
  bool ClaimsAsAddition(PKxEdge const& edge, Rim& rim);
  bool IsMadeAnew(Entry const& maker) const;
  bool AreAllMadeAnew(std::vector<PKxEdge const*> const& edges) const;
  void AddWhatTheyCarry(Rim& rim);
  std::vector<TJxFACE> FacesOfPlace(Rim const& rim);
  std::vector<TJxFACE> const& FacesWithin(Entry const& maker);
  bool TouchesSkin(TJxFACE const& face) const;
  std::vector<PKxEdge const*> BlindAmong(std::vector<PKxEdge const*> const& edges) const;
  bool IsBlind(PKxEdge const& edge) const;
  bool StopsInSheet(PKxEdge const& edge) const;
  KyGeMatrix3d MotionOf(Owner const& owner, TJxFACE const& sheet, PKxEdge const& edge) const;
  bool StartsFrom(OzeRef<GYxFeature> const& cutout, TJxFACE const& sheet);
  bool IsOnBack(PKxEdge const& edge) const;
  void AddOrUpdateDeselOriginInSketch(Owner const& owner, std::uint32_t index, KyGeMatrix3d const& motion);

  OzeRef<GYxFragment> m_folded;
  OzeRef<GYxPlanarSketch> m_sketch;
  OzeRef<PKxTransformedFeatureListState> m_list;
  double m_thickness;
  Preference m_preference;
  std::unordered_map<TJxENTITY, int> m_skinOf;  // of the edges of both
  std::vector<Candidate> m_madeAnew;
  std::vector<Entry> m_cutByOutline;
  std::set<TJxFACE> m_carried;
  std::map<InstanceKey, std::vector<TJxFACE>> m_facesWithin;  // by the instance that made them
  bool m_showsAll = true;
  std::map<std::pair<OzeRef<GYxFeature>, TJxFACE>, bool> m_startsFrom;
  std::map<OriginKey, OzeRef<GYxPoint2>> m_origins;
  std::set<OriginKey> m_usedOrigins;
};

#pragma once

#include "host/tjx/entities/TJxAttrib.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "host/wd/WDxGenTag.h"

#include <functional>
#include <set>

class OzeFields;
struct WDxEmbeddedName;

// The one naming mark of a face, edge or vertex; for this library only. Carriers share it, so a change makes
// a new one.
struct WDxRecord : TJxAttribData {
  enum Role : std::uint32_t {
    kFrontCap = 1 << 0,
    kBackCap = 1 << 1,
    kFlange = 1 << 2,
    kFlangeFront = 1 << 3,
    kFlangeBack = 1 << 4,
    kFlangeNear = 1 << 5,
    kFlangeBend = 1 << 6,
    kFlangeBesideBend = 1 << 7,
    kCornerRelief = 1 << 8,
    kBendRelief = 1 << 9,
    kTrimExtend = 1 << 10,
    kBendFirstEnd = 1 << 11,
    kBendSecondEnd = 1 << 12,
    kBendCenterline = 1 << 13,
    kBendExtent = 1 << 14,
    kThickenedSide = 1 << 20,
    kAllFlangeRoles =
        kFlange | kFlangeFront | kFlangeBack | kFlangeNear | kFlangeBend | kFlangeBesideBend | kCornerRelief,
  };

  struct Modifier {
    WDxFeatureTag feature;
    bool isCorner = false;

    void Fields(OzeFields& f);
    friend bool operator==(Modifier const&, Modifier const&) = default;
  };

  WDxRecord() = default;
  WDxRecord(WDxFeatureIdentifier const& feature, WDxGenTag const& genTag);

  // Null for an entity without one.
  static std::shared_ptr<WDxRecord const> Of(TJxENTITY const& entity);
  // Entities without a record share one key.
  static std::string KeyOf(TJxENTITY const& entity);
  static TJxAttribType Type();
  static bool HasRole(TJxENTITY const& entity, Role role);
  static void AppendFacesWithRole(TJxBODY const& body, Role role, std::vector<TJxFACE>& faces);
  // Both leave entities without a record alone; the second visits faces, edges and vertices.
  static void Edit(TJxENTITY const& entity, std::function<void(WDxRecord&)> const& change);
  static void EditAll(TJxBODY const& body, std::function<void(WDxRecord&)> const& change);

  void AttachTo(TJxENTITY const& entity) const;

  void SetMaker(WDxFeatureTag const& feature);
  // Of a copy. It answers to the copies of all names that the original answers to.
  void PrependMaker(WDxFeatureTag const& patterns);
  void AddModifier(WDxFeatureTag const& feature, bool isCorner = false);
  // Maker, tag and place as one text, which sorts the same everywhere and can be read in a failing test:
  // "17:face,side(0.4)@3f2a81c0". Only of an attached record.
  std::string const& Key() const { return m_key; }
  // That, and those of the faces that have grown into one with it. None for an entity without a record.
  static std::set<std::string> AllKeysOf(TJxENTITY const& entity);
  bool AnswersTo(std::string const& key) const;
  // False for an entity without a record.
  static bool AnswersToAny(TJxENTITY const& entity, std::vector<std::string> const& keys);

  // The survivor of a merge takes the other's roles, answers to its key too, and lists its maker.
  Ptr Merged(TJxAttribData const& loser) const override;
  void Save(OzeStream& stream) const override;
  void Fields(OzeFields& f);

  WDxFeatureTag maker;
  WDxGenTag tag;
  std::string place;  // what it stands on or is made from, where the tag alone would not be unique
  std::uint32_t roles = 0;
  std::vector<Modifier> modifiers;
  std::vector<std::string> mergedKeys;
  std::uint32_t punchCentre = 0, holeCentre = 0;
  std::string robustId;  // of a centre line, see WDxNameUtil::GetBendEdgeRobustId

private:
  std::string m_makerText;  // outlasts edits of `maker` that must not rename the entity
  std::string m_key;
};

// "@3f2a81c0": an embedded name as part of a place. Empty for none.
std::string WDxPlaceOf(WDxEmbeddedName name);
// That of the face with this key, as far as it tells where the face stands.
std::string WDxPlaceIn(std::string const& key);
// The name in such a place. Empty when that is anything more.
WDxEmbeddedName WDxNameInPlace(std::string const& place);

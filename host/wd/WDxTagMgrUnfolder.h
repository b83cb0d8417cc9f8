#pragma once

#include "host/blx/BLxSequentialSet.h"
#include "host/wd/WDxTagMgr.h"

class WDxFeatureOrderOperator;

// The tag managers of the flat pattern. Their constructors share one form: scheme version, scope, naming
// version, the flat-pattern feature, and four arguments that name nothing differently.

// Unfolding keeps every face with its name, so that a name of the folded part also finds the flat face.
class WDxTagMgrUnfolder : public WDxTagMgr {
public:
  WDxTagMgrUnfolder(std::uint32_t scheme, TJxTaggingScope scope, std::uint32_t namingVersion,
                    WDxFeatureIdentifier const& feature, OzeRef<WDxNameTable> const&,
                    BLxSequentialSet<std::uint32_t> const&, WDxFeatureOrderOperator const*,
                    BLxSequentialSet<WDxName>*, TJxBODY const& folded);

  // Marks the owner of every face as that of the flat pattern's copy. Names don't change by it.
  void PreTag();

private:
  TJxBODY m_folded;
};

// Names the faces that replace reliefs and transitions in the flat state.
class WDxTagMgrUnfoldGeomRepl : public WDxTagMgr {
public:
  WDxTagMgrUnfoldGeomRepl(std::uint32_t scheme, TJxTaggingScope scope, std::uint32_t namingVersion,
                          WDxFeatureIdentifier const& feature, OzeRef<WDxNameTable> const&,
                          BLxSequentialSet<std::uint32_t> const&, WDxFeatureOrderOperator const*,
                          BLxSequentialSet<WDxName>*);

  // Names the face after two entities of the blank: faces, edges or vertices.
  void TagFaceWithProgenitors(TJxFACE const& face, TJxENTITY const& first, TJxENTITY const& second);
};

// Names the free edges that show the bends on the blank, after the faces of their bends.
class WDxTagMgrUnfoldBendLine : public WDxTagMgr {
public:
  WDxTagMgrUnfoldBendLine(std::uint32_t scheme, TJxTaggingScope scope, std::uint32_t namingVersion,
                          WDxFeatureIdentifier const& feature, OzeRef<WDxNameTable> const&,
                          BLxSequentialSet<std::uint32_t> const&, WDxFeatureOrderOperator const*,
                          BLxSequentialSet<WDxName>*);

  // `atStart`, `atEnd`: the side faces at which the line ends in `start` and `end`.
  void TagBendCenterline(TJxEDGE const& line, std::vector<TJxFACE> const& bend, TJxVERTEX const& start,
                         TJxVERTEX const& end, std::vector<TJxFACE> const& atStart,
                         std::vector<TJxFACE> const& atEnd);
  // `line` is the free copy of `source`, the edge of the blank where a bend begins or ends.
  void TagBendExtent(TJxEDGE const& source, TJxVERTEX const& start, TJxVERTEX const& end,
                     TJxFACE const& atStart, TJxFACE const& atEnd, TJxEDGE const& line);
};

#pragma once

#include "host/blx/BLxSequentialSet.h"
#include "host/wd/WDxTagMgr.h"

// The tag managers of the flat pattern.

// Unfolding keeps every face with its name, so that a name of the folded part also finds the flat face.
class WDxTagMgrUnfolder : public WDxTagMgr {
public:
  WDxTagMgrUnfolder(TJxTaggingScope scope, WDxFeatureIdentifier const& feature, TJxBODY const& folded);

  // Marks the owner of every face as that of the flat pattern's copy. Names don't change by it.
  void PreTag();

private:
  TJxBODY m_folded;
};

// Names the faces that replace reliefs and transitions in the flat state.
class WDxTagMgrUnfoldGeomRepl : public WDxTagMgr {
public:
  WDxTagMgrUnfoldGeomRepl(TJxTaggingScope scope, WDxFeatureIdentifier const& feature);

  // Names the face after two entities of the blank: faces, edges or vertices.
  void TagFaceWithProgenitors(TJxFACE const& face, TJxENTITY const& first, TJxENTITY const& second);
};

// Names the free edges that show the bends on the blank, after the faces of their bends.
class WDxTagMgrUnfoldBendLine : public WDxTagMgr {
public:
  WDxTagMgrUnfoldBendLine(TJxTaggingScope scope, WDxFeatureIdentifier const& feature);

  // `atStart`, `atEnd`: the side faces at which the line ends in `start` and `end`.
  void TagBendCenterline(TJxEDGE const& line, std::vector<TJxFACE> const& bend, TJxVERTEX const& start,
                         TJxVERTEX const& end, std::vector<TJxFACE> const& atStart,
                         std::vector<TJxFACE> const& atEnd);
  // `line` is the free copy of `source`, the edge of the blank where a bend begins or ends.
  void TagBendExtent(TJxEDGE const& source, TJxVERTEX const& start, TJxVERTEX const& end,
                     TJxFACE const& atStart, TJxFACE const& atEnd, TJxEDGE const& line);

  // Lines where no bend is modelled, by the tags of the sketched line and of its points at their start and
  // end.
  struct SketchedLine {
    WDxGenTag curve, start, end;
  };
  void TagCosmeticCenterline(SketchedLine const& sketched, TJxEDGE const& line, bool near);
  void TagCosmeticExtent(SketchedLine const& sketched, TJxEDGE const& line, bool near, bool plusSide);

  // The same for the lines of a contour roll, which don't count as those of a bend.
  void TagRollCenterline(WDxFeatureIdentifier const& roll, TJxVERTEX const& start, TJxVERTEX const& end,
                         TJxFACE const& atStart, TJxFACE const& atEnd, TJxEDGE const& line, bool front);
  void TagRollExtent(TJxEDGE const& source, TJxVERTEX const& start, TJxVERTEX const& end,
                     std::vector<TJxFACE> const& atStart, std::vector<TJxFACE> const& atEnd,
                     TJxEDGE const& line);
};

// A bend is built with square ends. Where the sides of its two plates slant, each end is replaced by a patch
// that leads from one side to the other. In the flat:
//
//       / plate 1 \            /         \      The patch's outline runs on tangentially
//      +-----------+          +-----------+     into both sides.
//        | bend  |      ->     )  bend   (
//        +-------+              +-------+
//        |plate 2|              |       |
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

class SheetMetalVariableData;

// A bend that is not yet joined to its plates, and their ends.
struct PKxLooseBend {
  // The edges through the sheet at one end of the bend, as they run in the two plates' end faces.
  using End = std::array<TJxCOEDGE, 2>;

  // A status when an edge does not lie in its face.
  BLxResult FindEnds(std::array<End, 2>& ends) const;
  // The square face of the bend at that end; empty when there is none.
  TJxFACE EndFaceAt(End const& end) const;

  TJxBODY body;
  std::array<TJxEDGE, 2> edges;
  std::array<TJxFACE, 2> faces;  // that the bend is to meet
};

class PKxSmoothTransitionBuilder {
public:
  // Changes the bend in place. An end that can't be shaped stays square, without a message. The new edges
  // tell the flat pattern which transition to draw. `version` is the connection's birthday.
  static BLxResult BuildTransitions(double thickness, PKxLooseBend const& bend,
                                    SheetMetalVariableData const* ruleData, int transitionType,
                                    double transitionRadius, std::int32_t version);
  // Both plates have sharp sides there, and these are not parallel.
  static bool IsTransitionNeeded(PKxLooseBend::End const& end);

private:
  struct Patch {
    TJxFACE endFace;
    TJxBODY sheet;
  };

  PKxSmoothTransitionBuilder(double thickness, PKxLooseBend const& bend,
                             SheetMetalVariableData const* ruleData, std::int32_t version)
      : m_bend(bend), m_ruleData(ruleData), m_thickness(thickness), m_version(version)
  {
  }

  // False for a body that is no bend.
  bool SetTopology();
  BLxResult BuildTransitionBody(PKxLooseBend::End const& end, Patch& patch) const;
  BLxResult ApplyTransitionBody(Patch const& patch) const;
  BLxResult SubtractTransitionBody(Patch const& patch) const;
  BLxResult ReplaceEndFace(Patch const& patch) const { return ReplaceEndFaces({patch}); }
  BLxResult ReplaceEndFaces(std::vector<Patch> const& patches) const;
  BLxResult Shape(std::array<PKxLooseBend::End, 2> const& ends) const;

  PKxLooseBend const& m_bend;
  SheetMetalVariableData const* m_ruleData;
  double m_thickness;
  std::int32_t m_version;
  TJxFACE m_skin;                      // one of the bend's two cylinders
  std::array<TJxEDGE, 2> m_skinEdges;  // where that meets each plate
};

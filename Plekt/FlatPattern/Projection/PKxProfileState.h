#pragma once

#include "host/gy/core/GYxState.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxGeometry2;
class PKxFullFlatPatternProj;
class WDiSketchTagTable;

// One closed loop of the projection flat pattern's sketch. A profile loop bounds the blank; any other is
// only shown on it.
class PKxProfileLoop : public GYxObject {
  OZE_PERSISTENT(PKxProfileLoop)

public:
  explicit PKxProfileLoop(bool isProfile) : m_isProfile(isProfile) {}
  explicit PKxProfileLoop(OzeStream const* stream) : GYxObject(stream) {}

  // Each piece must meet the one before, with either end. A group stands as its members, in the order of the
  // chain, unless it is all that the loop has.
  void AppendGeometry(OzeRef<GYxGeometry2> const& geometry);
  std::vector<OzeRef<GYxGeometry2>> const& GetGeometry() const { return m_geometry; }
  bool IsProfile() const { return m_isProfile; }

  bool ClonesWithOwner() const override { return true; }

private:
  void Fields(OzeFields& fields);

  std::vector<OzeRef<GYxGeometry2>> m_geometry;
  bool m_isProfile = false;
};

// The loops of the projection flat pattern, the outer one first. It owns them.
class PKxProfileState : public GYxState {
  OZE_PERSISTENT(PKxProfileState)

public:
  PKxProfileState(OzeRef<GYxFragment> const& fragment, OzeRef<PKxFullFlatPatternProj> const& flatPattern);
  explicit PKxProfileState(OzeStream const* stream);
  ~PKxProfileState() override;

  std::vector<OzeRef<PKxProfileLoop>> const& GetLoops() const { return m_loops; }
  OzeRef<PKxProfileLoop> AddLoop(bool isProfile);
  void ClearLoops();
  void SetFlatPattern(OzeRef<PKxFullFlatPatternProj> const& flatPattern) { m_flatPattern = flatPattern; }

  // Appends a wire for each loop. Those of profile loops are named after the sketch; the others are tagged as
  // bend wires are. Fails without loops and for a profile loop that doesn't close.
  BLxResult BuildLoopWires(std::vector<TJxBODY>& profileWires, std::vector<TJxBODY>& otherWires,
                           OzeRef<WDiSketchTagTable> const& tagTable) const;

private:
  void Fields(OzeFields& fields);

  std::vector<OzeRef<PKxProfileLoop>> m_loops;
  OzeRef<PKxFullFlatPatternProj> m_flatPattern;
};

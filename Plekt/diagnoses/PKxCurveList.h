#pragma once

#include <memory>
#include <vector>

class KyGeCurve3d;
class OzeStream;
class TJxBODY;
class TJxEDGE;

// The curves that a diagnosis shows, made from whatever its poster has at hand. It never holds a null curve:
// an edge that has none is left out.
class PKxCurveList {
public:
  PKxCurveList() = default;
  // Takes the curves over.
  PKxCurveList(std::vector<std::unique_ptr<KyGeCurve3d>>&& curves);
  // Both copy them.
  PKxCurveList(std::vector<std::unique_ptr<KyGeCurve3d>> const& curves);
  PKxCurveList(std::vector<KyGeCurve3d*> const& curves);
  PKxCurveList(std::vector<TJxEDGE> const& edges);
  PKxCurveList(std::vector<std::vector<TJxEDGE>> const& edgeGroups);
  // All edges of the body, which may be empty.
  PKxCurveList(TJxBODY const& body);

  // The curves stay the list's.
  std::vector<KyGeCurve3d*> Pointers() const;

  friend void OzeSaveData(PKxCurveList const& list, OzeStream& stream);
  friend void OzeLoadData(PKxCurveList& list, OzeStream& stream);

private:
  void Add(std::unique_ptr<KyGeCurve3d> curve);

  std::vector<std::shared_ptr<KyGeCurve3d>> m_curves;  // never changed, so the clones of a record share them
};

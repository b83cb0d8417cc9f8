#pragma once

#include <vector>

#include "host/gy/core/GYxStateSet.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxFace;

// A selection of faces, in the order in which they were picked.
class GYxFaceSet : public GYxStateSet {
  OZE_PERSISTENT(GYxFaceSet)

public:
  using GYxStateSet::GYxStateSet;

  std::vector<OzeRef<GYxFace>> const& GetFaces() const { return m_faces; }
  // Appends one list of kernel faces for each selected face. Lost faces are left out and the answer is then
  // false; when all are lost the set turns comatose.
  bool GetFaces(std::vector<std::vector<TJxFACE>>& lists);

  // Appends a face, ignores other states.
  void Add(OzeRef<GYxState> state) override;
  bool LeavesOutSuppressed() const override { return true; }
  // A face that went with its deleted maker is not missed. One whose maker has failed may come back.
  Loss WithoutLost(OzeRef<GYxState> const& face) const override;
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxFace>> m_faces;
};

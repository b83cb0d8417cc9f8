#pragma once

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "host/wd/WDxName.h"

class GYxBody;
class GYxState;

// A face by its name, looked up anew in whatever body it is asked about. A GYxFaceId gives it name and
// health.
class GYxMatchedFace : public GYxFace {
  OZE_PERSISTENT(GYxMatchedFace)

public:
  using GYxFace::GYxFace;

  // From now on it stands for this face of one of the part's bodies.
  void SetFace(TJxFACE const& face, WDxFeatureIdentifier const&) override;
  void SetName(OzeRef<GYxBody> const& body, WDxName const& name);
  WDxName const& GetName() const { return m_name; }
  // False when the notches of its wall were changed so that it may stand for other faces than at first.
  bool IsSure() const;

  OzeRef<GYxBody> GetInputBody() const override { return m_body; }
  bool GetFaceForPreview(TJxBODY const& body, std::vector<TJxFACE>& faces) const override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxBody> m_body;
  WDxName m_name;
};

#pragma once

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxState.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "host/wd/WDxName.h"

class GYxBody;
class GYxComputeContext;

// A state that stands for faces of a body. The queries append what they find, several faces after a split,
// and answer whether the list holds any. They change no health.
class GYxFace : public GYxState {
  OZE_PERSISTENT(GYxFace)

public:
  using GYxState::GYxState;

  virtual void SetFace(TJxFACE const& face, WDxFeatureIdentifier const& maker) = 0;
  // Empty while it stands for no face.
  virtual OzeRef<GYxBody> GetInputBody() const = 0;
  // The kernel body of the input body.
  TJxBODY GetModelerBody() const;

  // In the input body as it is now. The context may be null.
  bool GetFace(std::vector<TJxFACE>& faces) const;
  // In exactly this body, which may be a copy, a lump or a flat body.
  virtual bool GetFaceForPreview(TJxBODY const& body, std::vector<TJxFACE>& faces) const = 0;
};

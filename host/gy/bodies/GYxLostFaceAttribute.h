#pragma once

#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/core/GYxAttribute.h"

// On a constraint: a face that it read and that is gone, but may come back. Nothing else reads that.
class GYxLostFaceAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxLostFaceAttribute)

public:
  GYxLostFaceAttribute(OzeRef<GYxObject> const& constraint, OzeRef<GYxMatchedFace> const& face)
      : GYxAttribute(constraint), m_face(face)
  {
  }
  explicit GYxLostFaceAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  OzeRef<GYxMatchedFace> GetFace() const { return m_face; }

private:
  void Fields(OzeFields&);

  OzeRef<GYxMatchedFace> m_face;
};

// The marks of a sketch that an unfold or refold has copied, and of its geometry. They are the host's, in
// spite of their names.
#pragma once

#include "host/gy/core/GYxAttribute.h"
#include "host/gy/sketches/GYxPlanarSketch.h"

class PKxURCopySketchAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxURCopySketchAttribute)

public:
  PKxURCopySketchAttribute(OzeRef<GYxPlanarSketch> const& copy, OzeRef<GYxPlanarSketch> const& source)
      : GYxAttribute(copy), m_source(source)
  {
  }
  explicit PKxURCopySketchAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  // Empty once the copy stands by itself.
  OzeRef<GYxPlanarSketch> GetSourceSketch() const { return m_source; }

  std::uint32_t stamp = 0;  // the source's check sum when its geometry was copied last

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPlanarSketch> m_source;
};

class PKxURCopyGeomAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxURCopyGeomAttribute)

public:
  PKxURCopyGeomAttribute(OzeRef<GYxGeometry2> const& copy, OzeRef<GYxGeometry2> const& source)
      : GYxAttribute(copy), m_source(source)
  {
  }
  explicit PKxURCopyGeomAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  OzeRef<GYxGeometry2> GetSourceGeometry() const { return m_source; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxGeometry2> m_source;
};

// Pictures in a sketch. There are no images: a picture is the name of a file, and a frame.
//
//   geometry of the frame -> frame constraint -> picture -> sketch
#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/sketches/GYxGeometry2.h"

class GYxPicture : public GYxState {
  OZE_PERSISTENT(GYxPicture)

public:
  GYxPicture(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch, std::wstring fileName);
  explicit GYxPicture(OzeStream const* stream) : GYxState(stream) {}

  std::wstring const& GetFileName() const { return m_fileName; }
  void SetFileName(std::wstring const& name) { Change(m_fileName, name); }
  OzeRef<GYxPlanarSketch> GetSketch() const { return m_sketch; }
  void SetSketch(OzeRef<GYxPlanarSketch> const& sketch) { m_sketch = sketch; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPlanarSketch> m_sketch;
  std::wstring m_fileName;
};

class GYxPictureFrameConstraint : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxPictureFrameConstraint)

public:
  GYxPictureFrameConstraint(OzeRef<GYxFragment> const& fragment, std::vector<OzeRef<GYxGeometry2>> frame,
                            OzeRef<GYxPicture> picture);
  explicit GYxPictureFrameConstraint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  std::vector<OzeRef<GYxGeometry2>> const& GetFrame() const { return m_frame; }

  void GetDependencies(GYxDependencies* inputs) const override;
  void GetDependents(GYxDependencies* outputs) const override { outputs->insert(m_picture); }
  bool IsPassive() const override { return true; }

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxGeometry2>> m_frame;
  OzeRef<GYxPicture> m_picture;
};

// The points and lines round a text or a picture keep their shape. Like all constraints of a sketch it moves
// nothing.
class GYxRigidBox2 : public GYxConstraint {
  OZE_PERSISTENT(GYxRigidBox2)

public:
  GYxRigidBox2(OzeRef<GYxFragment> const& fragment, std::vector<OzeRef<GYxGeometry2>> members);
  explicit GYxRigidBox2(OzeStream const* stream) : GYxConstraint(stream) {}

  std::vector<OzeRef<GYxGeometry2>> const& GetGeometries() const { return m_members; }
  // The first in the geometry's sketch that holds it; may be empty.
  static OzeRef<GYxRigidBox2> Around(OzeRef<GYxGeometry2> const& geometry);

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxGeometry2>> m_members;
};

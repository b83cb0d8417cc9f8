#pragma once

#include <map>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxPart;
class GYxPlanarSketch;

// The copy of a body on which a preview works, and what becomes of the sketches on its faces. It owns the
// copy.
class PKxPreviewCopy {
public:
  // Sketches follow their faces under this id of position tracking, in the features too.
  static constexpr std::int32_t kSketchTracking = 0;

  PKxPreviewCopy() = default;
  PKxPreviewCopy(PKxPreviewCopy const&) = delete;
  PKxPreviewCopy& operator=(PKxPreviewCopy const&) = delete;
  ~PKxPreviewCopy();

  // Forgets all, and copies the lump of the body that has the face.
  BLxResult Renew(TJxBODY const& body, TJxFACE const& stationary);
  TJxBODY const& Body() const { return m_copy; }

  // Empty for what is not of the body, or of the copy.
  TJxFACE CopyOf(TJxFACE const& face) const { return TJxFACE(Mapped(m_toCopy, face)); }
  TJxEDGE CopyOf(TJxEDGE const& edge) const { return TJxEDGE(Mapped(m_toCopy, edge)); }
  // These two leave such faces out.
  std::vector<TJxFACE> CopiesOf(std::vector<TJxFACE> const& faces) const { return Mapped(m_toCopy, faces); }
  std::vector<TJxFACE> OriginalsOf(std::vector<TJxFACE> const& copies) const
  {
    return Mapped(m_fromCopy, copies);
  }

  // Before the copy is changed: the part's sketches that are in view and lie on its faces.
  void TrackSketches(OzeRef<GYxPart> const& part);
  // Afterwards.
  void NoteSketchMotions();
  // Those that have moved, each once.
  std::vector<OzeRef<GYxPlanarSketch>> MovedSketches() const;
  bool GetMotion(OzeRef<GYxPlanarSketch> const& sketch, KyGeMatrix3d& motion) const;

  // How the face has moved since its tracking began.
  static KyGeMatrix3d TrackedMotionOf(TJxFACE const& face);

private:
  using EntityMap = std::map<TJxENTITY, TJxENTITY>;
  struct TrackedSketch {
    OzeRef<GYxPlanarSketch> sketch;
    TJxFACE face;  // of the copy
    KyGeMatrix3d motion;
    bool HasMoved() const;
  };

  static TJxENTITY Mapped(EntityMap const& map, TJxENTITY const& entity);
  static std::vector<TJxFACE> Mapped(EntityMap const& map, std::vector<TJxFACE> const& faces);

  TJxBODY m_original, m_copy;
  EntityMap m_toCopy, m_fromCopy;
  std::vector<TrackedSketch> m_sketches;
};

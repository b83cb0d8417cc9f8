// A punch across bends is stamped into the flat sheet: its body is laid flat where it lies, about the face of
// the punch's sketch, and folded again afterwards.
//
//   PKxPunchToolAcrossBendsBuilder builder(punch, map);
//   builder.FindStationaryFace();
//   builder.Unfold();
//   ...  // all centres
//   PKxPunchToolRefolder(builder).Refold();
//
// Punches may split or remove any face. So those that the refolder needs carry a mark meanwhile, as do all
// their pieces.
#pragma once

#include <string>
#include <vector>

#include "Plekt/Util/Unfold/PKxPartialUnfold.h"

class GYxFeature;
class GYxPunchToolTransformMap;

class PKxPunchToolAcrossBendsBuilder {
public:
  PKxPunchToolAcrossBendsBuilder(GYxFeature const& punch, GYxPunchToolTransformMap const& map);

  // Comes first. It must belong to a sheet, and be no end of a roll.
  BLxResult FindStationaryFace();
  // What Unfold would say of the bends, a closed ring for one. Changes nothing.
  BLxResult CheckBends() const;
  // Rolls first, then bends. What lies flat already stays so.
  BLxResult Unfold();
  bool HasUnfolded() const { return m_hasUnfolded; }

private:
  friend class PKxPunchToolRefolder;

  BLxResult UnrollRolls(std::vector<TJxFACE>& unrolled) const;
  BLxResult UnfoldBends(std::vector<TJxFACE>& unfolded) const;

  GYxFeature const& m_punch;
  GYxPunchToolTransformMap const& m_map;
  TJxBODY m_body;
  PKxPartialUnfold m_job;
  bool m_hasUnfolded = false;
};

class PKxPunchToolRefolder {
public:
  explicit PKxPunchToolRefolder(PKxPunchToolAcrossBendsBuilder const& builder) : m_builder(builder) {}

  // Bends first, then rolls. After a warning all is folded.
  BLxResult Refold();

private:
  BLxResult RefoldLump(TJxLUMP const& lump);
  BLxResult RefoldBends(TJxFACE const& stationary, std::vector<TJxFACE> const& strips);

  PKxPunchToolAcrossBendsBuilder const& m_builder;
  bool m_stripsAgree = true;
};

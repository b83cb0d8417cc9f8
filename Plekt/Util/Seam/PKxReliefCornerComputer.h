// The corner where two bends leave one base plate. Its relief is drawn in the flat, in the plane of the base,
// where each bend is a strip as wide as its flat length; then each piece of the outline is carried to where
// it belongs.
//
//                  flange |
//      end line  ---------+-.---.
//          bend           (   o   )      o  centre: where the middle lines cross
//    start line  ----------`x    /       x  corner point
//                           |`--+----
//                  base     |   | flange
#pragma once

#include "Plekt/Util/Seam/PKxCornerComputer.h"
#include "Plekt/Util/Seam/PKxReliefOutline.h"

class PKxReliefCornerComputer final : public PKxCornerComputer {
public:
  using PKxCornerComputer::PKxCornerComputer;

private:
  // A bend, laid flat beside the base.
  struct FlatBend {
    // Parallel to the junction with the base, at a share of the flat length from it.
    KyGeLine3d LineAt(double share) const;
    double ShareOf(KyGePoint3d const& point) const;
    // Takes what lies beyond the end line to the flange.
    KyGeMatrix3d OntoFlange() const;
    // Where the flange's wall meets the end line.
    KyGePoint3d FlangePoint() const;

    Node* bend = nullptr;
    double length = 0;
  };

  bool LinkPlates(std::vector<TJxFACE> const& path) override;
  BLxResult Compute() override;

  BLxResult FillBaseCorner();
  BLxResult PrepareReliefLayout();
  BLxResult ComputeFlatBendLines(FlatBend& flat) const;
  bool PlaceReliefCentre();
  bool Fits() const;

  BLxResult BuildBendRelief(FlatBend const& flat);
  BLxResult EndBendOnOutline(FlatBend const& flat, TJxFACE const& facing) const;
  BLxResult EndBendTorn(FlatBend const& flat, TJxFACE const& facing) const;
  KyGePoint3d GapPoint(FlatBend const& flat) const;
  BLxResult PartTornBends();

  BLxResult BuildBaseAndFlangeRelief();
  void AddBaseWalls(Bodies& walls) const;
  void AddFlangeWalls(FlatBend const& flat, Bodies& walls) const;
  void MarkAsRelief(TJxBODY const& wall, TJxFACE const& host) const;
  FlatBend const& Other(FlatBend const& flat) const { return m_flats[&flat == &m_flats[0] ? 1 : 0]; }

  Node* m_base = nullptr;
  std::array<FlatBend, 2> m_flats;  // the dominant plate's first
  // The edges are marked with the relief that was asked for, even where only a plainer kind could be built:
  // the blank then draws it, or warns.
  PKxSeamSettings::Relief m_relief = m_settings.relief;
  PKxReliefType::Value m_kind = PKxReliefType::kCornerTrimToBend;
  std::optional<PKxReliefOutline> m_outline;  // of a round or square kind
  double m_tearSetBack = 0;                   // of the torn bends, beyond their usual one
};

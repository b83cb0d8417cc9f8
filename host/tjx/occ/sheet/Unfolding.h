// The working data of one `TJxUnfold`.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "host/tjx/occ/sheet/FlatBend.h"
#include "host/tjx/occ/sheet/FoldedSheet.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace tjx::occ {
/// The mark of `TagNoMergeBend`.
extern TJxAttribType const kNoMergeBend;
}  // namespace tjx::occ

struct TJxUnfold::State {
  struct Bend : TJxBend {
    tjx::occ::BendValues values;  ///< of the front
    bool ruled = false;
    std::map<TJxFACE, tjx::occ::RolledOut> rolledOut;  ///< of a ruled one
  };
  struct Report {
    BLxResult result;
    std::vector<TJxENTITY> entities;
  };
  struct CentreLine {
    std::vector<TJxFACE> bend;
    TJxFACE atStart, atEnd;
    std::vector<TJxFACE> strips;  ///< those of one skin: at their edges it ends
  };

  // Set-up
  TJxTagManager* tags = nullptr;
  std::int32_t version = -1;
  TJxBODY body;
  double thickness = 0;
  TJxFACE stationary;
  KyGePoint3d alignmentPoint;
  KyGeVector3d alignmentDirection;
  bool flatPattern = false, forRefold = false, mergeFaces = true, arcAngles = true;
  std::vector<TJxFACE> excluded;
  std::set<TJxFACE> stayFolded;
  std::map<std::uint64_t, std::vector<TJxFACE>> punches;  ///< to be taken out
  std::shared_ptr<TJxDeformation> deformation;
  std::map<TJxFACE, std::shared_ptr<TJxDeformation>> localDeformations;
  std::vector<Bend> alreadyFlat;

  // The analysis. Parting the sheet is the costly step: it is kept as long as its shape and set-up stand.
  std::shared_ptr<tjx::occ::Topology const> topology;
  std::unique_ptr<tjx::occ::FoldedSheet> sheet;
  tjx::occ::SheetLayout layout;
  std::set<TJxFACE> front, back;
  std::vector<std::vector<TJxFACE>> folded;  ///< the faces of each bend, whether it opens or not
  std::vector<Bend> bends;
  std::vector<TJxEDGE> ring;
  std::deque<Report> reports;

  // The outcome
  bool isFlat = false;
  std::vector<std::pair<TJxFACE, TJxFACE>> overlaps;
  std::map<TJxEDGE, CentreLine> centreLines;
  std::map<std::uint64_t, std::vector<TJxFACE>> overPunches;
  std::deque<std::vector<TJxFACE>> stayedPunches;

  /// These two end the enclosing guard when they fail.
  void Analyze();
  void Flatten();
  void RemovePunches(std::vector<KyGePoint3d> const& staying);
  void CarryByAlignment(KyGeVector3d const& normal) const;
  /// Those that were unfolded, then those that lay flat before; none before the body is flat.
  std::vector<Bend> FlatBends() const;
  /// Of the bends whose concave side is, or is not, the front.
  void AppendCentreLines(bool up, std::vector<TJxEDGE>& lines);

private:
  TJxEDGE MakeCentreLine(Bend const& bend);
  TJxEDGE MakeCentreLine(Bend const& bend, std::vector<TJxFACE> const& skin);
  void ReadSheet();
  void ListFoldedBends();
  std::vector<TJxFACE> FacesOf(tjx::occ::FoldedSheet::Bend const& bend) const;
  std::optional<double> KFactorOf(tjx::occ::FoldedSheet::Bend const& bend);
  Bend Describe(tjx::occ::FoldedSheet::Bend const& bend, std::uint32_t number) const;
  void RefuseRing();
  void RequireAllFlat(tjx::occ::Change const& change);
  std::vector<std::pair<TJxFACE, TJxFACE>> FacesOnBends() const;
  void MarkFlatBend(Bend const& bend) const;
  void NumberOutwards();
  std::map<std::uint64_t, tjx::occ::Shapes> ImagesOfPunches(tjx::occ::Change const& change) const;
  void FindPunchesAgain(std::map<std::uint64_t, tjx::occ::Shapes> const& images);
  void MarkEdgesToReplace() const;
  void FindOverlaps();
  [[noreturn]] void Refuse(std::uint32_t reason, std::vector<TJxENTITY> entities);
  TJxENTITY RecordOf(TopoDS_Shape const& shape) const;
};

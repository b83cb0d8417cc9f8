// What the flat patterns of older documents lack.
#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxFlatPattern.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// Centre lines did not say on which skin they lie.
class PKxQRNFlatPatternBendLineAttributeMigrator final : public PKxMigrator {
public:
  PKxQRNFlatPatternBendLineAttributeMigrator() : PKxMigrator(L"PKxQRNFlatPatternBendLineAttributeMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    // The edges of all waiting nodes are collected first and their records changed in one pass
    // afterwards.
    std::vector<TJxEDGE> lines;
    for (OzeRef<PKxQRNFlatPattern> const& node : Waiting<PKxQRNFlatPattern>(context))
      PKxFlatPatternUtils::GetBendCenterlines(node->GetFlatPatternPart(), lines);
    for (TJxEDGE const& line : lines) {
      tjx::TJxBendLine record;
      // A line without a record is left alone, and so is one whose start lies in the plane z = 0
      // within the kernel's tolerance. A start at z = -2 gets the mark, a start at z = 0 does not.
      // The end is not measured.
      if (!tjx::get_bend_centerline_data(line, record) ||
          std::abs(tjx::edge_start_position(line).z) < tjx::get_resabs())
        continue;
      // One field of the record just read is changed before it is written back, so its other data
      // stay.
      record.farFace = true;
      tjx::set_bend_centerline_data(line, record);
    }
  }
} bendLineMigrator;

// The attribute did not name the node that computes the pattern.
class PKxFlatPatternPartAttributeMigrator final : public PKxMigrator {
public:
  PKxFlatPatternPartAttributeMigrator() : PKxMigrator(L"PKxFlatPatternPartAttributeMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (auto const& attribute : Waiting<PKxFlatPatternPartAttribute>(context)) {
      GYxNodes const nodes =
          attribute->GetPart() ? attribute->GetPart()->GetFragment()->GetNodes() : GYxNodes();
      // Without a folded part the node list is empty, and the attribute keeps the constraint it
      // has, as it does when no node matches. Of several matches the first in node order wins.
      if (auto const node = std::ranges::find_if(nodes, PKxFlatPatternPatient::Of); node != nodes.end())
        attribute->SetFlatPatternConstraint(OzeCast<GYxDirectedConstraint>(*node));
    }
  }
} partAttributeMigrator;

// Only the node knew the health of the pattern.
class PKxFlatPatternStatusMigrator final : public PKxMigrator {
public:
  PKxFlatPatternStatusMigrator() : PKxMigrator(L"PKxFlatPatternStatusMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (auto const& attribute : Waiting<PKxFlatPatternPartAttribute>(context)) {
      OzeRef<GYxPart> const part = attribute->GetFlatPatternPart();
      OzeRef<PKxQRNFlatPattern> const node = attribute->GetQRNFlatPatternConstraint();
      auto* const status = Oze::InterfaceSet(part)->Find<IFxFlatPattern>(BLxGuidForIFxFlatPattern());
      // The node is also null when the constraint is of the projection kind; such a pattern is
      // passed over.
      if (!status || !node)
        continue;
      // Equal flags, both clear or both set, count as healthy. Past this test exactly one is set,
      // so the last branch needs no test of its own.
      if (node->IsComatose() == node->IsSick())
        status->SetFlatPatternHealthy(part);
      else if (node->IsComatose())
        status->SetFlatPatternComatose(part);
      else
        status->SetFlatPatternSick(part);
    }
  }
} statusMigrator;

}  // namespace

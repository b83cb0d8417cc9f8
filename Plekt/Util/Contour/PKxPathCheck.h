#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/kyge/KyGeVector3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class BLxDiagnosis;
class GYxDirectedConstraint;
class GYxPlanarSketch;

// One round of checks on the path of a contour flange or roll, or on the section made from it. The two
// features have codes of their own for the same faults.
//
//   PKxPathCheck check(wire, profile, sketch, kSource);
//   check.RequireOpen(PKxCode::kRollPathClosed);
//   return check.Finish();
//
// Each fault leaves a record with the profile, which an error makes comatose and a warning sick. Without a
// profile there is only the result.
class PKxPathCheck {
public:
  PKxPathCheck(TJxBODY wire, OzeRef<GYxDirectedConstraint> profile, OzeRef<GYxPlanarSketch> sketch,
               char const* source);
  ~PKxPathCheck();

  void RequireOpen(std::uint32_t code);
  // The sheet, which lies on the side tangent x `side`, has room inside every arc.
  void RequireRoomInArcs(double thickness, KyGeVector3d const& side, std::uint32_t code);
  void RequireNoSplines(std::uint32_t code);

  // For a closed section. The second is the dearer one: the kernel finds no fault, and it bounds one face.
  void RequireNoCrossing(std::uint32_t code);
  void RequireSoundSection(std::uint32_t code);

  // A fault that the caller has found.
  void Reject(BLxResult const& reason, std::vector<TJxEDGE> const& edges = {},
              std::vector<KyGePoint3d> const& points = {});

  // The last fault, or success. Several records get one more that groups them.
  BLxResult Finish();

private:
  void RejectSection(std::uint32_t code, std::vector<TJxEDGE> const& edges = {},
                     std::vector<KyGePoint3d> const& points = {});
  template <class Record, class... Arguments>
  void Post(BLxResult const& reason, Arguments const&... arguments);

  TJxBODY m_wire;
  OzeRef<GYxDirectedConstraint> m_profile;
  OzeRef<GYxPlanarSketch> m_sketch;
  char const* m_source;
  BLxResult m_result;
  std::vector<BLxDiagnosis*> m_records;
};

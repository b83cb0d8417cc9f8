#pragma once

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Feature/PKxStateConstraint.h"

// Fills a bend connection state. Its birthday tells the state's steps which generation of them to run.
class PKxBendConnectionConstraint : public PKxStateConstraint {
  OZE_PERSISTENT(PKxBendConnectionConstraint)

public:
  static constexpr std::int32_t kCurrentBirthday = 9;

  // The two flags are the state's own at first.
  PKxBendConnectionConstraint(OzeRef<GYxFragment> const& fragment, OzeRef<GYxReal> const& thickness,
                              OzeRef<GYxReal> const& radius, OzeRef<GYxReal> const& reliefWidth,
                              OzeRef<GYxReal> const& minTol, OzeRef<PKxBendConnectionState> const& state,
                              std::int32_t birthday = kCurrentBirthday);
  explicit PKxBendConnectionConstraint(OzeStream const* stream) : PKxStateConstraint(stream) {}

  void SetThickness(OzeRef<GYxReal> const& thickness) { Change(m_thickness, thickness); }
  void SetRadius(OzeRef<GYxReal> const& radius) { Change(m_radius, radius); }
  void SetReliefWidth(OzeRef<GYxReal> const& width) { Change(m_reliefWidth, width); }
  void SetMinTol(OzeRef<GYxReal> const& remnant) { Change(m_minTol, remnant); }
  void SetFlipFixedEdge(OzeRef<GYxBool> const& flip) { Change(m_flipFixedEdge, flip); }
  void SetBendExtendAligned(OzeRef<GYxBool> const& aligned) { Change(m_extendAligned, aligned); }

  void GetDependencies(GYxDependencies* dependencies) const override;
  // With it go the state's types, private flag and directions.
  GYxNodeSet GetDeleteNominees() const override;

private:
  OzeRef<GYxState> FilledState() const override { return m_state; }
  bool CanFill() const override;
  void Fill() override;
  void Fields(OzeFields& fields);
  BLxResult PostRestoreMigrate(OzeMetaContext& context);

  OzeRef<PKxBendConnectionState> m_state;
  OzeRef<GYxReal> m_thickness;
  OzeRef<GYxReal> m_radius;
  OzeRef<GYxReal> m_reliefWidth;
  OzeRef<GYxReal> m_minTol;
  OzeRef<GYxBool> m_flipFixedEdge;
  OzeRef<GYxBool> m_extendAligned;
};

// What filled the state of a contour flange in old documents; no new one is made.
class PKxCFlangeConnectionConstraint : public PKxStateConstraint {
  OZE_PERSISTENT(PKxCFlangeConnectionConstraint)

public:
  explicit PKxCFlangeConnectionConstraint(OzeStream const* stream) : PKxStateConstraint(stream) {}

  void GetDependencies(GYxDependencies* dependencies) const override;

private:
  OzeRef<GYxState> FilledState() const override { return m_state; }
  bool CanFill() const override;
  void Fill() override;
  void Fields(OzeFields& fields);

  OzeRef<PKxCFlangeConnectionState> m_state;
  OzeRef<GYxReal> m_thickness;
  OzeRef<GYxReal> m_radius;
  OzeRef<GYxReal> m_reliefWidth;
  OzeRef<GYxReal> m_minTol;
};

#pragma once

#include "Plekt/Main/Feature/PKxStateConstraint.h"
#include "Plekt/Styles/PKxOptionType.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxReal.h"

// What a cosmetic centre line says of its bend.
struct PKxCosmeticHitLinesTypeValues {
  enum PKxCosmeticHitLinesTypeValue : std::int32_t {
    kLineOnly = 0,
    kWithExtents =
        1,  // angle and radius, and from them the K-factor and the lines where the bend begins and ends
    kWithValues = 2,  // angle, radius or both, as the flags of the state say
  };
  using Value = PKxCosmeticHitLinesTypeValue;
  static constexpr std::uint16_t kTypeDefault = 3;
};
class PKxCosmeticHitLinesType : public PKxOptionType<PKxCosmeticHitLinesTypeValues> {
  OZE_PERSISTENT(PKxCosmeticHitLinesType)
public:
  using PKxOptionType::PKxOptionType;

private:
  BLxResult PostRestore(OzeMetaContext&);
};

// The parameters of cosmetic centre lines, as their state and their constraint both hold them. Each may be
// empty.
class PKxCosmeticParameters {
public:
  OzeRef<PKxCosmeticHitLinesType> GetType() const { return m_type; }
  OzeRef<GYxBool> GetUseRadius() const { return m_useRadius; }
  OzeRef<GYxBool> GetUseAngle() const { return m_useAngle; }
  // Stored, and not read: the type alone decides that.
  OzeRef<GYxBool> GetUseUnfoldMethod() const { return m_useUnfoldMethod; }
  OzeRef<GYxBool> GetUpDir() const { return m_up; }
  OzeRef<GYxReal> GetAngle() const { return m_angle; }
  OzeRef<GYxReal> GetRadius() const { return m_radius; }

  void SetType(OzeRef<PKxCosmeticHitLinesType> const& type) { m_type = type; }
  void SetUseRadius(OzeRef<GYxBool> const& use) { m_useRadius = use; }
  void SetUseAngle(OzeRef<GYxBool> const& use) { m_useAngle = use; }
  void SetUseUnfoldMethod(OzeRef<GYxBool> const& use) { m_useUnfoldMethod = use; }
  void SetUpDir(OzeRef<GYxBool> const& up) { m_up = up; }
  void SetAngle(OzeRef<GYxReal> const& angle) { m_angle = angle; }
  void SetRadius(OzeRef<GYxReal> const& radius) { m_radius = radius; }

protected:
  GYxNodeSet ParameterNodes() const;
  void ForgetDeletedValues();
  void ParameterFields(OzeFields&);

private:
  OzeRef<PKxCosmeticHitLinesType> m_type;
  OzeRef<GYxBool> m_useRadius, m_useAngle, m_useUnfoldMethod, m_up;
  OzeRef<GYxReal> m_angle, m_radius;
};

class PKxCosmeticCenterlineConstraint;

class PKxCosmeticCenterlineState : public GYxState, public PKxCosmeticParameters {
  OZE_PERSISTENT(PKxCosmeticCenterlineState)

public:
  explicit PKxCosmeticCenterlineState(OzeRef<GYxFragment> const& fragment = {},
                                      OzeRef<PKxCosmeticHitLinesType> const& type = {});
  explicit PKxCosmeticCenterlineState(OzeStream const* stream) : GYxState(stream) {}

  // The one that fills it, or empty.
  OzeRef<PKxCosmeticCenterlineConstraint> GetConstraint() const;
  void SetParameters(PKxCosmeticParameters const& parameters);

  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const override;
  void Clear() override;

private:
  void Fields(OzeFields&);
};

// It owns the parameters, and fills the state with them.
class PKxCosmeticCenterlineConstraint : public PKxStateConstraint, public PKxCosmeticParameters {
  OZE_PERSISTENT(PKxCosmeticCenterlineConstraint)

public:
  PKxCosmeticCenterlineConstraint(OzeRef<GYxFragment> const& fragment,
                                  OzeRef<PKxCosmeticHitLinesType> const& type,
                                  OzeRef<PKxCosmeticCenterlineState> const& state);
  explicit PKxCosmeticCenterlineConstraint(OzeStream const* stream) : PKxStateConstraint(stream) {}

  GYxNodeSet GetDeleteNominees() const override { return ParameterNodes(); }
  void GetDependencies(GYxDependencies* dependencies) const override
  {
    dependencies->insert(ParameterNodes());
  }
  // With a comatose parameter it answers the status "not found".
  BLxResult Compute(GYxComputeContext*) override;

private:
  OzeRef<GYxState> FilledState() const override { return m_state; }
  void Fill() override;
  void Fields(OzeFields&);

  OzeRef<PKxCosmeticCenterlineState> m_state;
};

#pragma once

#include "Plekt/Styles/PKxStyleListener.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxState.h"
#include "host/qh/QHxStyleRef.h"

class GYxBody;
class PKxSheetMetalUnfoldStyle;
class PKxUnfoldStyleConstraint;

// The unfold style that applies to one feature or body, and where it comes from. An edit of the style marks
// the state edited.
class PKxUnfoldStyleState : public GYxState {
  OZE_PERSISTENT(PKxUnfoldStyleState)
public:
  // Any other stored number counts as kOwnStyle.
  enum EUnfoldStyleOverrideType : std::int32_t { kOwnStyle = 0, kPartStyle = 1, kBodyRuleStyle = 2 };

  explicit PKxUnfoldStyleState(OzeRef<GYxFragment> const& = {}, EUnfoldStyleOverrideType = kPartStyle,
                               OzeRef<PKxSheetMetalUnfoldStyle> const& = {});
  explicit PKxUnfoldStyleState(OzeStream const* stream) : GYxState(stream) {}

  // Without a style of its own, or when that is gone, the part's; but a null state has no such fallback.
  OzeRef<PKxSheetMetalUnfoldStyle> GetUnfoldStyle() const;
  // It is to have a style of its own, and that is gone. The name is only known until the document is closed.
  bool HasLostItsStyle(std::wstring& name) const;
  void SetUnfoldStyle(OzeRef<PKxSheetMetalUnfoldStyle> const&);
  EUnfoldStyleOverrideType GetUnfoldStyleOverrideType() const { return m_overrideType; }
  // For a feature on this body that has no style of its own.
  static EUnfoldStyleOverrideType FollowingTypeFor(OzeRef<GYxBody> const&);
  // For after the body has got another rule style, or lost its own: its bends take their unfold style from
  // there, but for those with one of their own.
  static void FollowRulesOf(OzeRef<GYxBody> const&);
  // Marks nothing for recompute.
  void SetUnfoldStyleOverrideType(EUnfoldStyleOverrideType type) { m_overrideType = type; }

  // The one that computes it, if any; it is deleted with the state.
  OzeRef<PKxUnfoldStyleConstraint> GetConstraint() const;
  GYxNodeSet GetDeleteNominees() const override;

private:
  void Fields(OzeFields&);
  BLxResult PostRestore(OzeMetaContext&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);
  BLxResult PostClone(PKxUnfoldStyleState& clone, OzeCloneCommander&) const;
  void ListenToStyle();
  void StyleEdited(OzeRef<JZxStyle> const&);

  QHxStyleRef<JZxStyle> m_style{this};
  EUnfoldStyleOverrideType m_overrideType = kPartStyle;
  std::wstring m_lastStyleName;
  PKxStyleListener m_listener{[this](OzeRef<JZxStyle> const& style) { StyleEdited(style); }};
};

// Keeps the target state at the part's unfold style, or at that of the body's rule style, as the target asks.
// When the style can't be reached it turns comatose, leaves the last one in place and still succeeds: the
// features that read the style tell the user.
class PKxUnfoldStyleConstraint : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxUnfoldStyleConstraint)
public:
  PKxUnfoldStyleConstraint(OzeRef<GYxFragment> const&, OzeRef<PKxUnfoldStyleState> const& source,
                           OzeRef<GYxBody> const&, OzeRef<PKxUnfoldStyleState> const& target);
  explicit PKxUnfoldStyleConstraint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  void SetInputUnfoldStyleState(OzeRef<PKxUnfoldStyleState> const& source) { m_source = source; }
  void SetInputBody(OzeRef<GYxBody> const& body) { m_body = body; }

  void GetDependencies(GYxDependencies*) const override;
  void GetDependents(GYxDependencies*) const override;
  BLxResult Compute(GYxComputeContext*) override;

private:
  // False when the style that the target asks for is out of reach.
  bool UpdateTarget();
  bool TakePartStyle();
  bool TakeBodyRuleStyle();
  void Fields(OzeFields&);

  OzeRef<PKxUnfoldStyleState> m_source;
  OzeRef<PKxUnfoldStyleState> m_target;
  OzeRef<GYxBody> m_body;
};

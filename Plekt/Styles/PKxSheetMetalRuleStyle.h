#pragma once

#include <cstdint>
#include <string>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/Styles/PKxSheetMetalLength.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "host/gy/documents/IFxBendFactory.h"
#include "host/gy/interfaces/IFxPunchFactory.h"
#include "host/qh/QHxStyleRef.h"

class GYxComponent;
class SheetMetalVariableData;

// A shop's rules for one kind of sheet: thickness, radius and reliefs, with an unfold style and a material.
//
// A rule style fits any part, so its expressions name no parameters but tokens: "#Thickness# * 0.5ul".
// TranslateXMLToString turns them into expressions of one part.
class PKxSheetMetalRuleStyle : public JZxStyle {
  OZE_PERSISTENT(PKxSheetMetalRuleStyle)

public:
  // The style's own numbers for the options of a part; PKxSheetMetalRuleStyleUtil maps them.
  enum class BendReliefType : std::uint32_t { kDefault, kTear, kStraight, kRound };
  enum class BendTransitionType : std::uint32_t {
    kDefault,
    kNone,
    kSmooth,
    kStraightLine,
    kArc,
    kTrimToBend
  };
  enum class TwoBendIntersectionType : std::uint32_t {
    kDefault,
    kRound,
    kSquare,
    kStraight,
    kTrimToBend,
    kLinearWeld,
    kTear,
    kRoundAtVertex,
    kArcWeld,
    kSquareAtVertex,
  };
  enum class ThreeBendIntersectionType : std::uint32_t {
    kDefault,
    kNoReplacement,
    kIntersection,
    kFullRound,
    kRoundWithRadius,
  };
  using PunchStatus = IFxPunchFactory::EFlatPatternPunchStatus;
  using BendAngleRep = IFxBendFactory::EBendAngleRepType;

  // A sheet of 0.060 in, all other lengths following its thickness.
  PKxSheetMetalRuleStyle(std::wstring const& name, JZxStyleEditFlag editFlag) : JZxStyle(name, editFlag) {}
  explicit PKxSheetMetalRuleStyle(OzeStream const* stream) : JZxStyle(stream) {}
  ~PKxSheetMetalRuleStyle() override;

  static PKxSheetMetalRuleStyle* CreateStyle(OzeSegment const*, std::wstring const& name, JZxStyleEditFlag);
  static PKxSheetMetalRuleStyle* CreateStyle(
      OzeSegment const*, std::wstring const& name, std::wstring const& bendRadius,
      std::wstring const& reliefWidth, std::wstring const& reliefDepth, std::wstring const& minimumRemnant,
      BendReliefType, BendTransitionType, std::wstring const& transitionRadius, TwoBendIntersectionType,
      std::wstring const& twoBendSize, ThreeBendIntersectionType, std::wstring const& threeBendSize,
      PunchStatus, OzeRef<PKxSheetMetalUnfoldStyle> const&, OzeRef<JZxStyle> const& material,
      std::wstring const& thickness, std::wstring const& gapSize, BendAngleRep, JZxStyleEditFlag);
  static JZxStyle* CreateStyle(OzeSegment const*, QHxXmlElement const&, int version);
  static JZxStyle* CreateStyle(QHxXmlElement const&, int version);  // in the transient segment

  PKxSheetMetalRuleStyle& operator=(PKxSheetMetalRuleStyle const&);
  PKxSheetMetalRuleStyle& operator=(JZxStyle const&) override;  // ignores a style of another kind
  // Texts are compared as they stand; unfold and material styles by name, and only when both sides have one.
  bool operator==(JZxStyle const&) const override;
  bool operator==(PKxSheetMetalRuleStyle const&) const;

  // ---- Lengths, as expressions over tokens. The seam gap has none: its text is empty.

  std::wstring const& GetExpression(PKxLength length) const { return m_expressions[length]; }
  void SetExpression(PKxLength, std::wstring const&);

  std::wstring GetThickness() const { return GetExpression(PKxLength::kThickness); }
  std::wstring GetBendRadius() const { return GetExpression(PKxLength::kBendRadius); }
  std::wstring GetReliefWidth() const { return GetExpression(PKxLength::kBendReliefWidth); }
  std::wstring GetReliefDepth() const { return GetExpression(PKxLength::kBendReliefDepth); }
  std::wstring GetMinimumRemnant() const { return GetExpression(PKxLength::kMinimumRemnant); }
  std::wstring GetTransitionRadius() const { return GetExpression(PKxLength::kTransitionRadius); }
  std::wstring GetTwoBendIntersectionSize() const { return GetExpression(PKxLength::kCornerReliefSize); }
  std::wstring GetThreeBendIntersectionSize() const { return GetExpression(PKxLength::kThreeBendRadius); }
  std::wstring GetGapSize() const { return GetExpression(PKxLength::kGapSize); }

  void SetThickness(std::wstring const& text) { SetExpression(PKxLength::kThickness, text); }
  void SetBendRadius(std::wstring const& text) { SetExpression(PKxLength::kBendRadius, text); }
  void SetReliefWidth(std::wstring const& text) { SetExpression(PKxLength::kBendReliefWidth, text); }
  void SetReliefDepth(std::wstring const& text) { SetExpression(PKxLength::kBendReliefDepth, text); }
  void SetMinimumRemnant(std::wstring const& text) { SetExpression(PKxLength::kMinimumRemnant, text); }
  void SetTransitionRadius(std::wstring const& text) { SetExpression(PKxLength::kTransitionRadius, text); }
  void SetTwoBendIntersectionSize(std::wstring const& text)
  {
    SetExpression(PKxLength::kCornerReliefSize, text);
  }
  void SetThreeBendIntersectionSize(std::wstring const& text)
  {
    SetExpression(PKxLength::kThreeBendRadius, text);
  }
  void SetGapSize(std::wstring const& text) { SetExpression(PKxLength::kGapSize, text); }

  // Tokens to the names of the component's parameters, or to their labels where it has none. Without a
  // snapshot one is taken; pass one to translate several expressions.
  static std::wstring TranslateXMLToString(OzeRef<GYxComponent> const&, std::wstring const& neutral,
                                           SheetMetalVariableData const* snapshot);
  static std::wstring TranslateXMLToString(std::wstring const& neutral,
                                           SheetMetalVariableData const* snapshot);
  // The way back, with one blank between all pieces. A text that is no expression stays as it is.
  static std::wstring TranslateStringToXML(OzeRef<GYxComponent> const&, std::wstring const& expression,
                                           SheetMetalVariableData const* snapshot);

  // ---- Options

  BendReliefType GetBendReliefType() const { return m_options.bendRelief; }
  void SetBendReliefType(BendReliefType type) { Edit(m_options.bendRelief, type); }
  BendTransitionType GetBendTransitionType() const { return m_options.transition; }
  void SetBendTransitionType(BendTransitionType type) { Edit(m_options.transition, type); }
  TwoBendIntersectionType GetTwoBendIntersectionType() const { return m_options.twoBends; }
  void SetTwoBendIntersectionType(TwoBendIntersectionType type) { Edit(m_options.twoBends, type); }
  ThreeBendIntersectionType GetThreeBendIntersectionType() const { return m_options.threeBends; }
  void SetThreeBendIntersectionType(ThreeBendIntersectionType type) { Edit(m_options.threeBends, type); }
  PunchStatus GetPunchRepStatus() const { return m_options.punches; }
  void SetPunchRepStatus(PunchStatus status) { Edit(m_options.punches, status); }
  BendAngleRep GetBendAngleRepType() const { return m_options.bendAngles; }
  // No edit: nothing computes from it.
  void SetBendAngleRepType(BendAngleRep type) { m_options.bendAngles = type; }

  // ---- The styles that it holds

  OzeRef<PKxSheetMetalUnfoldStyle> GetSheetMetalUnfoldStyle() const { return m_unfoldStyle.Get(); }
  void SetSheetMetalUnfoldStyle(OzeRef<PKxSheetMetalUnfoldStyle> const&);
  OzeRef<JZxStyle> GetMaterialStyle() const { return m_material.Get(); }
  void SetMaterialStyle(OzeRef<JZxStyle> const&);
  void GetReferencedStyles(std::vector<OzeRef<JZxStyle>>* styles, std::vector<std::wstring>* names,
                           std::wstring const& prefix, EGetReferencedStylesOptions) const override;
  // Only in a document's own copy, and only by a style of the right kind.
  void ReplaceStyle(OzeRef<JZxStyle> old, OzeRef<JZxStyle> replacement) override;

  // ---- For the style library

  int SaveAttributes(QHxXmlElement&) const override;
  void LoadAttributes(QHxXmlElement const&, int version) override;
  std::wstring GetStylesCollectionName() const override;
  std::string const& GetInternalStylesCollectionName() const override;
  static std::string const& GetInternalStylesCollectionNameStatic();
  // For a style from before rule styles had a thickness. False when its document does not want to know.
  bool TellDocumentOfMissingThickness();

private:
  struct Options {
    BendReliefType bendRelief = BendReliefType::kStraight;
    BendTransitionType transition = BendTransitionType::kSmooth;
    TwoBendIntersectionType twoBends = TwoBendIntersectionType::kTrimToBend;
    ThreeBendIntersectionType threeBends = ThreeBendIntersectionType::kRoundWithRadius;
    PunchStatus punches = IFxPunchFactory::kFormed;
    BendAngleRep bendAngles = IFxBendFactory::kDefaultBendAngleRep;
    bool operator==(Options const&) const = default;
  };

  static PKxPerLength<std::wstring> DefaultExpressions();
  void LoadExpressions(QHxXmlElement const&);
  void LoadSubStyles(QHxXmlElement const&);
  void Fields(OzeFields&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);

  PKxPerLength<std::wstring> m_expressions = DefaultExpressions();
  Options m_options;
  QHxStyleRef<PKxSheetMetalUnfoldStyle> m_unfoldStyle{this};
  QHxStyleRef<JZxStyle> m_material{this};
};

// From a rule style's numbers to the options of a part. An unknown number counts as the default.
namespace PKxSheetMetalRuleStyleUtil {

PKxReliefType::Value MapToReliefType(PKxSheetMetalRuleStyle::BendReliefType);
PKxReliefType::Value MapToReliefType(PKxSheetMetalRuleStyle::TwoBendIntersectionType);
PKxReliefType::Value MapToReliefType(PKxSheetMetalRuleStyle::ThreeBendIntersectionType);
PKxBendTransitionType::Value MapToTransitionType(PKxSheetMetalRuleStyle::BendTransitionType);
PKxPunchRepType::Value MapToPunchStatus(IFxPunchFactory::EFlatPatternPunchStatus);

}  // namespace PKxSheetMetalRuleStyleUtil

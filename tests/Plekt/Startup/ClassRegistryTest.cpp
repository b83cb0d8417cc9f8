// Documents know a class by these values: a class that changes one of them no longer reads its old records.

#include <gmock/gmock.h>

#include "host/blx/BLxText.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeMetaType.h"

namespace {

constexpr BLxGUID kModuleGuid("{E902C3EC-C92E-11D3-B72C-0060B0FBA64A}");

struct Row {
  std::wstring_view name;
  std::wstring_view base;
  std::uint16_t version;
  std::uint32_t flags;
  std::string_view guid;
};

// All classes of the module that documents can hold.
// clang-format off
constexpr Row kRegistry[] = {
  {L"GYxFlangeDistanceExtentAttribute", L"GYxFlangeExtentAttribute", 0, 0xF18, "{EE558508-3365-11D4-AA29-0060B0EFCC9D}"},
  {L"GYxFlangeExtentAttribute", L"GYxAttribute", 0, 0xF18, "{EE558505-3365-11D4-AA29-0060B0EFCC9D}"},
  {L"GYxFlangeOffsetExtentAttribute", L"GYxFlangeExtentAttribute", 1, 0xF18, "{EE558507-3365-11D4-AA29-0060B0EFCC9D}"},
  {L"GYxFlangeWidthExtentAttribute", L"GYxFlangeExtentAttribute", 0, 0xF18, "{EE558506-3365-11D4-AA29-0060B0EFCC9D}"},
  {L"GYxPunchRepOverrideAttribute", L"GYxAttribute", 0, 0xF18, "{327D097B-E067-4223-96C3-EB6974B8643C}"},
  {L"GYxPunchToolAligner", L"GYxTransformer", 0, 0xF18, "{6518CD05-2ECE-11D5-9734-0010B50A9FAB}"},
  {L"GYxPunchToolFeatureInfoAttribute", L"GYxAttribute", 0, 0xF18, "{2A34F1AD-5234-11D5-975A-0010B50A9FAB}"},
  {L"GYxPunchToolTransformMap", L"GYxDirectedConstraint", 1, 0xF18, "{FABE1977-77CC-11D5-9761-0010B50A9FAB}"},
  {L"GYxTemplateArgPunchAcrossBendsAttr", L"GYxAttribute", 0, 0xF18, "{A487D0E8-54C4-45AF-A78E-637DA953CDED}"},
  {L"GYxTemplateSourceGUIDAttr", L"GYxAttribute", 0, 0xF18, "{FAE6AFFF-1FB7-4C28-9D9B-4E1B2E3BC259}"},
  {L"GYxUnfoldableFeatureAttribute", L"GYxAttribute", 0, 0xF18, "{BF1B1095-EF94-4577-B0D2-AF5A1558D28F}"},
  {L"GYxVersionAttribute", L"GYxAttribute", 0, 0xF18, "{7C340AFD-39A6-11D5-9737-0010B50A9FAB}"},
  {L"PKGYxPunchToolFeature", L"GYxFeature", 1, 0xF18, "{C098D3CF-3453-11D5-9736-0010B50A9FAB}"},
  {L"PKxASideConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{CADC79F0-5AA7-472E-BCF0-DF7307467754}"},
  {L"PKxASideSinkerConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{E0C6D843-3556-4A31-8DF6-D9DDA8CE9879}"},
  {L"PKxBaseFlangeFeature", L"GYxBrowserCollector", 0, 0x8F18, "{32895890-97D0-11D3-A9A7-0060B0EFCC9D}"},
  {L"PKxBendAngleRepType", L"GYxEnum", 0, 0xF98, "{CE59B7F5-75ED-49EB-B483-D5D85EA56473}"},
  {L"PKxBendConnectionConstraint", L"GYxDirectedConstraint", 3, 0xF18, "{A96B5993-A8EF-11D3-A9B3-0060B0EFCC9D}"},
  {L"PKxBendConnectionState", L"PKxConnectionState", 6, 0xF98, "{A96B5992-A8EF-11D3-A9B3-0060B0EFCC9D}"},
  {L"PKxBendOrder", L"GYxDirectedConstraint", 0, 0xF18, "{714CC12C-2710-4A4D-9D19-0B7072E12C83}"},
  {L"PKxBendOrderState", L"OzeIDed", 0, 0xF18, "{52C5D960-E2FC-4E83-AAEE-426177B3976A}"},
  {L"PKxBendOrderVectState", L"GYxState", 0, 0xF18, "{619368EA-ADD3-4CDA-8C95-2B254C101061}"},
  {L"PKxBendReliefConstraint", L"GYxDirectedConstraint", 2, 0xF18, "{5D0B89FE-859B-11D3-A989-0060B0EFCC9D}"},
  {L"PKxBendReliefState", L"PKxReliefState", 2, 0xF98, "{96058864-769A-11D3-A981-0060B0EFCC9D}"},
  {L"PKxBendReliefTypeConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{0BA398EA-54DA-4428-BBE4-8824068BF6D6}"},
  {L"PKxBendTableSheet", L"OzeIDed", 0, 0xF18, "{10389219-DF77-4898-B0FA-0720B494DD05}"},
  {L"PKxBendTableState", L"GYxState", 1, 0xF18, "{19C59E14-02DB-11D5-8DA2-0060B0FBA64A}"},
  {L"PKxBendTransitionType", L"GYxEnum", 1, 0xF18, "{3061A607-9588-11D4-AA53-0060B0EFCC9D}"},
  {L"PKxBendTransitionTypeConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{B690EF36-48E8-4B18-8D24-023EB0C1D521}"},
  {L"PKxBendType", L"PKxConnectionType", 0, 0xF18, "{3BCC6772-A904-11D3-A9B3-0060B0EFCC9D}"},
  {L"PKxBodySettingsAttribute", L"GYxAttribute", 0, 0xF18, "{9BF84A4A-197E-4ECA-B5DA-C95ADB265F15}"},
  {L"PKxBrepId", L"GYxObject", 2, 0xF18, "{AF779E6E-1875-11D3-B714-0060B0FBA64A}"},
  {L"PKxCFlangeConnectionConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{A0B323ED-125E-11D4-AA18-0060B0EFCC9D}"},
  {L"PKxCFlangeConnectionState", L"PKxBendConnectionState", 1, 0xF98, "{0455B440-1256-11D4-AA18-0060B0EFCC9D}"},
  {L"PKxConnectionState", L"GYxState", 3, 0x8F18, "{7979419A-A8EF-11D3-A9B3-0060B0EFCC9D}"},
  {L"PKxConnectionType", L"GYxEnum", 0, 0xF18, "{68E9AF5E-A8E5-11D3-A9B3-0060B0EFCC9D}"},
  {L"PKxContourFlangeFeature", L"PKxBaseFlangeFeature", 0, 0xF18, "{A03874B0-1238-11D4-AA18-0060B0EFCC9D}"},
  {L"PKxContourFlangeProfile", L"GYxDirectedConstraint", 5, 0xF18, "{EAA82E7B-1268-11D4-AA18-0060B0EFCC9D}"},
  {L"PKxContourRollProfile", L"GYxDirectedConstraint", 2, 0xF18, "{D5F9E1E0-3E89-4A45-A526-BFCCD16AEB45}"},
  {L"PKxContourRollType", L"GYxEnum", 0, 0xF98, "{7777785F-9CA9-45B4-9890-E020C7DF743F}"},
  {L"PKxCornerOverrideState", L"GYxState", 0, 0xF98, "{E5721705-1A64-4FA7-8F6E-38011822C03C}"},
  {L"PKxCornerOverrideStateConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{BCDCC62C-28B6-49BE-BEE1-6CA292C6680B}"},
  {L"PKxCornerReliefTypeConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{DEBD4124-F1C8-4413-BC7D-FDF17A0CE644}"},
  {L"PKxCornerState", L"GYxState", 4, 0xF98, "{8677CE83-E1CD-46A9-B499-BD1EB2AF02FE}"},
  {L"PKxCornerStateConstraint", L"GYxDirectedConstraint", 3, 0xF18, "{3A7CFA26-1FA3-4A1B-AE6E-3B82A7AA01C2}"},
  {L"PKxCornerTypeEnum", L"GYxEnum", 0, 0xF18, "{AFD8A8E0-5A7D-11D3-8F92-0800690F1F8B}"},
  {L"PKxCosmeticCenterlineConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{D2DB6A4F-F0A5-4809-A5DE-AD39A6317351}"},
  {L"PKxCosmeticCenterlineState", L"GYxState", 0, 0xF98, "{51CA84E2-E4D2-476F-9DB0-564D4520EAE2}"},
  {L"PKxCosmeticHitLinesType", L"GYxEnum", 0, 0xF98, "{0C7F6742-1720-4D6E-A830-6631F5417607}"},
  {L"PKxCustomBoundedEquation", L"OzeIDed", 0, 0xF18, "{473180FD-643D-49EC-930E-8C60450475BA}"},
  {L"PKxDiagASideError", L"BLxDiagnosis", 0, 0xE88, "{2599FDE7-288A-454B-81C0-CEAEFE179FC1}"},
  {L"PKxDiagASideMergeError", L"BLxDiagnosis", 0, 0xE88, "{66FB60BB-B714-40CB-AF13-590FDB5FB7E2}"},
  {L"PKxDiagBendNoParallelEdges", L"BLxDiagnosis", 0, 0xE88, "{2CC7B289-5843-11D4-AA43-0060B0EFCC9D}"},
  {L"PKxDiagBrowserCollectorModelingFailure", L"GYxDiagBrowserCollectorModelingFailure", 0, 0xE88, "{699C9053-93F3-11D4-AA53-0060B0EFCC9D}"},
  {L"PKxDiagCornerInterferenceWarning", L"BLxDiagnosis", 0, 0xE88, "{6B5DB1CA-0BE6-49BF-85D6-BD0C4FAB1985}"},
  {L"PKxDiagDoubleBendInvalidType", L"BLxDiagnosis", 0, 0xE88, "{48C5AB0D-98C6-11D4-AA56-0060B0EFCC9D}"},
  {L"PKxDiagExtentFailure", L"BLxDiagnosis", 0, 0xE88, "{561B560D-1D88-11D5-96ED-0010B57A8BC2}"},
  {L"PKxDiagFeatureInputFailures", L"BLxDiagnoses", 0, 0xE88, "{D6A766DA-42DE-11D4-AA34-0060B0EFCC9D}"},
  {L"PKxDiagFeatureNoEdges", L"BLxDiagnosis", 0, 0xE88, "{D6A766DB-42DE-11D4-AA34-0060B0EFCC9D}"},
  {L"PKxDiagFlangeSelfIntersect", L"BLxDiagnosis", 0, 0xE88, "{FFF197FB-6964-11D4-AA46-0060B0EFCC9D}"},
  {L"PKxDiagFlatComputeFailures", L"BLxDiagnoses", 0, 0xE88, "{B21CB2AF-9320-11D4-AA52-0060B0EFCC9D}"},
  {L"PKxDiagFlatPatternMultibody", L"BLxDiagnosis", 0, 0xE88, "{D5410EF7-53F1-4BB2-8BFB-780CDFDE6974}"},
  {L"PKxDiagFlatPatternNoSolidBody", L"BLxDiagnosis", 0, 0xE88, "{ECFE9B28-37E4-48BE-ABF4-3CEE36E0FBC5}"},
  {L"PKxDiagFlatPatternRuleOverride", L"BLxDiagnosis", 0, 0xE88, "{94946084-C8EA-4CDD-A83B-8D3B8E2CF426}"},
  {L"PKxDiagHemInvalidInput", L"BLxDiagnosis", 0, 0xE88, "{525DADC9-8416-11D4-AA50-0060B0EFCC9D}"},
  {L"PKxDiagInvalidEdges", L"BLxDiagnosis", 0, 0xE88, "{A6A1B4FA-C021-11D4-96D1-0010B57A8BC2}"},
  {L"PKxDiagInvalidInputBodies", L"BLxDiagnosis", 0, 0xE88, "{03124F97-A792-4B72-B8FA-E4FE27E817A1}"},
  {L"PKxDiagLoftedFlangeThickenFailure", L"BLxDiagnosis", 0, 0xE88, "{23D6F8F6-1F33-4903-9E58-1C3583B45908}"},
  {L"PKxDiagPathInvalid", L"BLxDiagnosis", 0, 0xE88, "{EDB37913-BA83-11D4-96D1-0010B57A8BC2}"},
  {L"PKxDiagPathLoopClosed", L"BLxDiagnosis", 0, 0xE88, "{20F4494B-7F5C-11D4-AA50-0060B0EFCC9D}"},
  {L"PKxDiagProfileDetached", L"BLxDiagnosis", 0, 0xE88, "{846DF505-787F-483C-AF2E-BF62D5BDCEBE}"},
  {L"PKxDiagStyleError", L"BLxDiagnosis", 0, 0xE88, "{B0B5D5EF-C355-4EAA-820D-73183D5F498F}"},
  {L"PKxDiagUnfoldReplacementFailed", L"BLxDiagnosis", 0, 0xE88, "{40D9A077-258D-4FD5-A265-477FE675A92D}"},
  {L"PKxDiagUnfoldStyleNotFound", L"BLxDiagnosis", 0, 0xE88, "{E92BE7F3-1F06-11D5-96EE-0010B57A8BC2}"},
  {L"PKxDiagUnfoldStyleValueInvalid", L"BLxDiagnosis", 0, 0xE88, "{E81F95EF-329C-11D5-9736-0010B50A9FAB}"},
  {L"PKxDoubleHemProfile", L"PKxHemProfile", 0, 0xF18, "{77C03471-85EF-11D4-AA51-0060B0EFCC9D}"},
  {L"PKxEdgeSetFlange", L"GYxStateSet", 0, 0xF98, "{FA7C9C79-B2F5-4E5A-9464-7B59B58D79FC}"},
  {L"PKxEdgeSetFlangeSet", L"GYxStateSet", 0, 0xF98, "{299B2DCE-80D8-43AD-9A2C-132F90BAC940}"},
  {L"PKxEdgeState", L"GYxEdge", 1, 0xF98, "{3BA63938-8D54-11D3-A992-0060B0EFCC9D}"},
  {L"PKxExtentsObserver", L"GYxNode", 0, 0xF18, "{3AB895E9-EE42-482F-AEAC-91BA4E9DC0C2}"},
  {L"PKxExtentsSet", L"GYxStateSet", 0, 0xF98, "{53DCDF19-7C22-4C83-8261-4EEF8C931A6C}"},
  {L"PKxFPTransposeSketchConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{1D294C0D-DC37-4B02-9D1E-5A60F1BE753F}"},
  {L"PKxFaceFeature", L"PKxBaseFlangeFeature", 1, 0xF18, "{C4C14B90-28FF-11D3-A94D-0060B0EFCC9D}"},
  {L"PKxFacePosConstraint", L"GYxDirectedConstraint", 1, 0xF18, "{3AB37C50-11AB-4FD4-A0D8-FCFB72891F17}"},
  {L"PKxFeatureTagAttribute", L"GYxAttribute", 0, 0xF18, "{DBFBB3FD-46D1-4667-A40F-A4AEE0DAF9B1}"},
  {L"PKxFlangeDistanceExtent", L"PKxFlangeExtent", 1, 0xF98, "{716090B3-212B-11D4-AA20-0060B0EFCC9D}"},
  {L"PKxFlangeExtent", L"GYxDirectedConstraint", 5, 0xF18, "{97DBCF9C-06B2-11D4-AA08-0060B0EFCC9D}"},
  {L"PKxFlangeExtentState", L"GYxState", 0, 0xF98, "{8F2822F9-8310-4A23-911E-1352C470BCE1}"},
  {L"PKxFlangeFeature", L"PKxBaseFlangeFeature", 0, 0xF18, "{C3DDDC08-97D0-11D3-A9A7-0060B0EFCC9D}"},
  {L"PKxFlangeOffsetExtent", L"PKxFlangeExtent", 0, 0xF98, "{843A19FE-0F0D-11D4-AA14-0060B0EFCC9D}"},
  {L"PKxFlangeProfile", L"GYxDirectedConstraint", 12, 0xF18, "{6BF0A0AA-97A5-11D3-A9A7-0060B0EFCC9D}"},
  {L"PKxFlangeWidthExtent", L"PKxFlangeExtent", 1, 0xF98, "{30892938-06B3-11D4-AA08-0060B0EFCC9D}"},
  {L"PKxFlatPatternAttribute", L"GYxAttribute", 0, 0xF18, "{1249FE41-0F26-11D4-8D7A-0060B0FBA64A}"},
  {L"PKxFlatPatternBodyCacheAttribute", L"GYxAttribute", 0, 0xF18, "{20A445FD-5673-4ABE-91AA-BB7BBB6EAE4F}"},
  {L"PKxFlatPatternInitialXformAttribute", L"GYxAttribute", 0, 0xF18, "{71D18EE0-ECB5-4F3F-BA6D-665B1AFBDEE2}"},
  {L"PKxFlatPatternOrientationAttribute", L"GYxAttribute", 0, 0xF18, "{5E64A984-2779-4226-BB49-ACFEF449CEE0}"},
  {L"PKxFlatPatternPartAttribute", L"GYxAttribute", 3, 0xF18, "{3A205AB4-251E-11D4-8D7F-0060B0FBA64A}"},
  {L"PKxFlatPatternProj", L"GYxDirectedConstraint", 1, 0xF18, "{DED39DA8-0D70-11D3-B713-0060B0FBA64A}"},
  {L"PKxFlatPatternRotationAttribute", L"GYxAttribute", 0, 0xF18, "{21004CF2-8441-42AB-87D1-ACFB02BF77F7}"},
  {L"PKxFlatPatternSketchAttribute", L"GYxAttribute", 0, 0xF18, "{E047663E-11B4-11D5-8DA3-0060B0FBA64A}"},
  {L"PKxFlatpatternComputeErrors", L"BLxDiagnoses", 0, 0xE88, "{2B9A6CD2-F0CF-4C54-918E-11DDA9F1096E}"},
  {L"PKxFoldAttribute", L"GYxAttribute", 0, 0xF18, "{F4786069-D09B-11D4-9721-0010B50A9FAB}"},
  {L"PKxFoldFeatureTagAttribute", L"GYxAttribute", 0, 0xF18, "{D938B973-5B02-4991-8D37-6DBE26D5A9F1}"},
  {L"PKxFoldType", L"GYxEnum", 0, 0xF18, "{06262CC1-87B9-11D4-8802-000021479C14}"},
  {L"PKxFullFlatPatternProj", L"PKxFlatPatternProj", 5, 0xF18, "{E4E57EF8-54E9-11D3-B71B-0060B0FBA64A}"},
  {L"PKxHemConnectionState", L"PKxCFlangeConnectionState", 0, 0xF98, "{B310B8E5-7AA3-11D4-AA50-0060B0EFCC9D}"},
  {L"PKxHemProfile", L"GYxDirectedConstraint", 2, 0xF18, "{914B3439-6FE9-11D4-AA4D-0060B0EFCC9D}"},
  {L"PKxLoftedFlangeBend", L"GYxStateSet", 0, 0xF18, "{1C73EC8E-91BB-4DB2-9ED8-32CC32D9B7F3}"},
  {L"PKxLoftedFlangeBendSet", L"GYxStateSet", 0, 0xF98, "{5F42F740-56FB-4F94-9DF7-DD2C805F08A5}"},
  {L"PKxLoftedFlangeFeature", L"PKxBaseFlangeFeature", 0, 0xF18, "{03CC1996-AE0E-41EC-B8E9-1E51A0B617A2}"},
  {L"PKxLoftedFlangeRegion", L"GYxStateSet", 0, 0xF18, "{2A85F4CC-A89A-4040-9BEB-A5B309FA0CFB}"},
  {L"PKxLoftedFlangeRegionCollector", L"GYxStateCollector", 0, 0xF18, "{38E4B1E6-D0EB-4842-A411-476F6CD0E457}"},
  {L"PKxLoftedFlangeRegionSet", L"GYxStateSet", 0, 0xF98, "{DC8AF818-5104-4612-86C0-9AE4BAE39D66}"},
  {L"PKxLoftedFlangeType", L"GYxEnum", 0, 0xF98, "{A2DF48D4-47AC-427B-A021-6E8D5C3E664C}"},
  {L"PKxOffsetDirectionType", L"GYxEnum", 0, 0xF18, "{5E50B969-A9BA-4BFB-A8DF-C32510788170}"},
  {L"PKxOppositeFace", L"GYxDirectedConstraint", 0, 0xF18, "{73CAC628-0B0C-4405-B69D-519FA8B23BAD}"},
  {L"PKxOverrideEdgePair", L"OzeIDed", 0, 0xF18, "{746BB6E6-A0D8-4772-BC5C-5440AFED836A}"},
  {L"PKxProfile", L"GYxDirectedConstraint", 1, 0xF18, "{9F58C23C-542B-11D3-B71B-0060B0FBA64A}"},
  {L"PKxProfileLoop", L"GYxObject", 0, 0xF18, "{872AC9CA-54CC-11D3-B71B-0060B0FBA64A}"},
  {L"PKxProfileState", L"GYxState", 1, 0xF18, "{E1913A46-54CE-11D3-B71B-0060B0FBA64A}"},
  {L"PKxPunchRepType", L"GYxEnum", 0, 0xF18, "{D776DFD1-1F1B-4F5F-99F8-3AC99688B4AA}"},
  {L"PKxQRNFlatPattern", L"GYxDirectedConstraint", 1, 0xF18, "{31DBA503-A204-4713-9A8B-79F91EA960D9}"},
  {L"PKxQRNFlatPatternAligner", L"GYxDirectedConstraint", 4, 0xF18, "{4D022958-D0AB-46E5-95DA-4D2192077BD8}"},
  {L"PKxQRNFlatPatternAlignerData", L"GYxStateSet", 1, 0xF98, "{4BB00236-78DD-4C58-B89B-621C4F7F3FF3}"},
  {L"PKxQRNFlatPatternAlignerDataCollector", L"GYxStateCollector", 0, 0xF18, "{18D844B8-D64D-4EBA-81D3-CE2BD48CAFD2}"},
  {L"PKxQRNFlatPatternNamedAligner", L"GYxDirectedConstraint", 0, 0xF18, "{DEB6F91B-4267-4699-B555-23184DB14EE7}"},
  {L"PKxRefoldFeature", L"PKxURBaseFeature", 0, 0xF18, "{3902E4D1-38B9-41EA-AB97-1F31F4D738DC}"},
  {L"PKxRefoldType", L"GYxEnum", 0, 0xF98, "{EBB23D6E-4FFE-4941-816C-FB20B410211F}"},
  {L"PKxReliefState", L"GYxState", 2, 0x8F18, "{499E9428-7697-11D3-A981-0060B0EFCC9D}"},
  {L"PKxReliefType", L"GYxEnum", 2, 0xF98, "{2B3E0C72-6097-11D3-A97A-0060B0EFCC9D}"},
  {L"PKxReliefTypeConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{B847E816-6E28-489F-9970-69B6409440C6}"},
  {L"PKxReliefTypeState", L"GYxState", 0, 0xF18, "{0D525DB6-DE3B-4454-B4D0-14AE20F5642E}"},
  {L"PKxResultArgsHolder", L"OzeVMeta", 0, 0xE88, "{28FF51C1-CF38-4DF0-859B-0B960ECB825D}"},
  {L"PKxRipType", L"GYxEnum", 0, 0xF98, "{115F4501-8B65-42EB-B550-5E896EF1E24A}"},
  {L"PKxRolledHemProfile", L"PKxHemProfile", 0, 0xF18, "{FD4843EB-7D2E-11D4-AA50-0060B0EFCC9D}"},
  {L"PKxSafeFaceEdgeDir", L"GYxFaceEdgeDir", 0, 0xF18, "{F67F0488-59CF-44BF-9359-D4570AE097B9}"},
  {L"PKxSettingsConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{526B3F3D-8C88-11D3-B2F2-0060B0EF6E1D}"},
  {L"PKxSheetMetalRuleStyle", L"JZxStyle", 4, 0xF18, "{10D6C06B-6923-4608-AC0F-3CC70F5568A2}"},
  {L"PKxSheetMetalRuleStyleConstraint", L"GYxDirectedConstraint", 0, 0xF98, "{33B05D59-E75C-478D-AC70-90FE6B9F49E3}"},
  {L"PKxSheetMetalRuleStyleState", L"GYxState", 1, 0xF98, "{68821F22-0C2C-4EA8-BBCB-CE040419F5D4}"},
  {L"PKxSheetMetalUnfoldStyle", L"JZxStyle", 3, 0xF18, "{DA6B0B3E-647A-41F5-BD1F-A98D13E23F09}"},
  {L"PKxTearDropHemProfile", L"PKxHemProfile", 0, 0xF18, "{72E8B3EB-7948-11D4-AA50-0060B0EFCC9D}"},
  {L"PKxTransformedFeatureListState", L"GYxState", 3, 0xF18, "{5CBF4E92-2A99-11D4-8D7F-0060B0FBA64A}"},
  {L"PKxTransitionConstraint", L"GYxDirectedConstraint", 2, 0xF18, "{07B89A4F-09B8-11D5-96E6-0010B57A8BC2}"},
  {L"PKxTransitionState", L"GYxState", 2, 0xF98, "{265034E9-084C-11D5-96E5-0010B57A8BC2}"},
  {L"PKxURBaseFeature", L"GYxBrowserCollector", 0, 0x8F18, "{4CA69BC5-45EC-47FA-9B10-A646158FDC41}"},
  {L"PKxURCopySketchConstraint", L"GYxDirectedConstraint", 0, 0xF18, "{C4DEAA7B-86BF-4D94-8E4B-DBA312CF8F8A}"},
  {L"PKxUnBendFeature", L"PKxURBaseFeature", 0, 0xF18, "{F3DBA9D8-EEF7-4D88-9106-9C9E5210D239}"},
  {L"PKxUnBendType", L"GYxEnum", 0, 0xF98, "{4688EBA3-5C22-4222-B151-114863B0F42E}"},
  {L"PKxUnconsumedSketchXformCollector", L"GYxStateCollector", 0, 0xF18, "{9E9570C8-BCAD-476C-BEF9-38255F140260}"},
  {L"PKxUnconsumedSketchXformStateSet", L"GYxStateSet", 0, 0xF18, "{7E15AA39-CBB3-4154-87B7-EA7C8AC39451}"},
  {L"PKxUnfoldStyleConstraint", L"GYxDirectedConstraint", 2, 0xF98, "{262EA00C-09C4-11D5-8DA3-0060B0FBA64A}"},
  {L"PKxUnfoldStyleState", L"GYxState", 2, 0xF98, "{90B64134-02D8-11D5-8DA2-0060B0FBA64A}"},
  {L"PKxUnfolderDiagnosis", L"BLxDiagnosis", 1, 0xE88, "{CAF9EE28-70BB-42D4-AE06-225438431728}"},
  {L"PKxUserSettingsAttribute", L"GYxAttribute", 18, 0xF18, "{60452313-0D7A-11D3-B2EC-0060B0EF6E1D}"},
};
// clang-format on

std::vector<OzeMetaType const*> ClassesOfModule()
{
  std::vector<OzeMetaType const*> classes = OzeMetaType::All();
  std::erase_if(classes, [](OzeMetaType const* record) { return record->GetModuleGuid() != kModuleGuid; });
  return classes;
}

TEST(ClassRegistry, EveryClassIsRegisteredAsDocumentsKnowItAndNoOther)
{
  for (Row const& row : kRegistry) {
    SCOPED_TRACE(BLx::MakeNarrowString(std::wstring(row.name)));
    OzeMetaType const* const record = OzeMetaType::Find(row.name);
    if (!record) {
      ADD_FAILURE() << "it is missing";
      continue;
    }
    EXPECT_EQ(record->GetModuleGuid(), kModuleGuid);
    EXPECT_EQ(record->GetBase()->GetName(), row.base);
    EXPECT_EQ(record->GetVersion(), row.version);
    EXPECT_EQ(record->GetFlags(), row.flags);
    EXPECT_EQ(record->GetClassGuid().Text(), row.guid);
    bool const embedsOne = row.name == L"PKxDiagStyleError" || row.name == L"PKxUnfolderDiagnosis" ||
                           row.name == L"GYxPunchToolTransformMap";
    EXPECT_EQ(record->GetContainedTypes().size(), embedsOne ? 2u : 1u);
  }
  EXPECT_EQ(std::size(kRegistry), 155u);
  EXPECT_EQ(ClassesOfModule().size(), 155u);
}

TEST(ClassRegistry, NoTwoClassesOfHostAndModuleShareAGuid)
{
  std::map<BLxGUID, std::wstring> names;
  for (OzeMetaType const* record : OzeMetaType::All())
    EXPECT_EQ(names.emplace(record->GetClassGuid(), record->GetName()).first->second, record->GetName());
}

TEST(ClassRegistry, ObjectsAreMadeExactlyAsTheFlagsSay)
{
  for (OzeMetaType const* record : ClassesOfModule()) {
    SCOPED_TRACE(BLx::MakeNarrowString(record->GetName()));
    OzeDatabase document;
    EXPECT_EQ(record->Construct(document.GetMainSegment()).HasTarget(),
              (record->GetFlags() & OzeMetaType::kAbstract) == 0);
    EXPECT_EQ(record->New(document.GetMainSegment()).HasTarget(),
              (record->GetFlags() & OzeMetaType::kDefaultConstructible) != 0);
  }
}

// An object without any of its references is the worst that a damaged record can be.
TEST(ClassRegistry, AnEmptyObjectOfEveryLayoutIsSavedAndThenLoadedOrRefused)
{
  for (OzeMetaType const* record : ClassesOfModule()) {
    for (std::uint16_t version = 0; version <= record->GetVersion(); ++version) {
      SCOPED_TRACE(BLx::MakeNarrowString(record->GetName()) + " of version " + std::to_string(version));
      OzeDatabase document;
      record->Construct(document.GetMainSegment());
      std::vector<std::uint8_t> bytes;
      ASSERT_EQ(document.SaveToBytes(bytes, {{record->GetName(), version}}), BLxResult());
      BLxResult result;
      EXPECT_TRUE(OzeDatabase::LoadFromBytes(bytes, result) || result.IsError());
    }
  }
}

}  // namespace

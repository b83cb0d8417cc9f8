#include "Plekt/Styles/PKxOptionTypes.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(PKxBendAngleRepType, GYxEnum, 0, 0xF98, "{CE59B7F5-75ED-49EB-B483-D5D85EA56473}")
OZE_CLASS(PKxBendTransitionType, GYxEnum, 1, 0xF18, "{3061A607-9588-11D4-AA53-0060B0EFCC9D}")
OZE_CLASS(PKxBendType, PKxConnectionType, 0, 0xF18, "{3BCC6772-A904-11D3-A9B3-0060B0EFCC9D}")
OZE_CLASS(PKxConnectionType, GYxEnum, 0, 0xF18, "{68E9AF5E-A8E5-11D3-A9B3-0060B0EFCC9D}")
OZE_CLASS(PKxContourRollType, GYxEnum, 0, 0xF98, "{7777785F-9CA9-45B4-9890-E020C7DF743F}")
OZE_CLASS(PKxCornerTypeEnum, GYxEnum, 0, 0xF18, "{AFD8A8E0-5A7D-11D3-8F92-0800690F1F8B}")
OZE_CLASS(PKxFoldType, GYxEnum, 0, 0xF18, "{06262CC1-87B9-11D4-8802-000021479C14}")
OZE_CLASS(PKxLoftedFlangeType, GYxEnum, 0, 0xF98, "{A2DF48D4-47AC-427B-A021-6E8D5C3E664C}")
OZE_CLASS(PKxOffsetDirectionType, GYxEnum, 0, 0xF18, "{5E50B969-A9BA-4BFB-A8DF-C32510788170}")
OZE_CLASS(PKxPunchRepType, GYxEnum, 0, 0xF18, "{D776DFD1-1F1B-4F5F-99F8-3AC99688B4AA}")
OZE_CLASS(PKxRefoldType, GYxEnum, 0, 0xF98, "{EBB23D6E-4FFE-4941-816C-FB20B410211F}")
OZE_CLASS(PKxReliefType, GYxEnum, 2, 0xF98, "{2B3E0C72-6097-11D3-A97A-0060B0EFCC9D}")
OZE_CLASS(PKxRipType, GYxEnum, 0, 0xF98, "{115F4501-8B65-42EB-B550-5E896EF1E24A}")
OZE_CLASS(PKxUnBendType, GYxEnum, 0, 0xF98, "{4688EBA3-5C22-4222-B151-114863B0F42E}")

// Old documents hold the defaults of the time when these types had fewer choices.

BLxResult PKxBendTransitionType::PostRestoreMigrate(OzeMetaContext&)
{
  m_default = kTypeDefault;
  return {};
}

BLxResult PKxCornerTypeEnum::PostRestore(OzeMetaContext&)
{
  m_default = std::max(m_default, kTypeDefault);
  return {};
}

BLxResult PKxReliefType::PostRestore(OzeMetaContext&)
{
  m_default = kTypeDefault;
  return {};
}

BLxResult PKxReliefType::PostRestoreMigrate(OzeMetaContext& context)
{
  // The number that means a tear today was a straight relief then.
  if (GetValue() == kTear)
    SetValue(kStraight);
  return PostRestore(context);
}

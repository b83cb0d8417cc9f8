#pragma once

// The frame of a library file; the rest of a record belongs to the class of its style.
//
//   <StyleLibrary Format="13">
//     <Style Collection="SheetMetalRules" Name="Steel" InternalName="Steel" EditFlag="0" Version="4" ...>
//       <SubStyle Type="UnfoldStyle" Name="Shop table" InternalName="Shop table"/>
namespace QHxXmlKeys {
inline constexpr wchar_t kLibrary[] = L"StyleLibrary";
inline constexpr wchar_t kFormat[] = L"Format";
inline constexpr wchar_t kStyle[] = L"Style";
inline constexpr wchar_t kCollection[] = L"Collection";
inline constexpr wchar_t kName[] = L"Name";
inline constexpr wchar_t kInternalName[] = L"InternalName";
inline constexpr wchar_t kEditFlag[] = L"EditFlag";
inline constexpr wchar_t kVersion[] = L"Version";
inline constexpr wchar_t kSubStyleType[] = L"Type";
}  // namespace QHxXmlKeys

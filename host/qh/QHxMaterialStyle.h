#pragma once

#include "host/qh/JZxStyle.h"

// A material, known by its name. The library always has one: the one called DefaultName().
class QHxMaterialStyle : public JZxStyle {
  OZE_PERSISTENT(QHxMaterialStyle)

public:
  using JZxStyle::JZxStyle;
  using JZxStyle::operator=;

  static std::wstring DefaultName();

  std::wstring GetStylesCollectionName() const override;
  std::string const& GetInternalStylesCollectionName() const override;
};

// What a punch's record tells a punch table.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>

#include "host/blx/BLxGUID.h"
#include "host/kyge/KyGePoint3d.h"

class OzeFields;

class IFxHoleDataToleranceInfo {
public:
  virtual ~IFxHoleDataToleranceInfo() = default;

  virtual double Upper() const = 0;
  virtual double Lower() const = 0;
  virtual std::int32_t Precision() const = 0;
  virtual std::int32_t Kind() const = 0;
  virtual bool HasText() const = 0;
  virtual std::wstring Text1() const = 0;
  virtual std::wstring Text2() const = 0;
  virtual void Set(bool hasText, std::wstring first, std::wstring second) = 0;
};

struct TJxPunchData {
  // A copy of what such an interface has answered.
  struct Tolerance {
    double upper = 0, lower = 0;
    std::int32_t precision = 0, kind = 0;
    bool hasText = false;
    std::wstring first, second;

    static Tolerance Of(IFxHoleDataToleranceInfo const& info);
    void Fields(OzeFields& f);
  };

  struct Argument {
    enum EArgType : std::int32_t { kReal = 1, kThread = 2 };

    EArgType type = kReal;
    double value = 0;
    std::wstring text;

    void Fields(OzeFields& f);
  };

  std::wstring punchId;
  bool punchIdValid = true;
  double depth = 0;
  bool depthValid = true;
  double foldedAngle = 0;
  std::optional<Tolerance> angleTolerance;
  BLxGUID currentTemplate, originalTemplate;
  std::map<std::int32_t, Argument> arguments;  // by position

  void Fields(OzeFields& f);
};

struct TJxCenterData {
  std::uint32_t number = 0;  // of its sketch point
  std::string robustId;
  KyGePoint3d first, second;  // both where it was punched

  void Fields(OzeFields& f);
};

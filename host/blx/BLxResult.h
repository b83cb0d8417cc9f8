#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class BLxDiagnosis;

// A code's first hexadecimal digit says what it is: 0xE error, 0xA warning, 0x2 status, 0x6 plain text. The
// third and fourth digit name the library that owns its text.

// A bare status: no place, no arguments.
struct BLxResultCode {
  std::uint32_t code;
};

// A failure with its place and the arguments of its text.
struct BLxError {
  // The line comes from a builtin because clang-tidy 14 cannot read std::source_location.
  BLxError(std::uint32_t code, std::string file = {}, std::vector<std::wstring> arguments = {},
           std::uint_least32_t line = __builtin_LINE());

  std::uint32_t code;
  std::string file;  // folder and name without extension: "Main/PKxCut"
  std::vector<std::wstring> arguments;
  std::uint_least32_t line;
};
using BLxWarning = BLxError;

// Finds a diagnosis again, or null once it was deleted. Diagnoses are persistent objects, which this library
// does not know.
class BLxDiagnosisLink {
public:
  virtual ~BLxDiagnosisLink() = default;
  virtual BLxDiagnosis* Get() const = 0;
};

// The outcome of an operation; cheap to copy. Only success is OK: a warning and a bare status are not, though
// neither is an error. Making a result posts no message.
//
//   BLxResult result = CreatePlate();
//   result.KeepFirst(JoinToBody());
//   if (!body) return BLxError(kNoTargetBody, "Main/PKxPlate");
class BLxResult {
public:
  BLxResult() = default;  // success
  BLxResult(BLxResultCode status);
  BLxResult(BLxError const& failure);

  // An error of its own that travels up unchanged.
  static BLxResult UserInterrupt();

  bool IsOk() const { return m_code == 0; }
  bool IsError() const;
  bool IsWarning() const;
  bool IsUserInterrupt() const;
  // 3 error, 2 warning, 1 status, 0 success.
  int Severity() const;

  // The code; 0 for success.
  std::uint32_t GetStringId() const { return m_code; }
  // The text of an id with its places %1 to %5 unfilled.
  static std::wstring const& GetStringFromId(std::uint32_t id);
  // The text of the code with the arguments filled in; empty for success.
  std::wstring Text() const;
  // Code, place and arguments; none after a bare code.
  std::optional<BLxError> GetError() const;

  // The record that travels with this result, or null. See BLxDiagnosis::AttachDiagnosisToResult.
  BLxDiagnosis* GetDiagnosis() const;
  void SetDiagnosis(std::shared_ptr<BLxDiagnosisLink const> diagnosis);

  // Takes `next` only while this result is OK, so a chain of steps keeps its first failure.
  BLxResult& KeepFirst(BLxResult const& next);

  // Both compare codes alone.
  friend bool operator==(BLxResult const& a, BLxResult const& b) { return a.m_code == b.m_code; }
  friend bool operator==(BLxResult const& result, std::uint32_t code) { return result.m_code == code; }

  // "OK", or the code and its text.
  friend std::ostream& operator<<(std::ostream& out, BLxResult const& result);

private:
  struct Details;

  std::uint32_t m_code = 0;
  std::shared_ptr<Details const> m_details;
};

#include "host/blx/BLxResult.h"

#include <mutex>
#include <ostream>
#include <set>

#include "host/blx/BLxText.h"

namespace {

constexpr std::uint32_t kUserInterrupt = 0xE0010001;
constexpr std::uint32_t kErrorDigit = 0xE, kWarningDigit = 0xA;

std::uint32_t FirstDigit(std::uint32_t code)
{
  return code >> 28;
}

}  // namespace

struct BLxResult::Details {
  std::optional<BLxError> error;
  std::shared_ptr<BLxDiagnosisLink const> diagnosis;
};

BLxError::BLxError(std::uint32_t code, std::string file, std::vector<std::wstring> arguments,
                   std::uint_least32_t line)
    : code(code), file(std::move(file)), arguments(std::move(arguments)), line(line)
{
}

BLxResult::BLxResult(BLxResultCode status) : m_code(status.code) {}

BLxResult::BLxResult(BLxError const& failure)
    : m_code(failure.code), m_details(std::make_shared<Details>(Details{failure, nullptr}))
{
}

BLxResult BLxResult::UserInterrupt()
{
  return BLxResultCode{kUserInterrupt};
}

bool BLxResult::IsError() const
{
  return FirstDigit(m_code) == kErrorDigit;
}

bool BLxResult::IsWarning() const
{
  return FirstDigit(m_code) == kWarningDigit;
}

bool BLxResult::IsUserInterrupt() const
{
  return m_code == kUserInterrupt;
}

int BLxResult::Severity() const
{
  if (IsOk())
    return 0;
  if (IsError())
    return 3;
  return IsWarning() ? 2 : 1;
}

std::wstring const& BLxResult::GetStringFromId(std::uint32_t id)
{
  // Kept here, so that the reference outlives the library that the text came from.
  static std::set<std::wstring> handedOut;
  static std::mutex mutex;
  std::wstring text = BLx::LoadBLxMessage(id, L"%1", L"%2", L"%3", L"%4", L"%5");
  std::scoped_lock const lock(mutex);
  return *handedOut.insert(std::move(text)).first;
}

std::wstring BLxResult::Text() const
{
  std::optional<BLxError> const error = GetError();
  return BLx::LoadBLxMessage(m_code, error ? error->arguments : std::vector<std::wstring>());
}

std::optional<BLxError> BLxResult::GetError() const
{
  return m_details ? m_details->error : std::nullopt;
}

BLxDiagnosis* BLxResult::GetDiagnosis() const
{
  return m_details && m_details->diagnosis ? m_details->diagnosis->Get() : nullptr;
}

void BLxResult::SetDiagnosis(std::shared_ptr<BLxDiagnosisLink const> diagnosis)
{
  m_details = std::make_shared<Details>(Details{GetError(), std::move(diagnosis)});
}

BLxResult& BLxResult::KeepFirst(BLxResult const& next)
{
  if (IsOk())
    *this = next;
  return *this;
}

std::ostream& operator<<(std::ostream& out, BLxResult const& result)
{
  if (result.IsOk())
    return out << "OK";
  out << BLx::FormatString8(L"0x%08X %s", result.m_code, result.Text().c_str());
  if (std::optional<BLxError> const error = result.GetError(); error && !error->file.empty())
    out << " (" << error->file << ':' << error->line << ')';
  return out;
}

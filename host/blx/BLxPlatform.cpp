// All that this library asks of the operating system.

#include "host/blx/BLxPlatform.h"

#include <dlfcn.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <system_error>
#include <utility>

#include "host/blx/BLxText.h"
#include "host/blx/BLxTextLibrary.h"
#include "host/blx/BLxUtil.h"

namespace {

namespace fs = std::filesystem;

std::vector<std::wstring>& DebugLines()
{
  static std::vector<std::wstring> lines;
  return lines;
}

fs::path const& HostLibraryFolder()
{
  static fs::path const folder = [] {
    Dl_info self{};
    dladdr(reinterpret_cast<void*>(&DebugLines), &self);
    return fs::absolute(self.dli_fname).lexically_normal().parent_path();
  }();
  return folder;
}

class PrivateFolder {
public:
  PrivateFolder() : m_path(fs::temp_directory_path() / "plekt-XXXXXX")
  {
    if (!mkdtemp(m_path.data()))
      throw std::system_error(errno, std::generic_category(), "cannot make " + m_path);
  }

  ~PrivateFolder()
  {
    std::error_code ignored;
    if (getpid() == m_maker)  // a forked child leaves it to its parent
      fs::remove_all(m_path, ignored);
  }

  std::string const& Path() const { return m_path; }

private:
  std::string m_path;
  pid_t m_maker = getpid();
};

}  // namespace

bool BLxUtil::EnvVarExistsAndEquals(char const* name, char const* value)
{
  char const* const found = std::getenv(name);
  return found && std::string_view(found) == value;
}

std::wstring BLxUtil::GetTempDirEnvVar()
{
  static PrivateFolder const folder;
  return BLx::MakeWideString(folder.Path());
}

bool BLxUtil::GetLPResourceDLLPath(std::wstring const& file, std::wstring& path)
{
  char const* const chosen = std::getenv("PLEKT_TEXTS");
  fs::path const folder = chosen && *chosen ? chosen : HostLibraryFolder();
  fs::path const texts = (folder / BLx::MakeNarrowString(file)).replace_extension(".txt");
  path = BLx::MakeWideString(texts);
  std::error_code ignored;
  return fs::is_regular_file(texts, ignored);
}

std::wstring BLxUtil::GetRunnableDLLPathName(std::wstring const& file)
{
  return BLx::MakeWideString(HostLibraryFolder() / BLx::MakeNarrowString(file));
}

void* BLxUtil::LoadLibraryExW(std::wstring const& path, std::uint32_t flags)
{
  if (path.empty())
    return nullptr;
  std::string const file = BLx::MakeNarrowString(path);
  if ((flags & kLoadAsDataFile) != 0)
    return BLxTextLibrary::Open(file);
  // The class records of a library stay registered, so its code has to stay as well.
  return dlopen(file.c_str(), RTLD_LAZY | RTLD_NODELETE);
}

void* GetProcAddress(void* library, char const* entry)
{
  return library && !BLxTextLibrary::IsOpen(library) ? dlsym(library, entry) : nullptr;
}

bool FreeLibrary(void* library)
{
  return library && (BLxTextLibrary::Close(library) || dlclose(library) == 0);
}

void OutputDebugStringW(wchar_t const* text)
{
  std::wstring const& line = DebugLines().emplace_back(text);
  std::fputs(BLx::MakeNarrowString(line.ends_with(L'\n') ? line : line + L'\n').c_str(), stderr);
}

std::string BLx::LastLoadFailure()
{
  char const* const reason = dlerror();
  return reason ? reason : "";
}

std::vector<std::wstring> BLx::TakeDebugLines()
{
  return std::exchange(DebugLines(), {});
}

// Every message id in the sources has exactly one text.

#include <gmock/gmock.h>

#include <charconv>
#include <filesystem>
#include <fstream>

#include "host/blx/BLxText.h"

namespace {

namespace fs = std::filesystem;

fs::path const kRoot = PLEKT_SOURCE_DIR;

// Eight digits: the kind (status, text, warning, error), a zero, the number of a library, and four more.
std::optional<std::uint32_t> IdAt(std::string_view text)
{
  std::uint32_t id = 0;
  if (std::from_chars(text.data(), text.data() + text.size(), id, 16).ptr != text.data() + 8)
    return std::nullopt;
  bool const isId = std::set{0x20u, 0x60u, 0xA0u, 0xE0u}.contains(id >> 24) && (id >> 16 & 0xFF) != 0;
  return isId ? std::optional(id) : std::nullopt;
}

std::map<std::uint32_t, fs::path> IdsInSources()
{
  std::map<std::uint32_t, fs::path> ids;
  for (char const* folder : {"host", "Plekt", "commands"}) {
    for (fs::path const& source : fs::recursive_directory_iterator(kRoot / folder)) {
      if (source.extension() != ".h" && source.extension() != ".cpp")
        continue;
      std::ifstream in(source);
      std::string const text(std::istreambuf_iterator<char>(in), {});
      for (std::size_t at = text.find("0x"); at != std::string::npos; at = text.find("0x", at + 1)) {
        if (std::optional<std::uint32_t> const id = IdAt(std::string_view(text).substr(at + 2)))
          ids.emplace(*id, source.lexically_relative(kRoot));
      }
    }
  }
  return ids;
}

TEST(MessageTexts, EveryIdInTheSourcesHasOne)
{
  auto const ids = IdsInSources();
  ASSERT_GT(ids.size(), 100u);
  for (auto const& [id, source] : ids) {
    if (!BLx::HasText(id))
      ADD_FAILURE() << BLx::FormatString8(L"%08X", id) << " in " << source.string();
  }
}

TEST(MessageTexts, NoIdHasTwoAndTheyStandInOrder)
{
  std::set<std::uint32_t> seen;
  for (char const* file : {"host/blx/HostTexts.txt", "PlektRes/PlektRes.txt"}) {
    std::ifstream lines(kRoot / file);
    std::uint32_t last = 0;
    for (std::string line; std::getline(lines, line);) {
      std::optional<std::uint32_t> const id = IdAt(line);
      EXPECT_TRUE(id ? seen.insert(*id).second : line.empty() || line[0] == '#') << file << ": " << line;
      EXPECT_GE(id.value_or(last), last) << file << ": " << line;
      last = id.value_or(last);
    }
  }
  EXPECT_GT(seen.size(), 100u);
}

}  // namespace

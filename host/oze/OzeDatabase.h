#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/blx/BLxVersionInfo.h"
#include "host/oze/OzeSegment.h"

class IFxInterfaceSet;
class OzeInterface;

// A document: its segments and the interfaces that it offers. A new one has the main segment alone.
class OzeDatabase {
public:
  static constexpr wchar_t const* kBrepSegment = L"PkBrepSegment";
  static constexpr wchar_t const* kGraphicsSegment = L"PkGraphicsSegment";

  // Layouts by class name. A class named here is written as that older version of it was: the code that reads
  // an old layout also writes it, so every migration can be tested without files from elsewhere.
  using Versions = std::map<std::wstring, std::uint16_t>;

  OzeDatabase();
  OzeDatabase(OzeDatabase const&) = delete;
  OzeDatabase& operator=(OzeDatabase const&) = delete;
  ~OzeDatabase();

  OzeSegment* GetMainSegment() const;
  // Null when there is none.
  OzeSegment* FindSegment(std::wstring_view name) const;
  // The segment of that name, made if there is none yet.
  OzeSegment* MakeSegment(std::wstring name);

  IFxInterfaceSet* GetInterfaceSet();
  BLxVersionInfo GetVersion() const;
  // A segment has announced a change since the document was made, loaded or saved.
  bool IsChanged() const { return m_changed; }

  // Replaces the file only once the new one is complete. References that leave the document are stored empty.
  BLxResult Save(std::filesystem::path const& file, Versions const& older = {}) const;

  // Makes all objects, reads all records, runs the restore step of each object in order of id, and then the
  // migrators. Null, with the reason in `result`, for a file that is missing, damaged, or holds an unknown
  // class or a newer version of one. A restore step that answers a failure is only reported.
  static std::unique_ptr<OzeDatabase> Load(std::filesystem::path const& file, BLxResult& result);

  // The same in memory, without the checksum that seals a file.
  BLxResult SaveToBytes(std::vector<std::uint8_t>& bytes, Versions const& older = {}) const;
  static std::unique_ptr<OzeDatabase> LoadFromBytes(std::vector<std::uint8_t> bytes, BLxResult& result);

private:
  friend class OzeSegment;
  friend class OzeDocumentReader;
  friend class OzeDocumentWriter;

  std::unique_ptr<IFxInterfaceSet> m_interfaceSet;
  std::vector<std::unique_ptr<OzeInterface>> m_interfaces;
  std::vector<std::unique_ptr<OzeSegment>> m_segments;
  mutable bool m_changed = false;
};

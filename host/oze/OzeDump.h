#pragma once

#include <list>
#include <string>
#include <utility>
#include <vector>

#include "host/oze/OzeRef.h"

// The named values that an object shows of itself. Markup in a text is passed on as it is.
struct OzeDumpAttrs {
  void Add(std::wstring const& name, std::wstring const& text);
  void Add(std::wstring const& name, wchar_t const* text);
  void Add(std::wstring const& name, bool value);

  // How an inspection calls the target: its Dump_Name, or "NULL".
  static std::wstring GetName(OzeRefBase const& object);

  std::vector<std::pair<std::wstring, std::wstring>> entries;
};

// The objects that an inspection shows below an object.
struct OzeDumpChildren {
  // Skips a reference without target.
  void Add(OzeRefBase const& child);
  // A heading that is no object, with children of its own.
  OzeDumpChildren& AddTemporary(std::wstring const& name);

  std::wstring heading;
  std::vector<OzeRefBase> objects;
  std::list<OzeDumpChildren> groups;
};

/*
 * Keeps the register of style kinds: a factory enters itself when built, leaves when destroyed,
 * and is found by its collection name.
 */
#include "host/qh/QHxStylesFactory.h"

#include <algorithm>

namespace {

std::vector<QHxStylesFactory const*>& Factories()
{
  // Built on first use, so static factories in other source files can register at startup in
  // whatever order. It is complete before their constructors end, and so outlives them and still
  // serves their destructors.
  static std::vector<QHxStylesFactory const*> factories;
  return factories;
}

}  // namespace

QHxStylesFactory::QHxStylesFactory(char const* collection, Creator create, Number currentVersion,
                                   Number libraryFormat)
    : m_collection(collection),
      m_create(create),
      m_currentVersion(currentVersion),
      m_libraryFormat(libraryFormat)
{
  Factories().push_back(this);
}

QHxStylesFactory::~QHxStylesFactory()
{
  std::erase(Factories(), this);
}

QHxStylesFactory const* QHxStylesFactory::Find(std::string const& collection)
{
  auto const found = std::ranges::find(Factories(), collection, &QHxStylesFactory::m_collection);
  return found != Factories().end() ? *found : nullptr;
}

std::vector<QHxStylesFactory const*> const& QHxStylesFactory::All()
{
  return Factories();
}

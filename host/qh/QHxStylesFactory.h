#pragma once

#include <cstddef>
#include <string>
#include <vector>

class JZxStyle;
class QHxXmlElement;

// Makes a kind of style known to the library, for as long as this object lives.
class QHxStylesFactory {
public:
  // Builds a style from its XML record, in the transient segment.
  using Creator = JZxStyle* (*)(QHxXmlElement const&, int version);
  using Number = int (*)();

  // `libraryFormat`: the oldest format of library files that can hold this kind.
  QHxStylesFactory(char const* collection, Creator, Number currentVersion, Number libraryFormat);
  QHxStylesFactory(QHxStylesFactory const&) = delete;
  QHxStylesFactory& operator=(QHxStylesFactory const&) = delete;
  ~QHxStylesFactory();

  static QHxStylesFactory const* Find(std::string const& collection);  // null: an unknown kind
  static std::vector<QHxStylesFactory const*> const& All();            // in order of registration

  std::string const& Collection() const { return m_collection; }
  JZxStyle* Create(QHxXmlElement const& record, int version) const { return m_create(record, version); }
  int CurrentVersion() const { return m_currentVersion(); }
  int LibraryFormat() const { return m_libraryFormat(); }

private:
  std::string m_collection;
  Creator m_create;
  Number m_currentVersion;
  Number m_libraryFormat;
};

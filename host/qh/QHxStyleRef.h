#pragma once

#include "host/oze/OzeRef.h"
#include "host/qh/JZxStyle.h"

class OzeStream;

// A field that holds a style and counts as one use of it:
//
//   QHxStyleRef<PKxSheetMetalUnfoldStyle> m_style{this};
//
// An owner in a document only ever holds styles of that document: given one of the library or of another
// document, it takes its document's copy (QHxLocalStylesManager::Adopt). The holder is an ordinary field of
// OzeFields, and counts its use by itself after a load and in a clone.
class QHxStyleRefBase {
public:
  explicit QHxStyleRefBase(OzeIDed* owner) : m_owner(owner) {}
  QHxStyleRefBase(QHxStyleRefBase const&) = delete;
  QHxStyleRefBase& operator=(QHxStyleRefBase const& other);
  ~QHxStyleRefBase();

  bool IsSet() const { return !m_style.IsNull(); }  // also when the style has been deleted
  bool HasTarget() const { return m_style.HasTarget(); }
  bool operator==(OzeRefBase const& style) const { return m_style == style; }
  bool IsTargetCached() const { return m_style && m_style->IsCached(); }

  void Save(OzeStream&) const;
  void Load(OzeStream&);

protected:
  void Assign(OzeRef<JZxStyle> const&);

  OzeRef<JZxStyle> m_style;

private:
  void Hold(OzeRef<JZxStyle> const&);

  OzeIDed* m_owner;
};

template <class T>
class QHxStyleRef : public QHxStyleRefBase {
public:
  QHxStyleRef(OzeIDed* owner) : QHxStyleRefBase(owner) {}
  QHxStyleRef& operator=(QHxStyleRef const&) = default;
  QHxStyleRef& operator=(OzeRef<T> const& style)
  {
    Assign(style);
    return *this;
  }

  OzeRef<T> Get() const { return OzeCast<T>(m_style); }
};

template <class T>
void OzeSaveData(QHxStyleRef<T> const& holder, OzeStream& stream)
{
  holder.Save(stream);
}

template <class T>
void OzeLoadData(QHxStyleRef<T>& holder, OzeStream& stream)
{
  holder.Load(stream);
}

#include "host/qh/QHxStyleRef.h"

#include "host/oze/OzeFields.h"
#include "host/qh/QHxStylesManager.h"

QHxStyleRefBase& QHxStyleRefBase::operator=(QHxStyleRefBase const& other)
{
  if (this != &other)
    Assign(other.m_style);
  return *this;
}

QHxStyleRefBase::~QHxStyleRefBase()
{
  Hold({});
}

void QHxStyleRefBase::Save(OzeStream& stream) const
{
  stream.Write(m_style);
}

// Also the way of a clone, which may lie in another document than its source. During a load the collections
// aren't read yet, and must be left alone.
void QHxStyleRefBase::Load(OzeStream& stream)
{
  OzeRef<JZxStyle> style;
  stream.Read(style);
  if (Oze::DatabaseOf(style) == Oze::DatabaseOf(m_owner))
    Hold(style);
  else
    Assign(style);
}

void QHxStyleRefBase::Assign(OzeRef<JZxStyle> const& style)
{
  OzeDatabase* const document = Oze::DatabaseOf(m_owner);
  Hold(document && style ? QHxLocalStylesManager::Of(*document)->Adopt(style) : style);
}

void QHxStyleRefBase::Hold(OzeRef<JZxStyle> const& style)
{
  if (style)
    ++style->m_uses;
  if (m_style)
    --m_style->m_uses;
  m_style = style;
}

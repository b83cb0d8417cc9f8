#include "host/tjx/entities/TJxENTITY.h"

#include <algorithm>
#include <utility>

#include "host/tjx/occ/entities/Record.h"

using tjx::EntityKind;
using tjx::occ::Body;
using tjx::occ::Record;

TJxENTITY::TJxENTITY(Record* record) : m_record(record)
{
  if (record && record->handles++ == 0 && record->body && record->kind != EntityKind::Body)
    ++record->body->held;
}

TJxENTITY::TJxENTITY(TJxENTITY const& entity, EntityKind onlyIf)
    : TJxENTITY(entity.m_record && entity.m_record->kind == onlyIf ? entity.m_record : nullptr)
{
}

TJxENTITY& TJxENTITY::operator=(TJxENTITY other) noexcept
{
  std::swap(m_record, other.m_record);
  return *this;
}

TJxENTITY::~TJxENTITY()
{
  if (m_record && --m_record->handles == 0)
    tjx::occ::LastHandleGone(m_record);
}

TJxENTITY::operator bool() const
{
  return m_record && m_record->body;
}

bool TJxENTITY::Is(EntityKind kind) const
{
  return *this && m_record->kind == kind;
}

std::uint64_t TJxENTITY::Id() const
{
  return m_record ? m_record->number : 0;
}

TJxENTITY TJxENTITY::FromId(std::uint64_t id)
{
  for (tjx::occ::Body* body : tjx::occ::AllBodies()) {
    if (body->number == id)
      return body->Self();
    for (auto const& records : body->table.lists) {
      if (auto const found = std::ranges::find(records, id, &Record::number); found != records.end())
        return TJxENTITY(*found);
    }
  }
  return {};
}

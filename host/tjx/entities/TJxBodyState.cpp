#include "host/tjx/entities/TJxBodyState.h"

#include "host/tjx/occ/entities/Record.h"

using tjx::EntityKind;
using namespace tjx::occ;

class TJxBodyState {
public:
  explicit TJxBodyState(Body& body);
  /// Null when the state is another body's.
  Body* BodyIfNamedBy(TJxBODY const& body) const;
  bool IsCurrent() const { return m_body && BodyOf(m_body)->stamp == m_stamp; }
  /// Into a body that holds no entities.
  void Restore(Body& body) const;

private:
  TJxBODY m_body;
  std::shared_ptr<Topology const> m_topology;
  ByKind<TJxENTITY> m_entities;
  std::vector<std::pair<Record*, Marks>> m_marks;
  bool m_twoSided, m_loose;
  std::uint64_t m_stamp;
};

namespace {

// A body that is not put back keeps its shape: the entity that it has to give up leaves a twin behind.
void LeaveTwinOf(Record const& record)
{
  Body& holder = *record.body;
  Record* const twin = NewRecord(record.kind);
  twin->lineage = record.lineage;
  twin->marks = record.marks;
  twin->body = &holder;
  twin->index = record.index;
  holder.table[record.kind][record.index] = twin;
  holder.Touch();
}

}  // namespace

TJxBodyState::TJxBodyState(Body& body)
    : m_body(body.Self()),
      m_topology(body.topology),
      m_twoSided(body.twoSided),
      m_loose(body.loose),
      m_stamp(body.stamp)
{
  m_marks.emplace_back(&body, body.marks);
  for (EntityKind const kind : kPartKinds) {
    std::vector<TJxENTITY>& entities = m_entities[kind];
    entities.reserve(body.table[kind].size());
    for (Record* record : body.table[kind]) {
      entities.emplace_back(record);
      if (!record->marks.empty())
        m_marks.emplace_back(record, record->marks);
    }
  }
}

Body* TJxBodyState::BodyIfNamedBy(TJxBODY const& body) const
{
  return body == m_body ? static_cast<Body*>(m_body.GetRecord()) : nullptr;
}

void TJxBodyState::Restore(Body& body) const
{
  std::vector<TJxBODY> robbed;  // they may have lived only through the entities that they give up
  ByKind<Record*> table;
  for (EntityKind const kind : kPartKinds) {
    table[kind].reserve(m_entities[kind].size());
    for (TJxENTITY const& entity : m_entities[kind]) {
      Record* const record = entity.GetRecord();
      if (record->body) {
        robbed.push_back(record->body->Self());
        LeaveTwinOf(*record);
        record->marks.clear();
      }
      table[kind].push_back(record);
    }
  }
  for (auto const& [record, marks] : m_marks)
    record->marks = marks;
  body.body = &body;
  body.twoSided = m_twoSided;
  body.loose = m_loose;
  body.Install(m_topology, std::move(table));
  body.stamp = m_stamp;
}

namespace tjx {

TJxKept keep(TJxBODY const& handle)
{
  Body* const body = BodyOf(handle);
  if (!body)
    return {};
  TJxKept state = body->lastKept.lock();
  if (!state)
    body->lastKept = state = std::make_shared<TJxBodyState const>(*body);
  return state;
}

void put_back(std::vector<std::pair<TJxBODY, TJxKept>> const& states)
{
  // All bodies let go of their entities before any takes its former ones again.
  std::vector<std::pair<Body*, TJxKept>> changed;
  for (auto const& [handle, state] : states) {
    Body* const body = state ? state->BodyIfNamedBy(handle) : nullptr;
    if (body && !state->IsCurrent())
      changed.emplace_back(body, state);
  }
  for (auto const& [body, state] : changed)
    body->Kill();
  for (auto const& [body, state] : changed) {
    if (body->body)
      continue;  // it was listed twice
    state->Restore(*body);
    body->lastKept = state;
  }
}

std::uint64_t get_stamp(TJxBODY const& body)
{
  return body ? BodyOf(body)->stamp : 0;
}

}  // namespace tjx

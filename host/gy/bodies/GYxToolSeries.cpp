#include "host/gy/bodies/GYxToolSeries.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <utility>

#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/bodies/GYxKernelModeler.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxBooleanWays.h"
#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/building/TJxFaceEditing.h"
#include "host/tjx/entities/TJxBodyState.h"
#include "host/tjx/queries/TJxApart.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using Tool = GYxToolSeries::Tool;
using Group = GYxToolSeries::Group;
using Groups = GYxToolSeries::Groups;

BBox BoxOf(Group const& group)
{
  BBox box;
  for (Tool const& tool : group)
    box.addExt(tjx::get_entity_box(tool.body));
  return box;
}

bool AreCuts(Groups const& groups)
{
  return std::ranges::all_of(groups | std::views::join,
                             [](Tool const& tool) { return tool.operation == kCut; });
}

bool AreCutsApart(Groups const& groups)
{
  std::vector<TJxBODY> bodies;
  std::ranges::transform(groups | std::views::join, std::back_inserter(bodies), &Tool::body);
  return AreCuts(groups) && tjx::lie_apart(bodies);
}

bool AreAlikeAndApart(Groups const& groups)
{
  std::vector<BBox> boxes;
  std::ranges::transform(groups, std::back_inserter(boxes), BoxOf);
  return std::ranges::all_of(groups,
                             [&](Group const& group) {
                               return std::ranges::equal(group, groups.front(), {}, &Tool::operation,
                                                         &Tool::operation);
                             }) &&
         tjx::lie_apart(std::move(boxes));
}

// Applies copies of the tools, and tells what they have done. Unless that is kept, the blank is put back.
class Trial {
public:
  Trial(Groups groups, TJxBODY const& blank)
      : m_groups(std::move(groups)),
        m_blank(blank),
        m_skins(tjx::get_all_faces(blank)),
        m_before{{blank, tjx::keep(blank)}}
  {
    for (Group& group : m_groups) {
      Trace& trace = m_traces.emplace_back();
      for (Tool& tool : group) {
        m_tools.push_back({tjx::get_entity_box(tool.body),
                           tool.operation == kCut && tjx::makes_openings(tool.body, blank)});
        tjx::copy_body(TJxBODY(tool.body), tool.body);
        trace.walls.push_back(tjx::get_all_faces(tool.body));
        for (TJxFACE const& wall : trace.walls.back())
          m_makers[wall] = &trace - m_traces.data();
      }
    }
  }
  Trial(Trial const&) = delete;
  Trial& operator=(Trial const&) = delete;
  ~Trial()
  {
    m_messages.AbortMessages();
    tjx::put_back(m_before);
  }
  void Keep() { m_before.clear(); }

  // All tools of these groups at once, or else the first of each, then the second.
  bool Apply(std::size_t first, std::size_t end, bool atOnce)
  {
    std::vector<std::vector<Tool>> rounds(atOnce ? 1 : m_groups[first].size());
    for (std::size_t group = first; group < end; ++group)
      for (std::size_t tool = 0; tool < m_groups[group].size(); ++tool)
        rounds[atOnce ? 0 : tool].push_back(m_groups[group][tool]);
    return std::ranges::all_of(rounds, [&](std::vector<Tool> const& tools) { return ApplyAtOnce(tools); }) &&
           std::ranges::all_of(m_skins, &TJxFACE::operator bool);
  }

  // Each tool of the group has left a wall in the blank.
  bool HasMet(std::size_t group) const
  {
    return std::ranges::all_of(m_traces[group].walls, [&](std::vector<TJxFACE> const& walls) {
      return std::ranges::any_of(walls, [&](TJxFACE const& wall) { return tjx::get_body(wall) == m_blank; });
    });
  }

  // Notes who has made them, and leaves them as if the tools had come one after the other.
  bool SortHoles()
  {
    for (TJxFACE const& skin : m_skins)
      for (TJxLOOP const& loop : tjx::get_all_loops(skin))
        NoteLoop(skin, loop);
    for (TJxLUMP const& lump : tjx::get_all_lumps(m_blank))
      NotePiece(tjx::get_all_faces(lump));
    std::set<TJxFACE> opened;
    for (Trace const& trace : m_traces)
      opened.insert(trace.skins.begin(), trace.skins.end());
    return std::ranges::all_of(opened,
                               [&](TJxFACE const& skin) { return tjx::sort_holes(skin, m_tools).IsOk(); });
  }
  // The group has holes of its own in the flat faces of one sheet. So they are the same, whatever else is cut
  // there.
  bool OpensOneSheet(std::size_t group) const
  {
    Trace const& trace = m_traces[group];
    return !trace.isShared && !trace.skins.empty() && trace.skins.size() <= 2;
  }

private:
  struct Trace {
    std::vector<std::vector<TJxFACE>> walls;  // by tool
    std::set<TJxFACE> skins;                  // those with a hole of the group
    bool isShared = false;                    // some hole is, with other groups or with what was there
  };

  bool ApplyAtOnce(std::vector<Tool> const& tools)
  {
    constexpr std::ptrdiff_t kMost = 128;  // for the time of one boolean may grow with their square
    bool isDone = true, changed = false;
    for (auto next = tools.begin(); next != tools.end() && isDone;) {
      std::vector<TJxBODY> bodies;
      for (auto const end = next + std::min(kMost, tools.end() - next); next != end; ++next)
        bodies.push_back(next->body);
      TJxBODY const together = tjx::make_body();
      isDone = tjx::combine_bodies(bodies, together).IsOk() &&
               GYxKernelModeler::PerformBoolean(tools.front().operation, together, m_blank, changed).IsOk();
    }
    return isDone;
  }

  void NoteLoop(TJxFACE const& skin, TJxLOOP const& loop)
  {
    std::set<std::size_t> makers;
    bool isShared = !tjx::is_PlanarFace(skin);
    for (TJxEDGE const& edge : tjx::get_all_edges(loop)) {
      auto const maker = m_makers.find(tjx::get_adjacent_face(edge, skin));
      isShared = isShared || maker == m_makers.end();
      if (maker != m_makers.end())
        makers.insert(maker->second);
    }
    for (std::size_t const maker : makers) {
      m_traces[maker].skins.insert(skin);
      m_traces[maker].isShared = m_traces[maker].isShared || isShared || makers.size() > 1;
    }
  }

  // A tool beside the blank is one of its own, and so is what one has cut off.
  void NotePiece(std::vector<TJxFACE> const& faces)
  {
    if (std::ranges::none_of(faces,
                             [&](TJxFACE const& face) { return std::ranges::binary_search(m_skins, face); }))
      for (TJxFACE const& face : faces)
        if (auto const maker = m_makers.find(face); maker != m_makers.end())
          m_traces[maker->second].isShared = true;
  }

  Groups m_groups;
  TJxBODY m_blank;
  std::vector<TJxFACE> m_skins;  // the faces of the blank before
  std::vector<Trace> m_traces;   // by group
  std::map<TJxFACE, std::size_t> m_makers;
  std::vector<tjx::AppliedTool> m_tools;
  std::vector<std::pair<TJxBODY, TJxKept>> m_before;
  BLxResultMessageParent m_messages;
};

}  // namespace

BLxResult GYxToolSeries::Apply(std::vector<Group> const& groups, TJxBODY const& blank,
                               std::function<BLxResult(GYxToolSeries&)> const& apply)
{
  auto const work = [&] {
    GYxToolSeries series(groups, blank);
    return apply(series);
  };
  return AreCuts(groups) && groups.size() > 1 ? tjx::check_once(blank, work) : work();
}

GYxToolSeries::GYxToolSeries(std::vector<Group> groups, TJxBODY blank)
    : m_groups(std::move(groups)), m_blank(std::move(blank)), m_areCutsApart(AreCutsApart(m_groups))
{
  if (std::ranges::any_of(m_groups, &Group::empty) || !(m_areCutsApart || AreAlikeAndApart(m_groups)))
    m_groups.clear();
}

void GYxToolSeries::CutAll()
{
  if (!m_areCutsApart || m_groups.empty())
    return;
  Trial trial(m_groups, m_blank);
  if (!trial.Apply(0, m_groups.size(), true))
    return;
  for (std::size_t group = 0; group < m_groups.size(); ++group)
    if (!trial.HasMet(group))
      return;
  trial.Keep();
  m_taken = m_groups.size();
}

bool GYxToolSeries::TakeNext()
{
  std::size_t const next = m_next++;
  while (next >= m_taken && next < m_groups.size()) {
    auto const single = m_single.lower_bound(next);
    std::size_t const end = single == m_single.end() ? m_groups.size() : *single;
    if (end < next + 3)
      return false;
    TakeTogether(next, end);
  }
  return next < m_taken;
}

// Takes them all, or else leaves the blank as it is and notes which are to be applied by themselves.
void GYxToolSeries::TakeTogether(std::size_t first, std::size_t end)
{
  std::size_t const count = end - first;
  Trial trial({m_groups.begin() + first, m_groups.begin() + end}, m_blank);
  tjx::BooleanWays const ways;
  // The last one by itself leaves the faces of the blank in the order that they would have.
  bool const isDone = trial.Apply(0, count - 1, m_areCutsApart) && trial.Apply(count - 1, count, false) &&
                      ways.whole == 0 && trial.SortHoles();
  std::set<std::size_t> others;
  for (std::size_t group = 0; group < count; ++group)
    if (!isDone || !trial.HasMet(group) || !trial.OpensOneSheet(group))
      others.insert(first + group);
  if (others.empty()) {
    trial.Keep();
    m_taken = end;
  }
  m_single.merge(others);
}

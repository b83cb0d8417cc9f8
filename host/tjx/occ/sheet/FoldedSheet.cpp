/*
 * Finds the bends of a folded sheet and lays the sheet flat around them. The constructor takes the
 * skins, parts the shape at their junctions, collects the bent faces of each zone into a strip and
 * gathers strips that can only turn together into bends. LayFlat then walks the zones and gives a
 * bend its wrap when the walk first reaches it. Strips and bends point into the face list of
 * m_skins, and m_reached points into m_bends, so neither list may change once the pointers are
 * taken.
 */
#include "host/tjx/occ/sheet/FoldedSheet.h"

#include <BRep_Tool.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <numbers>
#include <numeric>
#include <set>

#include "host/tjx/occ/sheet/Development.h"

namespace tjx::occ {
namespace {

using SkinFaces = std::vector<SheetSkins::Face const*>;

Shapes ShapesOf(SkinFaces const& faces)
{
  Shapes shapes;
  for (SheetSkins::Face const* face : faces)
    shapes.push_back(face->shape);
  return shapes;
}

double InnerRadiusOf(BroadSurface const& surface, double thickness)
{
  // Gives both skins of a bend the same value, so they can be compared. With thickness 2, a
  // concave face of radius 3 and a convex one of radius 5 both yield 3.
  return surface.concave ? surface.radius : surface.radius - thickness;
}

Arc ArcOf(SkinFaces const& faces, gp_Ax1 const& axis)
{
  BroadSurface const& surface = faces.front()->surface;
  // A ruled surface is measured by its first face alone, so PutWidestFirst has to run before this.
  // For the others the arc covers all faces round the axis.
  return surface.ruled ? Arc{{}, surface.ruled->Turn()} : Arc::Of(ShapesOf(faces), axis);
}

bool IsFullTurn(Arc const& arc)
{
  return arc.angle > 2 * std::numbers::pi - get_resabs();
}

// A cut may have left one skin of a cone whole, and the other in pieces. The surface of the widest face
// reaches over them all. Pipes need no such choice.
void PutWidestFirst(SkinFaces& faces)
{
  // Faces that are not ruled all count as 0, so the first one stays in front. The tolerance does
  // the same for ruled faces whose turns are nearly equal.
  auto const turnOf = [](SheetSkins::Face const* face) {
    return face->surface.ruled ? face->surface.ruled->Turn() : 0;
  };
  auto const isClearlyLess = [](double turn, double next) { return turn < next - get_resabs(); };
  std::ranges::iter_swap(faces.begin(), std::ranges::max_element(faces, isClearlyLess, turnOf));
}

// From the first to the last ruling of all its faces, on the surface of the first.
RuledSurface::Range SpanOf(FoldedSheet::Bend const& bend)
{
  RuledSurface::Range span = bend.Ruled()->Span();
  for (SheetSkins::Face const* face : bend.faces)
    for (double const end : {face->surface.ruled->Span().first, face->surface.ruled->Span().second}) {
      // Each face counts its rulings in its own parameter, so the ends are carried over to the
      // first surface as points before they are compared.
      double const u = bend.Ruled()->RulingOf(face->surface.ruled->At(end).point);
      span = {std::min(span.first, u), std::max(span.second, u)};
    }
  return span;
}

Wrap RuledWrap(FoldedSheet::Bend const& bend, double thickness)
{
  BroadSurface const& surface = bend.faces.front()->surface;
  // The neutral layer is kFactor of the thickness away from the concave skin, and the rest away
  // from the convex one. For kFactor 0.4 and thickness 2 that is 0.8 or 1.2, which meet in the
  // same layer.
  double const depth = (surface.concave ? bend.kFactor : 1 - bend.kFactor) * thickness;
  auto const development = std::make_shared<Development const>(surface.ruled, SpanOf(bend), -depth);
  // Place and directions come from the development and not from the side of entry, which is why
  // IsInFirstHalf has to compare with the entry for such bends.
  gp_Ax3 const& frame = development->Frame();
  return {Wrap::Flatten,
          frame.Location().XYZ(),
          frame.XDirection().XYZ(),
          frame.Direction().XYZ(),
          bend.innerRadius + bend.kFactor * thickness,
          bend.arc.angle,
          development};
}

// A union may have left the edge between them a hair beside its place. A long wall would lean by that.
void MeetSheetBeyond(Junction const& junction, FoldedSheet::Bend& bend)
{
  // The junction's direction may point to the axis or away from it. The arc is given the one that
  // leads away, as its ends are directions seen from the axis.
  bool const isOutwards = junction.through.Dot(BroadSurface{bend.axis}.RadialTo(junction.origin)) > 0;
  bend.arc.MoveEndTo(isOutwards ? junction.through : junction.through.Reversed(), bend.axis);
}

Wrap WrapFrom(FoldedSheet::Bend const& bend, gp_XYZ const& entry, double thickness)
{
  gp_XYZ const axis = bend.axis.Direction().XYZ(), toEntry = entry - bend.axis.Location().XYZ();
  // The plane through the axis and the middle of the arc parts its two ends. For a quarter arc
  // from (1,0) to (0,1) round z, the tangent at the middle is (-0.7,0.7), so an entry at (0,3)
  // gives 2.1 and lies at the end, while (3,0) gives -2.1.
  bool const fromEnd = toEntry.Dot(axis.Crossed(bend.arc.At(bend.arc.angle / 2, bend.axis))) > 0;

  Wrap wrap{Wrap::Flatten};
  wrap.neutralRadius = bend.innerRadius + bend.kFactor * thickness;
  wrap.angle = bend.arc.angle;
  wrap.outward = bend.arc.At(fromEnd ? wrap.angle : 0, bend.axis);
  // Across has to lead from the entry into the bend, so it turns round when the bend is entered at
  // the end of its arc.
  wrap.across = axis.Crossed(wrap.outward) * (fromEnd ? -1 : 1);
  wrap.twist = bend.spiral ? bend.spiral->twist : 0;
  // A spiral is laid out from its own middle height, other bends from the height at which they are
  // entered.
  double const height = bend.spiral ? bend.spiral->middleHeight : toEntry.Dot(axis);
  wrap.origin = bend.axis.Location().XYZ() + axis * height + wrap.outward * wrap.neutralRadius;
  return wrap;
}

}  // namespace

// A zone with a bend's faces. Where both sides stayed whole, each skin of a bend is a zone of its own.
struct FoldedSheet::Strip {
  int zone = kNone;
  SkinFaces faces;
  Arc arc;
  std::set<int> junctions;

  BroadSurface const& Surface() const { return faces.front()->surface; }

  bool IsInLineWith(Strip const& other, double thickness) const
  {
    if (Surface().ruled)
      return Surface().IsCoaxial(other.Surface());
    // Coaxial faces of one radius may still be separate bends if their arcs lie apart. The other
    // arc is measured anew round this axis, because its stored one belongs to its own axis.
    gp_Ax1 const& axis = Surface().axis;
    return Surface().IsCoaxial(other.Surface()) &&
           std::abs(InnerRadiusOf(Surface(), thickness) - InnerRadiusOf(other.Surface(), thickness)) <
               get_resabs() &&
           arc.Overlaps(Arc::Of(ShapesOf(other.faces), axis), axis);
  }

  // Between the two along their axis.
  double GapTo(Strip const& other) const
  {
    auto const [from, to] = RangeAlong(Surface().axis);
    auto const [otherFrom, otherTo] = other.RangeAlong(Surface().axis);
    // Ranges 0 to 10 and 14 to 20 give 4. Overlapping ones give a negative value, so they rank as
    // nearer than any strip with a gap.
    return std::max(otherFrom - to, from - otherTo);
  }

private:
  std::pair<double, double> RangeAlong(gp_Ax1 const& axis) const
  {
    std::vector<double> places;
    for (SheetSkins::Face const* face : faces)
      for (TopoDS_Shape const& vertex : SubShapes(face->shape, TopAbs_VERTEX))
        places.push_back(BRep_Tool::Pnt(TopoDS::Vertex(vertex)).XYZ().Dot(axis.Direction().XYZ()));
    auto const [from, to] = std::ranges::minmax(places);
    return {from, to};
  }
};

bool FoldedSheet::Bend::IsInFirstHalf(gp_XYZ const& point) const
{
  // Needs a bend that LayFlat has reached, since the wrap and the entry are set there.
  RuledSurface const* const ruled = Ruled();
  if (!ruled)
    return wrap->Local(point).X() < wrap->FlatLength() / 2;
  double const middle = ruled->RulingOf(ruled->Middle());
  // The rulings may count from either end, so the first half is the one that holds the entry.
  return (ruled->RulingOf(point) < middle) == (ruled->RulingOf(entry) < middle);
}

// The parting is built from the junctions of m_skins, so m_skins has to be initialised first,
// whatever the order in this list.
FoldedSheet::FoldedSheet(Topology const& topology, int stationary, double thickness,
                         std::vector<int> const& excluded, std::set<int> const& apart,
                         std::set<int> const& bentAlong)
    : m_thickness(thickness),
      m_skins(topology, stationary, thickness, excluded, apart),
      m_parting(topology.shape, m_skins.Junctions(bentAlong))
{
  // Faces have to be dropped before the strips are found, because these keep pointers to them.
  DropCutWalls();
  std::vector<Strip> const strips = FindStrips();
  GatherBends(strips);
  // A bridge zone without a bend of its own goes with the first strip that has all of the bridge's
  // junctions. This needs the zones that GatherBends has entered.
  for (auto const& [zone, junctions] : BridgesIn(m_parting, topology, bentAlong))
    for (Strip const& strip : strips)
      if (!m_bendOfZone.contains(zone) && std::ranges::includes(strip.junctions, junctions))
        m_bendOfZone[zone] = m_bendOfZone[strip.zone];
}

// The wall of a cut through one bend of an S may run on smoothly from the skin of the other, like a plate.
void FoldedSheet::DropCutWalls()
{
  auto const zoneOf = [&](SheetSkins::Face const& face) { return m_parting.SiteOfOriginal(face.shape).zone; };
  // All bent zones must be known before any plate is judged, since a plate may come before the
  // bent face of its zone.
  std::set<int> bentZones;
  for (SheetSkins::Face const& face : m_skins.Faces())
    if (!face.surface.IsPlane())
      bentZones.insert(zoneOf(face));
  m_skins.DropPlatesWithoutTwin(
      [&](SheetSkins::Face const& face) { return bentZones.contains(zoneOf(face)); });
}

std::vector<FoldedSheet::Strip> FoldedSheet::FindStrips()
{
  std::map<int, Strip> byZone;
  for (SheetSkins::Face const& face : m_skins.Faces())
    byZone[m_parting.SiteOfOriginal(face.shape).zone].faces.push_back(&face);
  // A link may create an entry without skin faces. It falls out below, because none of its faces
  // is bent.
  for (SheetParting::Link const& link : m_parting.Links())
    byZone[link.zone].junctions.insert(link.junction);

  std::vector<Strip> strips;
  auto const isBent = [](SheetSkins::Face const* face) { return !face->surface.IsPlane(); };
  for (auto& [zone, strip] : byZone) {
    if (std::ranges::none_of(strip.faces, isBent))
      continue;
    PutWidestFirst(strip.faces);
    auto const isCoaxial = [first = strip.Surface()](auto* face) { return first.IsCoaxial(face->surface); };
    // Faces with different axes in one zone can't be unrolled together. The bent ones are noted as
    // stuck, and the zone gets no strip and thus no bend.
    if (!std::ranges::all_of(strip.faces, isCoaxial)) {
      std::erase_if(strip.faces, std::not_fn(isBent));
      std::ranges::copy(ShapesOf(strip.faces), std::back_inserter(m_stuck));
      continue;
    }
    strip.zone = zone;
    strip.arc = ArcOf(strip.faces, strip.Surface().axis);
    strips.push_back(strip);
  }
  return strips;
}

void FoldedSheet::GatherBends(std::vector<Strip> const& strips)
{
  std::vector<int> widestFirst(strips.size());  // each tongue of a bend overlaps that, but perhaps no other
  std::iota(widestFirst.begin(), widestFirst.end(), 0);
  // Every later strip is compared only with the first of a family, so that has to be the widest.
  // Strips of equal arc keep their order.
  std::ranges::stable_sort(widestFirst, std::greater(), [&](int strip) { return strips[strip].arc.angle; });
  std::vector<std::vector<int>> families;
  for (int const i : widestFirst) {
    auto const isFamily = [&](auto const& family) {
      return strips[family[0]].IsInLineWith(strips[i], m_thickness);
    };
    auto const family = std::ranges::find_if(families, isFamily);
    (family == families.end() ? families.emplace_back() : *family).push_back(i);
  }
  Groups groups(static_cast<int>(strips.size()));
  for (std::vector<int> const& family : families)
    JoinPartedStrips(strips, family, groups);

  std::map<int, std::size_t> bendOfLeader;
  std::vector<std::set<int>> junctionsOfBend;
  for (int i = 0; i < std::ssize(strips); ++i) {
    // The number is taken before the bend is added, so it is the place that the new bend will get.
    auto const [entry, isNew] = bendOfLeader.try_emplace(groups.Leader(i), m_bends.size());
    if (isNew)
      m_bends.push_back(
          {{}, strips[i].Surface().axis, strips[i].arc, InnerRadiusOf(strips[i].Surface(), m_thickness)});
    std::ranges::copy(strips[i].faces, std::back_inserter(m_bends[entry->second].faces));
    junctionsOfBend.resize(m_bends.size());
    junctionsOfBend[entry->second].insert(strips[i].junctions.begin(), strips[i].junctions.end());
    m_bendOfZone[strips[i].zone] = entry->second;
  }
  // The arc taken from the first strip was provisional. Now that all faces are together, it is
  // measured again and its ends are moved to the junctions, and only then can a full turn be told.
  // A spiral, if one is found, replaces the arc last.
  for (Bend& bend : m_bends) {
    PutWidestFirst(bend.faces);
    bend.arc = ArcOf(bend.faces, bend.axis);
    if (!bend.Ruled())
      for (int const junction : junctionsOfBend[&bend - m_bends.data()])
        MeetSheetBeyond(m_parting.Junctions()[junction], bend);
    if (!bend.Ruled() && IsFullTurn(bend.arc))
      bend.spiral = Spiral::Of(ShapesOf(bend.faces), bend.axis);
    if (bend.spiral)
      bend.arc = bend.spiral->arc;
  }
}

// Strips in line are one bend when they can only turn together: they share a junction, or they join the same
// two parts of the sheet. Two flanges side by side on one edge are two bends. A hole at the end of a bend may
// leave a tongue of it, which hangs on one part only; it goes with the strip beside it.
void FoldedSheet::JoinPartedStrips(std::vector<Strip> const& strips, std::vector<int> const& family,
                                   Groups& bends) const
{
  std::map<int, int> stripAtJunction;
  std::set<int> zones, leaders;
  for (int const strip : family) {
    zones.insert(strips[strip].zone);
    // The first strip at a junction is remembered, and each later one at the same junction joins
    // it.
    for (int const junction : strips[strip].junctions)
      bends.Join(strip, stripAtJunction.try_emplace(junction, strip).first->second);
  }
  for (int const strip : family)
    leaders.insert(bends.Leader(strip));
  if (leaders.size() == 1)
    return;

  // Zones and junctions share one numbering, with the junctions after the zones: with 5 zones,
  // junction 2 is node 7. The family's own zones are left out below, so the groups are the parts
  // into which the sheet falls without this bend.
  int const firstJunction = m_parting.ZoneCount();
  Groups parts(firstJunction + static_cast<int>(m_parting.Junctions().size()));
  for (SheetParting::Link const& link : m_parting.Links())
    if (!zones.contains(link.zone))
      parts.Join(link.zone, firstJunction + link.junction);

  std::map<int, std::set<int>> joined;
  std::map<std::set<int>, int> stripBetween;
  for (int const strip : family) {
    for (int const junction : strips[strip].junctions)
      joined[strip].insert(parts.Leader(firstJunction + junction));
    // Strips between the same set of parts join. Two that both link A and B are one bend, while
    // one between A and B and one between A and C stay two. A strip on a single part is left to
    // the next loop.
    if (joined[strip].size() > 1)
      bends.Join(strip, stripBetween.try_emplace(joined[strip], strip).first->second);
  }
  for (int const tongue : family) {
    std::vector<int> beside = family;
    // Only a strip that joins several parts, among them the tongue's own, and that turns clearly
    // further can take the tongue in. The nearest along the axis is chosen. Ruled strips are not
    // treated as tongues.
    std::erase_if(beside, [&](int strip) {
      return joined[strip].size() < 2 || !std::ranges::includes(joined[strip], joined[tongue]) ||
             strips[strip].arc.angle < strips[tongue].arc.angle + get_resabs();
    });
    if (joined[tongue].size() == 1 && !strips[tongue].Surface().ruled && !beside.empty())
      bends.Join(tongue, std::ranges::min(beside, {},
                                          [&](int strip) { return strips[tongue].GapTo(strips[strip]); }));
  }
}

FoldedSheet::Bend const* FoldedSheet::BendIn(int zone) const
{
  auto const found = m_bendOfZone.find(zone);
  // A zone that belongs to no bend gives null.
  return found == m_bendOfZone.end() ? nullptr : &m_bends[found->second];
}

SheetLayout FoldedSheet::LayFlat(std::function<std::optional<double>(Bend const&)> const& kFactorOf,
                                 std::optional<gp_XYZ> const& held)
{
  // Results of an earlier call are cleared first, so the sheet can be laid flat again with other
  // factors.
  m_reached.clear();
  for (Bend& bend : m_bends)
    bend.wrap.reset();

  std::set<std::size_t> asked;
  auto const wrapOf = [&](int zone, gp_XYZ const& entry) -> std::optional<Wrap> {
    if (!m_bendOfZone.contains(zone))
      return {};
    Bend& bend = m_bends[m_bendOfZone[zone]];
    // A bend may have several zones, but the first one reached settles its entry and wrap for all.
    // A bend that was refused a factor is not asked about again and stays without a wrap.
    if (!asked.insert(m_bendOfZone[zone]).second)
      return bend.wrap;
    if (std::optional<double> const kFactor = kFactorOf(bend)) {
      // The factor has to be stored before the wrap is made, as both ways of making it read the
      // factor from the bend.
      bend.kFactor = *kFactor;
      bend.entry = entry;
      bend.wrap = bend.Ruled() ? RuledWrap(bend, m_thickness) : WrapFrom(bend, entry, m_thickness);
      m_reached.push_back(&bend);
    }
    return bend.wrap;
  };
  SheetLayout layout =
      LayOut(m_parting, m_parting.SiteOfOriginal(m_skins.Faces().front().shape), wrapOf, held);

  // A seamless tube is a ring all by itself.
  for (auto const& [zone, bend] : m_bendOfZone)
    if (m_bends[bend].wrap && IsFullTurn(m_bends[bend].arc) && !m_bends[bend].spiral)
      layout.ring.push_back(zone);
  return layout;
}

}  // namespace tjx::occ

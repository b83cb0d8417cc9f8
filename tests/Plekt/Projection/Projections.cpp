/*
 * Checks a projected flat pattern against the kernel's own unfolding of the same part, and holds
 * helpers that build and measure such parts. Each method works on its own reloaded copy; if their
 * problems tally, the two blanks are compared. Since these may lie anywhere in the plane, the rims
 * of their upper skins are laid over each other by trial motions, and one motion must make both
 * outlines and bend lines agree. Rims are in centimetres, while areas and bend lines are in the
 * part's unit.
 */
#include "tests/Plekt/Projection/Projections.h"

#include "Plekt/FlatPattern/PKxExtentsObserver.h"
#include "Plekt/FlatPattern/PKxFlatPatternTemplate.h"
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "Plekt/Util/Blank/PKxSketchUtil.h"
#include "Plekt/diagnoses/PKxFlatPatternPatient.h"
#include "commands/Flange.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/sketches/GYxGeometry2Group.h"
#include "host/kyge/KyGe.h"
#include "host/oze/OzeRoots.h"
#include "host/tjx/queries/TJxQueries.h"

namespace sheets {

using namespace commands;
using testing::AssertionFailure;

namespace {

// In centimetres.
constexpr double kSame = 5e-6, kSampled = 2e-3;

// Reliefs that run over a bend are projected as polylines. Answers the middles of their parts.
std::vector<KyGePoint3d> ChordsIn(ProjectedFlatPattern const& pattern)
{
  // Rim finds these middles again among the blank's edges, which is how it tells a polyline's
  // chord from a truly straight edge.
  std::vector<KyGePoint3d> middles;
  for (OzeRef<GYxGeometry2> const& geometry : pattern.Node()->GetGeometries()) {
    auto const group = OzeCast<GYxGeometry2Group>(geometry);
    auto const polyline = group ? PKxSketchUtil::MakePolylineFromGroup(*group) : nullptr;
    for (int i = 1; polyline && i < polyline->numControlPoints(); ++i)
      middles.push_back(polyline->controlPointAt(i - 1).midPointTo(polyline->controlPointAt(i)));
  }
  return middles;
}

// The rim of a blank's upper skin.
struct Rim {
  explicit Rim(Blank const& blank, std::vector<KyGePoint3d> const& chords = {})
  {
    auto const isUpper = [](TJxFACE const& face) {
      return tjx::plane_normal(face).isCodirectionalTo(KyGeVector3d::kZAxis) &&
             std::abs(tjx::plane_point(face).z) < kSame;
    };
    std::set<TJxVERTEX> seen;
    std::map<TJxVERTEX, TJxVERTEX> joined;
    // Follows the links to the vertex that stands for a whole connected chain. Only such end
    // vertices get linked, so the walk can't run in a circle.
    auto const rootOf = [&](TJxVERTEX vertex) {
      for (; joined.contains(vertex); vertex = joined[vertex]) {
      }
      return vertex;
    };
    for (TJxEDGE const& edge : tjx::get_all_edges(blank.body)) {
      // An edge between two upper faces is a seam inside the skin, and one with none lies
      // elsewhere on the body; only the rim has exactly one.
      if (std::ranges::count_if(tjx::get_all_faces(edge), isUpper) != 1)
        continue;
      curves.push_back(tjx::make_curve3d(edge));
      // No point of a curve is farther from its start than the curve is long, so this sphere
      // encloses it.
      spheres.emplace_back(tjx::edge_start_position(edge), tjx::edge_length(edge));
      for (TJxVERTEX const& vertex : tjx::get_all_vertices(edge))
        if (seen.insert(vertex).second)
          corners.push_back(tjx::get_position(vertex));
      // Circular arcs count as exact and other curved edges as sampled. A straight edge is sampled
      // only if its middle is that of a chord, so the kernel's rim, made without chords, has no
      // sampled lines.
      isSampled.push_back(curves.back()->type() != KyGe::kCircArc3d &&
                          (curves.back()->type() != KyGe::kLineSeg3d ||
                           std::ranges::any_of(chords, [&](KyGePoint3d const& middle) {
                             return middle.distanceTo(tjx::edge_mid_position(edge)) < kSame;
                           })));
      if (isSampled.back())
        sampledLength += 10 * tjx::edge_length(edge);
      TJxVERTEX const from = rootOf(tjx::get_start_vertex(edge)), to = rootOf(tjx::get_end_vertex(edge));
      // An edge whose ends are already connected closes a loop: of a rectangle's four edges three
      // join vertices and the fourth counts. A full circle with one vertex counts at once.
      if (from == to)
        ++loops;
      else
        joined[from] = to;
    }
  }

  // The spheres spare most of the costly distance checks. They are widened by kSampled, the
  // largest tolerance passed in, so they turn away nothing that would have been accepted.
  bool Holds(KyGePoint3d const& point, double onLine, double onArc) const
  {
    for (std::size_t i = 0; i < curves.size(); ++i)
      if (point.distanceTo(spheres[i].first) < spheres[i].second + kSampled &&
          curves[i]->distanceTo(point) < (isSampled[i] ? kSampled
                                          : IsLine(i)  ? onLine
                                                       : onArc))
        return true;
    return false;
  }

  // The first end or middle of a curve that doesn't lie on the other rim after the motion. What is short of
  // an arc that runs over a bend is projected as one line.
  std::optional<KyGePoint3d> StrayFrom(Rim const& other, KyGeMatrix3d const& motion) const
  {
    for (std::size_t i = 0; i < curves.size(); ++i)
      for (double const share : {0.0, 0.5, 1.0}) {
        // Ends must match to kSame unless the curve is sampled. A middle gets the wider kSampled
        // only where a line meets an arc, because there a chord may stand for the arc; line
        // against line stays strict.
        double const same = isSampled[i] ? kSampled : kSame, chord = share == 0.5 ? kSampled : same;
        if (!other.Holds(motion * curves[i]->evalShare(share), IsLine(i) ? same : chord,
                         IsLine(i) ? chord : same))
          return curves[i]->evalShare(share);
      }
    return {};
  }

  bool IsLine(std::size_t i) const { return curves[i]->type() == KyGe::kLineSeg3d; }

  // The first three vectors run in parallel, one entry per rim edge; corners has one entry per
  // vertex.
  std::vector<std::shared_ptr<KyGeCurve3d>> curves;
  std::vector<bool> isSampled;                          // by curve
  std::vector<std::pair<KyGePoint3d, double>> spheres;  // that hold them
  std::vector<KyGePoint3d> corners;
  int loops = 0;
  double sampledLength = 0;  // in millimetres
};

// All that take two distant corners of the one rim onto corners of the other. Of a symmetric blank there are
// several.
std::vector<KyGeMatrix3d> Motions(Rim const& from, Rim const& to)
{
  auto const farthestFrom = [&](KyGePoint3d const& point) {
    return std::ranges::max(from.corners, {},
                            [&](KyGePoint3d const& corner) { return corner.distanceTo(point); });
  };
  // A long base keeps small errors in the corners from turning the frame much. For a plain 50 by
  // 100 plate it is a diagonal, which four ordered pairs of corners match; only two of those
  // motions fit the outline, and StrayFrom weeds out the rest.
  KyGePoint3d const first = farthestFrom(from.corners.at(0)), second = farthestFrom(first);
  // Z stays up in both frames, so a motion can turn and shift a blank but not mirror it.
  auto const frame = [](KyGePoint3d const& origin, KyGePoint3d const& onX) {
    KyGeVector3d const x = (onX - origin).normal(), z = KyGeVector3d::kZAxis;
    return KyGeMatrix3d().setCoordSystem(origin, x, z.crossProduct(x), z);
  };
  std::vector<KyGeMatrix3d> motions;
  for (KyGePoint3d const& a : to.corners)
    for (KyGePoint3d const& b : to.corners)
      if (std::abs(a.distanceTo(b) - first.distanceTo(second)) < 2 * kSame)
        motions.push_back(frame(a, b) * frame(first, second).inverse());
  return motions;
}

// The kernel joins the middle lines of a bend that an opening parts; so each must lie on one of the kernel's.
bool MiddleLinesAgree(Blank const& kernel, Blank const& projected, KyGeMatrix3d const& toKernel, double unit)
{
  auto const flat = [unit](KyGePoint3d const& point) {
    return KyGePoint3d(point.x * unit, point.y * unit, 0);
  };
  // Numbers of the kernel's bends that were hit. Two projected halves of one parted bend add the
  // same number once, and a kernel bend that nothing hits makes the final count fall short.
  std::set<std::uint32_t> met;
  for (BlankBend const& bend : projected.bends) {
    std::size_t hits = 0;
    for (BlankBend const& other : kernel.bends) {
      KyGeLineSeg3d const line(flat(other.centreLine.start), flat(other.centreLine.end));
      KyGeLineSeg3d const own(toKernel * flat(bend.centreLine.start), toKernel * flat(bend.centreLine.end));
      if (KyGeLine3d(line.startPoint(), line.endPoint()).distanceTo(own.midPoint()) < kSame &&
          other.up == bend.up && line.distanceTo(own.startPoint()) < kSampled &&
          line.distanceTo(own.endPoint()) < kSampled) {
        ++hits;
        met.insert(other.number);
      }
    }
    if (hits == 0)
      return false;
  }
  return met.size() == kernel.bends.size();
}

testing::AssertionResult BlanksAgree(Blank const& kernel, Blank const& projected,
                                     std::vector<KyGePoint3d> const& chords, double unit)
{
  Rim const kernelRim(kernel), rim(projected, chords);
  if (kernelRim.loops != rim.loops)
    return AssertionFailure() << kernelRim.loops << " loops by the kernel, " << rim.loops << " projected";
  // Sampled edges may be off by 0.02 mm, which is kSampled, along their length. Dividing by the
  // square of millimetres per unit gives the part's own area unit: 50 mm of them allow 1 in a
  // millimetre part, but about 0.00155 in an inch part.
  double const slack = 1e-7 * kernel.area +
                       0.02 * std::max(rim.sampledLength, kernelRim.sampledLength) / std::pow(10 * unit, 2);
  if (std::abs(kernel.area - projected.area) > slack)
    return AssertionFailure() << "the area is " << kernel.area << " by the kernel, " << projected.area
                              << " projected";

  std::string fault = "the blanks differ in size";
  for (KyGeMatrix3d const& motion : Motions(kernelRim, rim)) {
    std::optional<KyGePoint3d> stray = rim.StrayFrom(kernelRim, motion.inverse());
    // Tested both ways, as one rim can lie wholly on the other and still lack a piece of it. This
    // stray point is in the kernel's position, so it is moved to the projected one for the
    // message.
    if (!stray && (stray = kernelRim.StrayFrom(rim, motion)))
      stray = motion * *stray;
    if (!stray && MiddleLinesAgree(kernel, projected, motion.inverse(), unit))
      return testing::AssertionSuccess();
    if (!stray)
      fault = "the middle lines differ";
    else if (fault != "the middle lines differ")
      fault = "the outlines part at " + std::to_string(10 * stray->x) + ", " + std::to_string(10 * stray->y);
  }
  return AssertionFailure() << fault;
}

// Collects the nodes before deleting, so the fragment isn't changed while it is walked, and takes
// the flat part from the pattern while that still exists. The document's root is cleared before
// the part it refers to goes.
void RemoveFlatPattern(SheetMetalPart& part)
{
  GYxNodeSet nodes{part.Fragment()->FirstNode<PKxExtentsObserver>()};
  OzeRef<GYxPart> flatPart;
  for (OzeRef<GYxNode> const& node : part.Fragment()->GetNodes())
    if (PKxFlatPatternPatient const* const pattern = PKxFlatPatternPatient::Of(node)) {
      nodes.insert(node);
      flatPart = pattern->GetFlatPatternPart();
    }
  GYxDeletion::Delete(nodes);
  part.Document().GetMainSegment()->SetRoot(OzeRoots::kFlatPatternPart, {});
  Oze::Delete(flatPart);
  part.Update();
}

}  // namespace

SheetMetalPart WideAngle()
{
  SheetMetalPart part = PlateOf({{0, 0}, {50, 0}, {50, 100}, {0, 100}});
  AddFlange(part, {.edges = {part.EdgeAt({50, 50, 1})}, .distance = 29});
  return part;
}

ProjectedFlatPattern Project(SheetMetalPart& part)
{
  return AddProjectedFlatPattern(part, {.stationary = part.FaceAt({5, 5, 1})});
}

Blank ProjectedBlank(SheetMetalPart const& part)
{
  // A problem only fails the test and lets it go on; a blank that can't be read makes value()
  // throw.
  EXPECT_THAT(part.Problems(), testing::IsEmpty());
  return ProjectedFlatPattern(part).Read().value();
}

// The body is in cubic centimetres, the answer in cubic millimetres.
double VolumeOf(Blank const& blank)
{
  return 1000 * tjx::get_volume(blank.body);
}

testing::AssertionResult BothPatternsAgree(SheetMetalPart const& part)
{
  SheetMetalPart byKernel = SavedAndLoaded(part), byLibrary = SavedAndLoaded(part);
  for (SheetMetalPart* const copy : {&byKernel, &byLibrary})
    if (HasFlatPattern(*copy))
      RemoveFlatPattern(*copy);
  FlatPattern const pattern = AddFlatPattern(byKernel);
  pattern.Feature()->GetState<GYxBool>(PKxFlatPatternTemplate::kReplaceGeometry)->EditValue(false);
  Recompute(byKernel);
  ProjectedFlatPattern const projection = AddProjectedFlatPattern(byLibrary);
  std::optional<Blank> const kernel = pattern.Read(), projected = projection.Read();

  auto const overlaps = [](SheetMetalPart const& flattened) {
    return std::ranges::any_of(flattened.Problems(),
                               [](std::wstring const& line) { return line.find(L"overlap") != line.npos; });
  };
  // Walls that overlap in the flat may touch when they are folded, and such a part the kernel doesn't unfold.
  if (overlaps(byLibrary) && !kernel && !byKernel.Problems().empty())
    return testing::AssertionSuccess();
  // Both must agree on overlaps and on having problems at all, though not on the wording. Without
  // overlaps, both or neither must also yield a blank, which is what makes reading the projected
  // one below sound.
  if (overlaps(byKernel) != overlaps(byLibrary) ||
      (!overlaps(byKernel) && kernel.has_value() != projected.has_value()) ||
      byKernel.Problems().empty() != byLibrary.Problems().empty())
    return AssertionFailure() << "the kernel says " << testing::PrintToString(byKernel.Problems())
                              << ", the library " << testing::PrintToString(byLibrary.Problems());
  return !kernel || overlaps(byKernel)
             ? testing::AssertionSuccess()
             : BlanksAgree(*kernel, *projected, ChordsIn(projection), part.CentimetresPerUnit());
}

}  // namespace sheets

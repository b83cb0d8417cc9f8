// Where two plates must end so that a bend fits between them. Seen along the corner line:
//
//                    |  B  |
//                    +--o--+          o    the middle lines of the side faces: "inner"
//                       |
//    -------+        P  v normal      P    where the inner faces of the two plates meet
//       A   o-->                      The "outer" lines lie in the middle planes, beside or beyond P.
//    -------+

#include <algorithm>

#include "Plekt/Util/Bend/PKxCornerSeamComputer.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"

namespace {

struct PlateEnd {
  KyGeVector3d normal;
  double offset = 0;
  KyGePlane midPlane;
  KyGeVector3d toInnerFace;
  std::array<KyGePoint3d, 2> inner, outer;

  bool Read(PKxSheetMetalFace const& face, double plateOffset, PKxSheetMetalFace const& other)
  {
    int first = 0;
    int second = 0;
    if (!face.GetMidPlane(midPlane).IsOk() || !face.GetThicknessEdgeIndices(first, second))
      return false;
    normal = face.GetNormal();
    offset = plateOffset;
    inner = {face.GetEdgeBounds()[first].GetMidPoint(), face.GetEdgeBounds()[second].GetMidPoint()};
    double const side = midPlane.normal().dotProduct(other.GetNormal()) < 0 ? 1 : -1;
    toInnerFace = midPlane.normal() * (face.GetThickness() / 2 * side);
    return true;
  }

  KyGeLine3d MiddleLine() const { return {inner[0], inner[1]}; }
  // In thicknesses from the inner face (0) to the outer one (1).
  KyGePlane FaceAt(double depth) const
  {
    return {midPlane.pointOnPlane() + toInnerFace * (1 - 2 * depth), midPlane.normal()};
  }
  void PullBack()
  {
    for (KyGePoint3d& point : outer)
      point -= normal * offset;
  }
};

class BendLines {
public:
  BendLines(PKxUtil::ECornerType type, PKxCornerSeamComputer* computer, std::vector<PKxContour>& outlines)
      : m_type(type), m_computer(computer), m_outlines(outlines)
  {
  }

  PlateEnd a, b;

  BLxResult Find()
  {
    if (KyGeLine3d corner; a.FaceAt(0).intersectWith(b.FaceAt(0), corner, kResolution))
      return MeetAt(corner);
    KyGePoint3d onA, onB;
    if (a.MiddleLine().projIntersectWith(b.MiddleLine(), a.midPlane.normal(), onA, onB))
      return MeetInOnePlane(onA, onB);
    return RunSideBySide();
  }

private:
  BLxResult RunComputer()
  {
    if (m_computer == nullptr)
      return {};
    return m_computer->Compute(m_type, a.outer[0], a.outer[1], a.normal, b.outer[0], b.outer[1], b.normal,
                               m_outlines);
  }

  // Parallel plates with parallel ends: both lines are cut to the stretch that they share.
  BLxResult RunSideBySide()
  {
    KyGeLine3d const line = a.MiddleLine();
    auto const [low, high] = std::minmax({line.paramOf(b.inner[0]), line.paramOf(b.inner[1])});
    if (low > 1 || high < 0)
      return PKxCode::kNotFound;
    a.outer = a.inner = {line.evalPoint(std::max(low, 0.0)), line.evalPoint(std::min(high, 1.0))};
    b.outer =
        b.inner = {b.MiddleLine().closestPointTo(a.inner[0]), b.MiddleLine().closestPointTo(a.inner[1])};
    return RunComputer();
  }

  // Parallel plates with ends at an angle: near end meets near end, and far end far end.
  BLxResult MeetInOnePlane(KyGePoint3d const& crossingOnA, KyGePoint3d const& crossingOnB)
  {
    for (auto const& [plate, crossing] : {std::pair(&a, crossingOnA), std::pair(&b, crossingOnB)})
      if (plate->inner[1].distanceTo(crossing) < plate->inner[0].distanceTo(crossing))
        std::swap(plate->inner[0], plate->inner[1]);
    for (int end : {0, 1})
      if (!KyGeLine3d(a.inner[end], a.normal)
               .projIntersectWith(KyGeLine3d(b.inner[end], b.normal), a.midPlane.normal(), a.outer[1 - end],
                                  b.outer[1 - end]))
        return PKxCode::kNotFound;
    a.PullBack();
    b.PullBack();
    return {};
  }

  BLxResult MeetAt(KyGeLine3d const& corner)
  {
    if (!ShareCornerLine(corner))
      return PKxCode::kNotFound;
    if (BLxResult shaped = m_computer != nullptr ? RunComputer() : Overlap(corner.direction());
        !shaped.IsOk())
      return shaped;
    for (PlateEnd* plate : {&a, &b}) {
      KyGeLine3d const middle = plate->MiddleLine();
      for (int end : {0, 1})
        if (!KyGeLine3d(plate->outer[end], plate->normal)
                 .intersectWith(middle, plate->inner[end], kResolution))
          return PKxCode::kNotFound;
    }
    return {};
  }

  // Puts the outer lines beside the stretch of the corner line that both plates reach.
  bool ShareCornerLine(KyGeLine3d const& corner)
  {
    double from = -std::numeric_limits<double>::max();
    double to = std::numeric_limits<double>::max();
    for (PlateEnd const* plate : {&a, &b}) {
      std::array<KyGePoint3d, 2> reached;
      for (int end : {0, 1})
        if (!corner.intersectWith(KyGeLine3d(plate->inner[end] + plate->toInnerFace, plate->normal),
                                  reached[end], kResolution))
          return false;
      auto const [low, high] = std::minmax({corner.paramOf(reached[0]), corner.paramOf(reached[1])});
      from = std::max(from, low);
      to = std::min(to, high);
    }
    for (PlateEnd* plate : {&a, &b})
      plate->outer = {corner.evalPoint(from) - plate->toInnerFace, corner.evalPoint(to) - plate->toInnerFace};
    return to >= from + tjx::get_resabs();
  }

  BLxResult Overlap(KyGeVector3d const& along)
  {
    bool const shaped = m_type == PKxUtil::kOpenCorner ||
                        (m_type == PKxUtil::kFirstOverlaps && Cover(a, b, along)) ||
                        (m_type == PKxUtil::kSecondOverlaps && Cover(b, a, along));
    if (!shaped)
      return PKxCode::kNotFound;
    a.PullBack();
    b.PullBack();
    return {};
  }

  // `over` runs on to the outer face of `under`. At an acute corner its inner face gets there first;
  // otherwise its outer face does, and `under` ends square under the tip of its inner face.
  static bool Cover(PlateEnd& over, PlateEnd& under, KyGeVector3d const& along)
  {
    bool const acute = over.toInnerFace.dotProduct(under.toInnerFace) < 0;
    KyGeVector3d const toLeadingFace = acute ? over.toInnerFace : -over.toInnerFace;
    KyGePoint3d tip;
    if (!under.FaceAt(1).intersectWith(KyGeLine3d(over.outer[0] + toLeadingFace, over.normal), tip))
      return false;
    Move(over, tip - toLeadingFace);
    if (acute)
      return true;

    KyGePlane const underEnd(over.outer[0] + over.toInnerFace, under.midPlane.normal().crossProduct(along));
    if (!underEnd.intersectWith(KyGeLine3d(under.outer[0], under.normal), tip, kResolution))
      return false;
    Move(under, tip);
    return true;
  }

  static void Move(PlateEnd& plate, KyGePoint3d const& newStart)
  {
    plate.outer = {newStart, newStart + (plate.outer[1] - plate.outer[0])};
  }

  PKxUtil::ECornerType m_type;
  PKxCornerSeamComputer* m_computer;
  std::vector<PKxContour>& m_outlines;
};

}  // namespace

BLxResult PKxUtil::ComputeBendBodyGeometry(ECornerType type, PKxCornerSeamComputer* computer,
                                           PKxSheetMetalFace const& faceA, double offsetA,
                                           PKxSheetMetalFace const& faceB, double offsetB,
                                           KyGeLineSeg3d& innerA, KyGeVector3d& normalA,
                                           KyGeLineSeg3d& outerA, KyGeLineSeg3d& innerB,
                                           KyGeVector3d& normalB, KyGeLineSeg3d& outerB,
                                           std::vector<PKxContour>& outlines)
{
  BendLines lines(type, computer, outlines);
  if (!lines.a.Read(faceA, offsetA, faceB) || !lines.b.Read(faceB, offsetB, faceA))
    return PKxCode::kNotFound;
  outlines.clear();
  if (BLxResult found = lines.Find(); !found.IsOk())
    return found;

  innerA.set(lines.a.inner[0], lines.a.inner[1]);
  outerA.set(lines.a.outer[1], lines.a.outer[0]);
  normalA = lines.a.normal;
  innerB.set(lines.b.inner[0], lines.b.inner[1]);
  outerB.set(lines.b.outer[1], lines.b.outer[0]);
  normalB = lines.b.normal;
  return {};
}

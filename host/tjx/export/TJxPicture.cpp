#include "host/tjx/export/TJxPicture.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <GCPnts_UniformDeflection.hxx>
#include <HLRAlgo_Projector.hxx>
#include <HLRBRep_Algo.hxx>
#include <HLRBRep_HLRToShape.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>
#include <cmath>
#include <iomanip>
#include <limits>
#include <numbers>
#include <sstream>

#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/KyGeInterval.h"
#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/export/TextFile.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/Record.h"

namespace {

using Pen = TJxPicture::Pen;

constexpr double kMillimetres = 10;  // in a centimetre
constexpr double kSmoothAngle = 1e-3;
constexpr double kCapitals = 0.72;    // of a font's size
constexpr double kChordError = 2e-4;  // cm; less than a printer shows
constexpr std::size_t kLetters = 90;  // in a line of a warning

bool AreSame(TJxPicture::Stroke const& a, TJxPicture::Stroke const& b)
{
  return std::ranges::equal(a.points, b.points, [](KyGePoint2d const& p, KyGePoint2d const& q) {
    return p.x == q.x && p.y == q.y;
  });
}

// Whether its middle does.
bool LiesOn(TopoDS_Shape const& shape, BRepAdaptor_Curve const& curve)
{
  gp_Pnt const middle = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
  BRepExtrema_DistShapeShape const distance(BRepBuilderAPI_MakeVertex(middle).Vertex(), shape);
  return distance.IsDone() && distance.Value() < kChordError;
}

std::string Escaped(std::string const& text)
{
  std::string escaped;
  for (char const letter : text)
    escaped += letter == '&' ? "&amp;" : letter == '<' ? "&lt;" : std::string(1, letter);
  return escaped;
}

void AppendWrapped(std::string const& text, std::vector<std::string>& lines)
{
  lines.emplace_back();
  std::istringstream words(text);
  for (std::string word; words >> word;) {
    if (lines.back().size() + word.size() > kLetters)
      lines.emplace_back();
    lines.back() += (lines.back().empty() ? "" : " ") + word;
  }
}

// The paper in millimetres, y downwards. Pens and letters grow with the drawing, so that any part reads alike
// when it is fitted to a screen. The lines of text stand below it.
class Paper {
public:
  Paper(std::vector<TJxPicture::Stroke> const& strokes, std::vector<std::string> const& lines)
      : m_lines(lines.size())
  {
    for (std::string const& line : lines)
      m_longest = std::max(m_longest, line.size());
    for (TJxPicture::Stroke const& stroke : strokes)
      Include(stroke.points);
    m_pen = std::max(m_high.x - m_low.x, m_high.y - m_low.y) * kMillimetres / 800;
  }

  void Include(std::vector<KyGePoint2d> const& points)
  {
    for (KyGePoint2d const& point : points) {
      m_low = {std::min(m_low.x, point.x), std::min(m_low.y, point.y)};
      m_high = {std::max(m_high.x, point.x), std::max(m_high.y, point.y)};
    }
  }

  double Letter() const { return 14 * m_pen; }
  double Margin() const { return 3 * Letter(); }
  double Width() const { return Margin() + std::max(X(m_high), Margin() + 0.55 * Letter() * m_longest); }
  double Height() const { return Line(m_lines - 1) + Letter(); }
  double Line(std::size_t number) const { return Y(m_low) + (2 + 1.3 * number) * Letter(); }
  double X(KyGePoint2d const& point) const { return (point.x - m_low.x) * kMillimetres + Margin(); }
  double Y(KyGePoint2d const& point) const { return (m_high.y - point.y) * kMillimetres + Margin(); }

  void WritePen(std::ostream& out, Pen pen) const
  {
    constexpr char const* kColours[] = {"black", "#789", "#c22", "#26a"};
    out << "stroke=\"" << kColours[static_cast<int>(pen)] << "\" stroke-width=\""
        << (pen == Pen::kOutline ? 1 : 0.6) * m_pen << '"';
    if (pen == Pen::kCentreLine)
      out << " stroke-dasharray=\"" << 12 * m_pen << ' ' << 3 * m_pen << ' ' << m_pen << ' ' << 3 * m_pen
          << '"';
  }

private:
  static constexpr double kFar = std::numeric_limits<double>::max();
  KyGePoint2d m_low{kFar, kFar};
  KyGePoint2d m_high{-kFar, -kFar};
  double m_pen = 0;
  std::size_t m_lines, m_longest = 0;
};

}  // namespace

TJxPicture::TJxPicture(KyGeVector3d const& towardsViewer, KyGeVector3d const& up)
    : m_towardsViewer(towardsViewer.normal()), m_right(up.crossProduct(towardsViewer).normal())
{
}

BLxResult TJxPicture::AddBody(TJxBODY const& body, std::vector<TJxFACE> const& fine)
{
  return tjx::occ::Operate([&] {
    tjx::occ::RequireAlive(body);
    tjx::occ::Require(!m_right.isZeroLength(), tjx::code::kZeroVector);

    // Telling the smooth edges, and the search for silhouettes, write into the shape.
    TopoDS_Shape const shape = BRepBuilderAPI_Copy(tjx::occ::ShapeOf(body)).Shape();
    BRepLib::EncodeRegularity(shape, kSmoothAngle);
    Handle(HLRBRep_Algo) const hider = new HLRBRep_Algo;
    hider->Add(shape);
    hider->Projector(
        HLRAlgo_Projector(gp_Ax2(gp::Origin(), KyGe::ToOccDir(m_towardsViewer), KyGe::ToOccDir(m_right))));
    hider->Update();
    hider->Hide();

    TopoDS_Compound fineFaces;
    BRep_Builder builder;
    builder.MakeCompound(fineFaces);
    for (TJxFACE const& face : fine)
      builder.Add(fineFaces, tjx::occ::ShapeOf(face));

    HLRBRep_HLRToShape visible(hider);
    for (auto const& [lines, pen] :
         {std::pair(HLRBRep_Rg1Line, Pen::kTangent), std::pair(HLRBRep_RgNLine, Pen::kTangent),
          std::pair(HLRBRep_Sharp, Pen::kOutline), std::pair(HLRBRep_OutLine, Pen::kOutline)}) {
      TopoDS_Shape const edges = visible.CompoundOfEdges(lines, true, true);
      for (TopExp_Explorer edge(edges, TopAbs_EDGE); edge.More(); edge.Next()) {
        BRepAdaptor_Curve const curve(TopoDS::Edge(edge.Current()));
        GCPnts_UniformDeflection const samples(curve, kChordError);
        tjx::occ::Require(samples.IsDone());
        Stroke stroke{LiesOn(fineFaces, curve) ? Pen::kTangent : pen, {}};
        for (int i = 1; i <= samples.NbPoints(); ++i)
          stroke.points.push_back(OnPaper(KyGe::FromOcc(samples.Value(i))));
        // Many an edge is a silhouette as well.
        bool const isDrawn =
            lines == HLRBRep_OutLine &&
            std::ranges::any_of(m_strokes, [&](Stroke const& other) { return AreSame(stroke, other); });
        if (!isDrawn)
          m_strokes.push_back(std::move(stroke));
      }
    }
  });
}

KyGePoint2d TJxPicture::OnPaper(KyGePoint3d const& point) const
{
  KyGeVector3d const place = point - KyGePoint3d::kOrigin;
  return {place.dotProduct(m_right), place.dotProduct(m_towardsViewer.crossProduct(m_right))};
}

void TJxPicture::AddLine(KyGePoint3d const& from, KyGePoint3d const& to, Pen pen)
{
  m_strokes.push_back({pen, {OnPaper(from), OnPaper(to)}});
}

void TJxPicture::AddLabel(KyGePoint3d const& from, KyGePoint3d const& to, std::string const& text)
{
  m_labels.push_back({OnPaper(from), OnPaper(to), text});
}

void TJxPicture::AddCurve(KyGeCurve3d const& curve, Pen pen)
{
  int const pieces = curve.type() == KyGe::kLineSeg3d ? 1 : 96;
  KyGeInterval range;
  curve.getInterval(range);
  Stroke& stroke = m_strokes.emplace_back(Stroke{pen, {}});
  for (int i = 0; i <= pieces; ++i)
    stroke.points.push_back(
        OnPaper(curve.evalPoint(std::lerp(range.lowerBound(), range.upperBound(), 1.0 * i / pieces))));
}

void TJxPicture::AddText(KyGePoint3d const& start, KyGeVector3d const& along, KyGeVector3d const& up,
                         std::string const& text)
{
  m_texts.push_back({OnPaper(start), OnPaper(start + along), OnPaper(start + up), text});
}

BLxResult TJxPicture::Write(std::filesystem::path const& file) const
{
  if (m_strokes.empty())
    return BLxResultCode{tjx::code::kNothing};

  std::vector<std::string> lines{m_caption};
  for (std::string const& warning : m_warnings)
    AppendWrapped(warning, lines);
  Paper paper(m_strokes, lines);
  std::vector<std::vector<KyGePoint2d>> strokes;
  std::ranges::transform(m_strokes, std::back_inserter(strokes), &Stroke::points);
  std::vector<tjx::LabelBox> const labels =
      tjx::place_labels(m_labels, strokes, paper.Letter() / kMillimetres);
  for (tjx::LabelBox const& label : labels)
    paper.Include(label.Corners());

  std::ostringstream out;
  out.imbue(std::locale::classic());
  out << std::fixed << std::setprecision(4);
  out << "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"" << paper.Width() << "mm\" height=\""
      << paper.Height() << "mm\" viewBox=\"0 0 " << paper.Width() << ' ' << paper.Height()
      << "\" font-family=\"sans-serif\" font-size=\"" << paper.Letter()
      << "\" stroke-linecap=\"round\">\n<rect width=\"100%\" height=\"100%\" fill=\"white\"/>\n";

  for (Stroke const& stroke : m_strokes) {
    out << "<polyline fill=\"none\" ";
    paper.WritePen(out, stroke.pen);
    out << " points=\"";
    for (KyGePoint2d const& point : stroke.points)
      out << paper.X(point) << ',' << paper.Y(point) << ' ';
    out << "\"/>\n";
  }
  for (std::size_t i = 0; i < m_labels.size(); ++i) {
    auto const& [middle, right, up] = labels[i];
    out << "<text text-anchor=\"middle\" fill=\"#c22\" y=\"" << kCapitals / 2 * paper.Letter()
        << "\" transform=\"translate(" << paper.X(middle) << ' ' << paper.Y(middle) << ") rotate("
        << -std::atan2(right.y, right.x) * 180 / std::numbers::pi << ")\">" << Escaped(m_labels[i].text)
        << "</text>\n";
  }
  for (auto const& [start, along, up, letters] : m_texts) {
    out << "<text fill=\"#26a\" font-size=\"" << 1 / kCapitals << "\" transform=\"matrix("
        << paper.X(along) - paper.X(start) << ' ' << paper.Y(along) - paper.Y(start) << ' '
        << paper.X(start) - paper.X(up) << ' ' << paper.Y(start) - paper.Y(up) << ' ' << paper.X(start) << ' '
        << paper.Y(start) << ")\">" << Escaped(letters) << "</text>\n";
  }
  for (std::size_t i = 0; i < lines.size(); ++i)
    out << "<text x=\"" << paper.Margin() << "\" y=\"" << paper.Line(i) << "\""
        << (i == 0 ? "" : " fill=\"#c22\"") << '>' << Escaped(lines[i]) << "</text>\n";
  out << "</svg>\n";
  return tjx::write_text_file(file, out.str());
}

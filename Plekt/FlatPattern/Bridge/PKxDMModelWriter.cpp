// The text of the unfolder's files. One record a line, with its attributes behind it:
//
//   B 0 V                                   a body
//   P id x y z
//   E id start end nx ny nz L|C|P|X ...     a line, an arc, a sampled curve, another curve
//   F id P|C|X x y z                        a plane, a cylinder, another surface
//   L id O|I|N 0 edges...                   a loop of the face before it
//   a KEYWORD 0 ...

#include <charconv>
#include <fstream>

#include "Plekt/FlatPattern/Bridge/PKxDMModel.h"

namespace {

// The ids of an edge or a loop break into a new line after this many. List also uses it for each
// line behind the first unless the caller gives another length.
constexpr std::size_t kIdsInALine = 20;

// A real that is written with six decimals, not ten.
struct Short {
  // A type of its own lets the Word overloads pick the precision, so a Short can go through Line,
  // Words and List like any other item.
  double value;
};

// Builds the whole text in memory, so nothing reaches the disk until Write stores it. Words leaves
// a line open for more words, and Line closes it.
class Writer {
public:
  explicit Writer(PKxHandleTable& handles) : m_handles(handles) {}

  // Stops with false at the first body for which WriteBody fails. What was written up to there
  // stays in the text.
  bool WriteModel(PKxDMModel const& model)
  {
    if (!model.flatForm)
      Line("V", model.version);
    Line("A 0");
    for (std::size_t number = 0; number < model.bodies.size(); ++number) {
      PKxDMBodyRecord const& body = model.bodies[number];
      Line("B", number, model.flatForm ? "F" : body.name);
      if (!model.flatForm)
        Line("a THICKNESS 0", body.thickness1, body.thickness2);
      if (!WriteBody(body))
        return false;
    }
    return true;
  }

  std::string text;

private:
  bool WriteBody(PKxDMBodyRecord const& body)
  {
    for (std::size_t id = 0; id < body.points.size(); ++id)
      Line("P", id, body.points[id].asVector());
    for (std::size_t id = 0; id < body.edges.size(); ++id)
      WriteEdge(id, body.edges[id]);
    // Loop numbers run on through all the faces of one body and begin again at 0 with the next.
    m_loops = 0;
    // The stationary face comes first and the others follow in a ring: with 5 faces and stationary
    // face 2, the records 2, 3, 4, 0, 1 are written as ids 0 to 4. Without a stationary face the
    // test ends the loop before the optional is read, no face is written, and the body counts as
    // incomplete.
    for (std::size_t id = 0; body.stationaryFace && id < body.faces.size(); ++id)
      WriteFace(id, body.faces[(*body.stationaryFace + id) % body.faces.size()]);
    return body.stationaryFace.has_value();
  }

  void WriteEdge(std::size_t id, PKxDMEdgeRecord const& edge)
  {
    // The line stays open here, because the letter of the curve type belongs on it. Each branch
    // below must close it before an attribute line begins.
    Words("E", id, edge.start, edge.end, edge.normal);
    if (edge.type == PKxDMEdgeRecord::kArc) {
      Line("C", edge.center, edge.radius);
    } else if (edge.type == PKxDMEdgeRecord::kSampled) {
      // A sampled curve has its inner points in an attribute: their count, then their ids. With 25
      // points the first line takes 20 ids and the next one 5.
      Line("P");
      Words("a POLY_EDGE 0", edge.polyPoints.size());
      List(edge.polyPoints, kIdsInALine);
    } else {
      Line(edge.type == PKxDMEdgeRecord::kLine ? "L" : "X");
    }

    // Faces and edges of the kernel go into the file as numbers from the handle table. The same
    // table is needed to turn them back into entities.
    if (!edge.faces.empty())
      Line("a CAD_DATA 0 pFACE", m_handles.NumberOf(edge.faces.front()));
    for (TJxEDGE const& kernelEdge : edge.kernelEdges)
      if (kernelEdge)
        Line("a CAD_DATA 0 pEDGE", m_handles.NumberOf(kernelEdge));
    if (edge.contour.m_bendKind != 0 || edge.contour.m_cornerKind != 0) {
      PKxContourCodes codes;
      edge.contour.ToCodes(codes);
      Line("a KONTUR 0 0", codes.bendCode, codes.bendLength, codes.bendA, codes.bendB, codes.cornerCode,
           codes.cornerLength, codes.cornerA, codes.cornerB, codes.tolerance);
    }
    for (std::string const& line : edge.extraLines)
      Line(line);
  }

  void WriteFace(std::size_t id, PKxDMFaceRecord const& face)
  {
    // The first line of these lists holds fewer ids than the 20 of the following ones, as the
    // keyword and the leading values stand there too.
    constexpr std::size_t kFirstOfBendLine = 13, kFirstOfBendInfo = 16;
    Words("F", id);
    WriteSurface(face);
    Line("a CAD_DATA 0 pFACE", m_handles.NumberOf(face.face));
    bool const isBend = face.type == PKxDMFaceRecord::kCylinder || face.type == PKxDMFaceRecord::kCone;
    // Only cylinders and cones carry a bend allowance, and its method decides which attribute is
    // written, if either.
    if (isBend && face.bendAllowance.m_method == PKxBendAllowance::kKFactor)
      Line("a CAD_DATA 0 neutralLine", Short{face.bendAllowance.m_kFactor});
    if (isBend && face.bendAllowance.m_method == PKxBendAllowance::kBendTable)
      Line("a CAD_DATA 0 masTable", '"' + face.bendAllowance.m_bendTablePath + '"');

    for (PKxDMBendLineRecord const& line : face.bendLines) {
      // The count is at least 1, even for a bend line without edges, behind which no id follows.
      Words("a BIEGELINIE 0", line.number, line.value1, line.value2,
            std::max<std::size_t>(line.edgeIds.size(), 1));
      List(line.edgeIds, kFirstOfBendLine);
    }
    if (!face.bendInfo.empty()) {
      Words("a BIEGEINFO 0", face.bendInfo.size());
      List(face.bendInfo, kFirstOfBendInfo);
    }
    for (std::string const& line : face.extraLines)
      Line(line);
    for (PKxDMLoopRecord const& loop : face.loops) {
      // The orientation is made a string of one letter first. Passed as it is, it would go to an
      // integer overload, and an O would come out as 79.
      Words("L", m_loops++, std::string(1, loop.orientation), loop.value);
      List(loop.edgeIds, kIdsInALine);
    }
  }

  // Ends the F line that WriteFace has opened, so it has to run before the other attributes of the
  // face.
  void WriteSurface(PKxDMFaceRecord const& face)
  {
    if (face.type == PKxDMFaceRecord::kPlane)
      return Line("P", face.axis);
    // A curved surface has no single normal, so its sense takes the place of x, with y and z as 0.
    // A cone is marked X here and told apart by its EXSP_FACE attribute.
    Line(face.type == PKxDMFaceRecord::kCylinder ? "C" : "X", KyGeVector3d(face.sense, 0, 0));
    if (face.type == PKxDMFaceRecord::kCylinder)
      Line("a CYL_FACE 0", face.origin.asVector(), face.axis, face.radius);
    else if (face.type == PKxDMFaceRecord::kCone)
      Line("a EXSP_FACE 0 C", face.origin.asVector(), face.axis, 0.0, face.halfAngle);
    else if (face.type == PKxDMFaceRecord::kNurbs)
      WriteNurbs(face.nurbs);
    else
      Line("a EXSP_FACE 0 X");
  }

  void WriteNurbs(PKxDMNurbsRecord const& nurbs)
  {
    constexpr std::size_t kInALine = 14;
    KyGeNurbSurface const& surface = nurbs.definition;
    Line("a CAD_DATA 0 NURBSURFACE", surface.degreeU, surface.degreeV, surface.propsU, surface.propsV,
         surface.countU, surface.countV, nurbs.orientation);
    // The count takes one place of the first line, which leaves 13 for ids. With 30 ids the lines
    // hold 13, 14 and 3, and each line behind the first repeats the keyword with a plus sign.
    for (auto const& [keyword, ids] : {std::pair("a CAD_DATA 0 NS-P", &nurbs.controlPoints),
                                       std::pair("a CAD_DATA 0 NS-CP", &nurbs.surfacePoints)}) {
      Words(keyword, ids->size());
      List(*ids, kInALine - 1, kInALine, keyword + std::string("+ "));
    }
    for (auto const& [keyword, reals] :
         {std::pair("a CAD_DATA 0 NS-W", &surface.weights), std::pair("a CAD_DATA 0 NS-uK", &surface.knotsU),
          std::pair("a CAD_DATA 0 NS-vK", &surface.knotsV)}) {
      std::vector<Short> shorts;
      for (double const real : *reals)
        shorts.push_back({real});
      // Weights and knots have no count in front, so an empty list is left out altogether, while
      // an empty list of points still gets a line with 0.
      if (shorts.empty())
        continue;
      Words(keyword);
      List(shorts, kInALine, kInALine, keyword + std::string("+ "));
    }
  }

  // ---- Each word is followed by a blank, which the end of the line replaces.

  template <class Item>
  void List(std::vector<Item> const& items, std::size_t inFirst, std::size_t inOthers = kIdsInALine,
            std::string const& continuation = {})
  {
    for (std::size_t i = 0; i < items.size(); ++i) {
      // Breaks before item inFirst and then before each inOthers-th one, so a list that just fills
      // its line gets no empty line behind it. An empty list only ends the line that the caller
      // has opened.
      if (i >= inFirst && (i - inFirst) % inOthers == 0) {
        Line();
        text += continuation;
      }
      Word(items[i]);
    }
    Line();
  }

  template <class... Items>
  void Line(Items const&... items)
  {
    // Without items this ends a line left open by Words. The text must then end with the blank of
    // a word, as its last character is overwritten.
    Words(items...);
    text.back() = '\n';
  }
  template <class... Items>
  void Words(Items const&... items)
  {
    (Word(items), ...);
  }

  void Word(std::string_view word) { text.append(word).push_back(' '); }
  void Word(std::size_t id) { Word(std::to_string(id)); }
  void Word(std::int32_t number) { Word(std::to_string(number)); }
  void Word(Short real) { Word(real.value, 6); }
  void Word(KyGeVector3d const& vector) { Words(vector.x, vector.y, vector.z); }
  void Word(double real, int decimals = 10)
  {
    // A sign, 309 digits, the point and 10 decimals make 321 characters, so the fixed format fits.
    // Unlike a stream, to_chars doesn't depend on the locale.
    char digits[330];  // the largest double has 309 before its point
    Word(std::string_view(
        digits, std::to_chars(digits, std::end(digits), real, std::chars_format::fixed, decimals).ptr));
  }

  PKxHandleTable& m_handles;
  std::size_t m_loops = 0;
};

}  // namespace

// Gives an entity the same number each time it is asked for. Numbers start at 1, since 0 stands
// for no entity.
std::size_t PKxHandleTable::NumberOf(TJxENTITY const& entity)
{
  if (!entity)
    return 0;
  // The number offered is one more than the entities held so far: with 3 in the list a new one
  // becomes 4 and lands at index 3. The list must grow with every new entry, or two entities would
  // share a number.
  auto const [entry, isNew] = m_numbers.try_emplace(entity, m_entities.size() + 1);
  if (isNew)
    m_entities.push_back(entity);
  return entry->second;
}

bool PKxDMModel::Write(std::string const& path, PKxHandleTable& handles) const
{
  Writer writer(handles);
  bool const isComplete = writer.WriteModel(*this);
  // An incomplete text is written as well, and only the return value tells of it. The file is
  // closed before it is tested, so that a failure while the buffer is flushed counts too.
  std::ofstream file(path);
  file << writer.text;
  file.close();
  return isComplete && file.good();
}

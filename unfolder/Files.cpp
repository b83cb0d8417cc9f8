// The text of the model, the face file and the result. One record a line, with its attributes behind it:
//
//   P id x y z
//   E id start end nx ny nz L | C centre radius | P       a POLY_EDGE 0 count points...
//   F id P|C|X x y z                                      a CYL_FACE ...   a EXSP_FACE ...   a BIEGELINIE ...
//   L id O|I|N 0 edges...                                 a CAD_DATA 0 pEDGE|pFACE|neutralLine|masTable ...
//
// A list of ids goes on in lines that begin with a digit.

#include <fstream>
#include <numbers>

#include "unfolder/Model.h"
#include "unfolder/Words.h"

namespace unfolder {
namespace {

void Require(bool holds)
{
  if (!holds)
    throw Failure{kBadFile};
}

class Reader {
public:
  std::vector<Body> Read(std::istream& file)
  {
    while (std::getline(file, m_line)) {
      Require(!file.eof());  // a line without its end was cut short
      // The words are views into m_line and hold until the next line is read.
      m_words = WordsOf(m_line);
      if (!m_words.empty())
        ReadLine();
    }
    // There is at least one body, on which callers of ReadFile rely, and the last sampled edge
    // must be complete.
    Require(!m_bodies.empty() && m_missingSamples == 0);
    return std::move(m_bodies);
  }

private:
  void ReadLine()
  {
    char const letter = m_line.front();
    // A line of digits goes on with the open list; with none open it is passed over.
    if (letter >= '0' && letter <= '9')
      return AppendIds(0);
    Require(m_missingSamples == 0 && m_words[0].size() == 1);
    // m_list points into a vector that the next record may move, so it is dropped first.
    m_list = nullptr;
    // m_record stays as it is, so that several attributes in a row belong to the same record. A
    // face's attributes must come before its first loop, because the `L` line changes it.
    if (letter == 'a')
      return ReadAttribute();
    m_record = letter;
    if (letter == 'B')
      m_bodies.emplace_back();
    else if (letter == 'P')
      ReadPoint();
    else if (letter == 'E')
      ReadEdge();
    else if (letter == 'F')
      ReadFace();
    else if (letter == 'L')
      BeginList(LastFace().loops.emplace_back(), LastBody().edges.size(), 4);
    else
      Require(letter == 'V' || letter == 'A');
  }

  void ReadPoint()
  {
    // Ids must count up from 0 in each body, so that an id is also the index into the vector.
    // Points come before the edges that use them, and edges before the loops, as bounds are
    // checked while reading.
    RequireNext(LastBody().points.size());
    LastBody().AddPoint(KyGePoint3d() + Vector(2));
  }

  void ReadEdge()
  {
    RequireNext(LastBody().edges.size());
    std::size_t const points = LastBody().points.size();
    // An edge with another letter in word 7 stays kUnknown, which is accepted here but fails once
    // the edge is to be laid flat.
    Edge edge{Edge::kUnknown, IdBelow(2, points), IdBelow(3, points)};
    if (Word(7) == "L") {
      edge.kind = Edge::kLine;
    } else if (Word(7) == "P") {
      edge.kind = Edge::kSampled;
    } else if (Word(7) == "C") {
      edge = {Edge::kArc, edge.start, edge.end, IdBelow(8, points), Direction(4), Real(9)};
      Require(edge.radius > 0);
    }
    LastBody().edges.push_back(std::move(edge));
  }

  void ReadFace()
  {
    RequireNext(LastBody().faces.size());
    Face& face = LastBody().faces.emplace_back();
    // A plane is complete with this line. The others give just their sense here, and an attribute
    // must tell their kind, axis and size.
    if (Word(2) == "P")
      face = {Face::kPlane, Direction(3)};
    else
      face.sense = Real(3);
  }

  void ReadAttribute()
  {
    if (m_record == 'E')
      ReadEdgeAttribute(LastBody().edges.back());
    else if (m_record == 'F')
      ReadFaceAttribute(LastFace());
  }

  void ReadEdgeAttribute(Edge& edge)
  {
    // Other attributes are kept as whole lines, which the Writer can put behind an edge again.
    if (Word(1) != "POLY_EDGE")
      return edge.notes.push_back(m_line);
    Require(edge.kind == Edge::kSampled);
    // The number of ids announced. AppendIds counts it down, over several lines if need be. With a
    // count of 3 a fourth id fails, and so does a new record after two.
    m_missingSamples = IdBelow(3, LastBody().points.size() + 1);
    BeginList(edge.samples, LastBody().points.size(), 4);
  }

  void ReadFaceAttribute(Face& face)
  {
    if (Word(1) == "CYL_FACE") {
      ReadAxis(face, Face::kCylinder, 3);
      face.radius = Real(9);
      Require(face.radius > 0);
    } else if (Word(1) == "EXSP_FACE" && Word(3) == "C") {
      ReadAxis(face, Face::kCone, 4);
      face.halfAngle = Real(11);
      // Within these bounds the tangent is finite and above 0; FaceMap divides by it.
      Require(face.halfAngle > 0 && face.halfAngle < std::numbers::pi / 2);
    } else if (Word(1) == "BIEGELINIE") {
      BeginList(face.middleLines, LastBody().edges.size(), 7);
    } else if (Word(1) == "CAD_DATA") {
      ReadCallersData(face);
    }
  }

  void ReadAxis(Face& face, Face::Kind kind, std::size_t first) const
  {
    Require(std::abs(face.sense) == 1);
    face.kind = kind;
    face.origin = KyGePoint3d() + Vector(first);
    face.axis = Direction(first + 3);
  }

  void ReadCallersData(Face& face) const
  {
    if (Word(3) == "pFACE") {
      face.handleNote = m_line;
    } else if (Word(3) == "neutralLine") {
      face.kFactor = Real(4);
    } else if (Word(3) == "masTable") {
      // From the first quote to the last, so the path may hold blanks. With one quote or none both
      // positions are equal, and the line is refused.
      std::size_t const open = m_line.find('"'), close = m_line.rfind('"');
      Require(open < close);
      face.bendTable = m_line.substr(open + 1, close - open - 1);
    }
  }

  void BeginList(std::vector<Id>& list, std::size_t bound, std::size_t first)
  {
    m_list = &list;
    m_bound = bound;
    AppendIds(first);
  }

  void AppendIds(std::size_t first)
  {
    for (std::size_t i = first; m_list && i < m_words.size(); ++i) {
      Require(m_record != 'E' || m_missingSamples-- > 0);
      m_list->push_back(IdBelow(i, m_bound));
    }
  }

  // ---- The words of the line

  std::string_view Word(std::size_t index) const
  {
    Require(index < m_words.size());
    return m_words[index];
  }
  double Real(std::size_t index) const
  {
    std::optional<double> const real = NumberOf<double>(Word(index));
    Require(real.has_value());
    return *real;
  }
  KyGeVector3d Vector(std::size_t first) const { return {Real(first), Real(first + 1), Real(first + 2)}; }
  KyGeVector3d Direction(std::size_t first) const
  {
    KyGeVector3d const vector = Vector(first);
    Require(!vector.isZeroLength());
    return vector.normal();
  }
  Id IdBelow(std::size_t index, std::size_t bound) const
  {
    std::optional<Id> const id = NumberOf<Id>(Word(index));
    Require(id && *id < bound);
    return *id;
  }
  void RequireNext(Id next) const { Require(IdBelow(1, next + 1) == next); }

  Body& LastBody()
  {
    Require(!m_bodies.empty());
    return m_bodies.back();
  }
  Face& LastFace()
  {
    Require(!LastBody().faces.empty());
    return LastBody().faces.back();
  }

  std::vector<Body> m_bodies;
  std::string m_line;
  std::vector<std::string_view> m_words;
  char m_record = 0;                  // the letter of the record that attributes belong to
  std::vector<Id>* m_list = nullptr;  // that further lines go on with
  std::size_t m_bound = 0, m_missingSamples = 0;
};

// Builds the whole text in memory. Each word is put with a blank behind it, and Line turns the
// last blank into the line's end.
class Writer {
public:
  explicit Writer(bool loopsAreSorted) : m_loopsAreSorted(loopsAreSorted) {}

  std::string Write(std::vector<Body> const& bodies)
  {
    Line("A 0");
    for (Id number = 0; number < bodies.size(); ++number) {
      Body const& body = bodies[number];
      Line("B", number, "F");
      for (Id id = 0; id < body.points.size(); ++id)
        Line("P", id, body.points[id].asVector());
      for (Id id = 0; id < body.edges.size(); ++id)
        WriteEdge(id, body.edges[id]);
      // Loops are numbered through the faces of a body, not anew for each face.
      m_loops = 0;
      for (Id id = 0; id < body.faces.size(); ++id)
        WriteFace(id, body.faces[id]);
    }
    return std::move(m_text);
  }

private:
  void WriteEdge(Id id, Edge const& edge)
  {
    if (edge.kind == Edge::kArc)
      Line("E", id, edge.start, edge.end, edge.normal, "C", edge.centre, edge.radius);
    else
      Line("E", id, edge.start, edge.end, edge.normal, edge.samples.empty() ? "L" : "P");
    if (!edge.samples.empty())
      Line("a POLY_EDGE 0", edge.samples.size(), edge.samples);
    for (std::string const& note : edge.notes)
      Line(note);
    if (edge.collides)
      Line("a KOLLISION 0");
  }

  void WriteFace(Id id, Face const& face)
  {
    Line("F", id, "P", KyGeVector3d::kZAxis);
    if (!face.handleNote.empty())
      Line(face.handleNote);
    if (!face.middleLines.empty())
      Line("a BIEGELINIE 0", id, 0.0, 0.0, face.middleLines.size(), face.middleLines);
    // With sorted loops the first of a face is written as the outer one, O, and the others as I;
    // otherwise they get N.
    for (Loop const& loop : face.loops)
      Line("L", m_loops++, !m_loopsAreSorted ? "N" : &loop == face.loops.data() ? "O" : "I", "0", loop);
  }

  template <class... Items>
  void Line(Items const&... items)
  {
    (Put(items), ...);
    m_text.back() = '\n';
  }
  void Put(std::string_view word) { m_text.append(word).push_back(' '); }
  void Put(Id id) { Put(std::to_string(id)); }
  void Put(double real)
  {
    char digits[32];
    auto const [end, error] = std::to_chars(digits, std::end(digits), real, std::chars_format::fixed, 10);
    // In fixed notation a huge value such as 1e21 outgrows the 32 characters and gives an error.
    // Infinity and NaN are written without one, hence the second test.
    if (error != std::errc() || !std::isfinite(real))
      throw Failure{kNotDevelopable};
    Put(std::string_view(digits, end));
  }
  void Put(KyGeVector3d const& vector)
  {
    for (double const coordinate : {vector.x, vector.y, vector.z})
      Put(coordinate);
  }
  void Put(std::vector<Id> const& ids)
  {
    constexpr std::size_t kIdsInALine = 20;
    for (std::size_t i = 0; i < ids.size(); ++i) {
      // 45 ids are broken into 20, 20 and 5. The lines after the first begin with a digit, by
      // which the Reader knows them as the rest of the list.
      if (i > 0 && i % kIdsInALine == 0)
        m_text.back() = '\n';
      Put(ids[i]);
    }
  }

  bool m_loopsAreSorted;
  std::string m_text;
  Id m_loops = 0;
};

}  // namespace

std::vector<Body> ReadFile(char const* path)
{
  std::ifstream file(path);
  // A file that can't be opened gives no line, hence no body, and Read throws kBadFile.
  return Reader().Read(file);
}

void WriteFlatFile(char const* path, std::vector<Body> const& bodies, bool loopsAreSorted)
{
  // The text is finished before the file is opened, so a number that can't be written leaves an
  // old file as it was.
  std::string const text = Writer(loopsAreSorted).Write(bodies);
  std::ofstream file(path);
  file << text;
  file.close();
  Require(file.good());
}

}  // namespace unfolder

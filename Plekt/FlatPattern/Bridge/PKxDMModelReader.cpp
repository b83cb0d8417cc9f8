// Reads what the external unfolder has written; PKxDMModelWriter.cpp shows the text. It is outside input:
// every id, number and handle is checked before it is kept.

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fstream>

#include "Plekt/FlatPattern/Bridge/PKxDMModel.h"

namespace {

// Thrown by Require from any depth of the reading and caught in PKxDMModel::Read, so one bad line
// rejects the whole file and no half-read model gets out.
struct Unsound {};

void Require(bool holds)
{
  if (!holds)
    throw Unsound();
}

// Quotes separate like blanks, so B 0 "V" gives B, 0 and V, and a quoted text with blanks falls
// apart into several tokens. The views point into the line and end with it.
std::vector<std::string_view> TokensOf(std::string_view line)
{
  constexpr std::string_view kSeparators = " \t\r\"";
  std::vector<std::string_view> tokens;
  for (std::size_t start; (start = line.find_first_not_of(kSeparators)) != line.npos;) {
    line.remove_prefix(start);
    tokens.push_back(line.substr(0, line.find_first_of(kSeparators)));
    line.remove_prefix(tokens.back().size());
  }
  return tokens;
}

// Reads in one pass: the first letter of a line picks the record, and attributes and loops go to
// the last edge, face or body read. References may point forwards, so Finish checks them when all
// lines are in. ReadModel moves the model out, hence it can be called on an expiring reader only.
class Reader {
public:
  Reader(PKxHandleTable const& handles, PKxDMModel::Stage stage) : m_handles(handles), m_stage(stage) {}

  PKxDMModel ReadModel(std::istream& file) &&
  {
    while (std::getline(file, m_line)) {
      m_tokens = TokensOf(m_line);
      // An empty line counts as one without a letter: it adds no ids, but may end the record.
      ReadLine(m_line.empty() ? ' ' : m_line.front());
    }
    for (PKxDMBodyRecord& body : m_model.bodies)
      Finish(body);
    return std::move(m_model);
  }

private:
  void ReadLine(char letter)
  {
    // A line without a letter goes on with the open list. With no list open it ends the record,
    // unless it follows an attribute, whose further lines are passed over.
    if (std::string_view("VABPEFLa").find(letter) == std::string_view::npos) {
      if (m_list)
        AppendIds(*m_list, 0);
      else if (!m_inAttribute)
        m_record = 0;
      return;
    }
    // Closes the list before a new record can make the vectors grow, which could leave the pointer
    // dangling.
    m_list = nullptr;
    m_inAttribute = letter == 'a';
    if (m_inAttribute)
      return ReadAttribute(m_tokens.size() > 1 ? m_tokens[1] : "");

    // Stays as it is through the attributes that follow; they need it to tell whether they belong
    // to an edge or a face.
    m_record = letter;
    if (letter == 'V')
      m_model.version = m_tokens.size() > 1 ? m_tokens[1] : "";
    else if (letter == 'B')
      ReadBody();
    else if (letter == 'P')
      ReadPoint();
    else if (letter == 'E')
      ReadEdge();
    else if (letter == 'F')
      ReadFace();
    else if (letter == 'L')
      ReadLoop();
  }

  // ---- Records

  void ReadBody()
  {
    m_model.bodies.push_back({std::string(Token(2))});
    m_model.flatForm = Token(2) != "V";
  }

  void ReadPoint()
  {
    // Ids must count up from 0 without gaps, since they are used as positions in the list. Edges
    // and faces keep the same rule.
    Require(Number<std::size_t>(1) == Body().points.size());
    Body().points.push_back(KyGePoint3d() + Vector(2));
  }

  void ReadEdge()
  {
    Require(Number<std::size_t>(1) == Body().edges.size());
    PKxDMEdgeRecord& edge = Body().edges.emplace_back();
    // These points may not have been read yet, so their range is checked in Finish.
    edge.start = Number<std::size_t>(2);
    edge.end = Number<std::size_t>(3);
    edge.normal = Vector(4);
    if (Token(7) == "C") {
      edge.type = PKxDMEdgeRecord::kArc;
      edge.center = Number<std::size_t>(8);
      edge.radius = Number<double>(9);
      Require(edge.radius > 0);
    } else if (Token(7) == "L" || Token(7) == "P") {
      edge.type = Token(7) == "L" ? PKxDMEdgeRecord::kLine : PKxDMEdgeRecord::kSampled;
    }
  }

  void ReadFace()
  {
    Require(Number<std::size_t>(1) == Body().faces.size());
    PKxDMFaceRecord& face = Body().faces.emplace_back();
    // For a face that isn't a plane the first of the three numbers is the sense, and the true axis
    // comes with its surface attribute. The cast fits, because Number keeps values below 1e9. A
    // cone is kOther until that attribute arrives.
    face.axis = Vector(3);
    if (Token(2) == "P")
      face.type = PKxDMFaceRecord::kPlane;
    else
      face.sense = static_cast<std::int32_t>(face.axis.x);
    if (Token(2) == "C")
      face.type = PKxDMFaceRecord::kCylinder;
  }

  void ReadLoop()
  {
    PKxDMLoopRecord& loop = Face().loops.emplace_back();
    if (Token(2) == "O" || Token(2) == "I")
      loop.orientation = Token(2) == "O" ? PKxDMLoopRecord::kOuter : PKxDMLoopRecord::kInner;
    loop.value = Number<std::int32_t>(3);
    AppendIds(loop.edgeIds, 4);
  }

  // ---- Attributes

  void ReadAttribute(std::string_view keyword)
  {
    // On a plane such an attribute is kept as text only; read as a surface, it would overwrite the
    // normal.
    bool const isSurface = keyword == "CYL_FACE" || keyword == "EXSP_FACE";
    if (keyword == "POLY_EDGE") {
      AppendIds(Edge().polyPoints, 4);
    } else if (isSurface && Face().type == PKxDMFaceRecord::kPlane) {
      Face().extraLines.push_back(m_line);
    } else if (isSurface) {
      ReadSurface(keyword, Face());
    } else if (keyword == "BIEGEINFO") {
      AppendIds(Face().bendInfo, 4);
    } else if (keyword == "BIEGELINIE") {
      Face().bendLines.push_back({Number<std::int32_t>(3), Number<double>(4), Number<double>(5)});
      AppendIds(Face().bendLines.back().edgeIds, 7);
    } else if (keyword == "CAD_DATA") {
      ReadOurData(Token(3));
    } else if (keyword == "KOLLISION") {
      Edge().collision = true;
    } else if (keyword == "THICKNESS") {
      Body().thickness1 = Number<double>(3);
      // Unknown attributes are kept for writing back only directly under a face or an edge. After
      // a loop m_record is 'L', and they are dropped.
      Body().thickness2 = Number<double>(4);
    } else if (keyword != "DEL_EDGE" && (m_record == 'F' || m_record == 'E')) {
      (m_record == 'F' ? Face().extraLines : Edge().extraLines).push_back(m_line);
    }
  }

  void ReadSurface(std::string_view keyword, PKxDMFaceRecord& face) const
  {
    bool const isCone = keyword == "EXSP_FACE";
    if (isCone && Token(3) != "C")
      return;
    std::size_t const first = isCone ? 4 : 3;
    face.origin = KyGePoint3d() + Vector(first);
    face.axis = Vector(first + 3);
    face.radius = Number<double>(first + 6);
    if (isCone) {
      face.type = PKxDMFaceRecord::kCone;
      face.halfAngle = Number<double>(first + 7);
    }
  }

  void ReadOurData(std::string_view selector)
  {
    if (selector == "pEDGE") {
      Edge().kernelEdges.push_back(Entity<TJxEDGE>());
    } else if (selector == "pFACE" && m_record == 'F') {
      Face().face = Entity<TJxFACE>();
    } else if (selector == "pFACE" && m_record == 'E') {
      Edge().faces.push_back(Entity<TJxFACE>());
    } else if (selector == "neutralLine") {
      // The factor is the last token, but not one before index 4: a line that ends with the
      // selector fails in Token instead of having the selector read as a number.
      Face().bendAllowance = {PKxBendAllowance::kKFactor,
                              Number<double>(std::max<std::size_t>(m_tokens.size() - 1, 4))};
    } else if (selector == "masTable") {
      // Taken from the raw line, because the tokens would cut a path at its blanks. With fewer
      // than two quotes open < close is false, and the fifth token serves.
      std::size_t const open = m_line.find('"'), close = m_line.rfind('"');
      Face().bendAllowance.m_method = PKxBendAllowance::kBendTable;
      Face().bendAllowance.m_bendTablePath =
          open < close ? m_line.substr(open + 1, close - open - 1) : std::string(Token(4));
    }
  }

  // ---- A whole body, whose lines may refer to later ones

  void Finish(PKxDMBodyRecord& body) const
  {
    auto const requireBelow = [](PKxDMIds const& ids, std::size_t count) {
      Require(std::ranges::all_of(ids, [count](std::size_t id) { return id < count; }));
    };
    for (PKxDMEdgeRecord& edge : body.edges) {
      requireBelow({edge.start, edge.end, edge.center}, body.points.size());
      requireBelow(edge.polyPoints, body.points.size());
      if (edge.type == PKxDMEdgeRecord::kSampled)
        Tidy(edge, body.points);
    }
    for (PKxDMFaceRecord const& face : body.faces) {
      for (PKxDMLoopRecord const& loop : face.loops)
        requireBelow(loop.edgeIds, body.edges.size());
      for (PKxDMBendLineRecord const& line : face.bendLines)
        requireBelow(line.edgeIds, body.edges.size());
    }
  }

  // The samples may repeat the ends.
  void Tidy(PKxDMEdgeRecord& edge, std::vector<KyGePoint3d> const& points) const
  {
    // Compares positions, not ids. With ends 0 and 3, samples 0 1 2 3 become 1 2, while samples 0
    // 3 become none, and the edge is a line. Only in a result file can a relief mark on a kernel
    // edge make it a relief polyline.
    PKxDMIds& samples = edge.polyPoints;
    if (!samples.empty() && points[samples.front()].isEqualTo(points[edge.start]))
      samples.erase(samples.begin());
    if (!samples.empty() && points[samples.back()].isEqualTo(points[edge.end]))
      samples.pop_back();
    if (samples.empty())
      edge.type = PKxDMEdgeRecord::kLine;
    else if (m_stage == PKxDMModel::kResultFile && std::ranges::any_of(edge.kernelEdges, PKxIsReliefEdge))
      edge.type = PKxDMEdgeRecord::kReliefPolyline;
  }

  // ---- The tokens of the line, counted from 0

  std::string_view Token(std::size_t index) const
  {
    Require(index < m_tokens.size());
    return m_tokens[index];
  }

  // The whole token must be a number, so "1.5" fails as an id, and so does "-1", as ids are
  // unsigned. The comparison is false for NaN and infinity, which from_chars would accept.
  template <class Value>
  Value Number(std::size_t index) const
  {
    constexpr double kBeyondAnyPart = 1e9;
    std::string_view const token = Token(index);
    Value value{};
    auto const [end, error] = std::from_chars(token.data(), token.data() + token.size(), value);
    Require(error == std::errc() && end == token.data() + token.size() &&
            std::abs(static_cast<double>(value)) < kBeyondAnyPart);
    return value;
  }

  KyGeVector3d Vector(std::size_t first) const
  {
    return {Number<double>(first), Number<double>(first + 1), Number<double>(first + 2)};
  }

  // The number is the fifth token. 0 gives an empty handle and is accepted; a number unknown to
  // the table, or of another kind of entity, is not.
  template <class Handle>
  Handle Entity() const
  {
    std::optional<Handle> const handle = m_handles.Find<Handle>(Number<std::size_t>(4));
    Require(handle.has_value());
    return *handle;
  }

  // Lines without a letter go on with this list.
  void AppendIds(PKxDMIds& list, std::size_t first)
  {
    // A line that goes on with a list has no keyword and starts at token 0.
    for (std::size_t i = first; i < m_tokens.size(); ++i)
      list.push_back(Number<std::size_t>(i));
    m_list = &list;
  }

  // An attribute, loop, point, edge or face that comes before its owner ends up here with an empty
  // list, and the file is refused.
  template <class Record>
  static Record& Last(std::vector<Record>& records)
  {
    Require(!records.empty());
    return records.back();
  }
  PKxDMBodyRecord& Body() { return Last(m_model.bodies); }
  PKxDMEdgeRecord& Edge() { return Last(Body().edges); }
  PKxDMFaceRecord& Face() { return Last(Body().faces); }

  PKxHandleTable const& m_handles;
  PKxDMModel::Stage m_stage;
  PKxDMModel m_model;
  std::string m_line;
  // Views into m_line, renewed with each line that is read.
  std::vector<std::string_view> m_tokens;
  char m_record = 0;  // the letter of the last record
  bool m_inAttribute = false;
  // Points into a record of m_model, and is valid only until the next lettered line.
  PKxDMIds* m_list = nullptr;
};

}  // namespace

// A file that can't be opened takes the same way out as an unsound one; exceptions of other types
// pass through.
std::optional<PKxDMModel> PKxDMModel::Read(std::string const& path, PKxHandleTable const& handles,
                                           Stage stage)
{
  std::ifstream file(path);
  try {
    Require(file.is_open());
    return Reader(handles, stage).ReadModel(file);
  } catch (Unsound const&) {
    return {};
  }
}

// Uses loop ids as indexes unchecked, as Read has left them in range. An edge shared by two faces
// gets the earlier one, and an edge whose faces came with the file keeps them. Even an empty face
// handle counts as a face, so a later one doesn't replace it.
void PKxDMModel::AttachEdgeFaces()
{
  for (PKxDMBodyRecord& body : bodies)
    for (PKxDMFaceRecord const& face : body.faces)
      for (PKxDMLoopRecord const& loop : face.loops)
        for (std::size_t const id : loop.edgeIds)
          if (body.edges[id].faces.empty())
            body.edges[id].faces.push_back(face.face);
}

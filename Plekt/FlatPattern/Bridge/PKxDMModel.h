// A part as the external unfolder's files hold it: the model that we write, and the two that come back.
// Centimetres and radians. An id is a position in its body's list.
#pragma once

#include <optional>
#include <unordered_map>

#include "Plekt/FlatPattern/Bridge/PKxUnfoldOptions.h"
#include "host/tjx/queries/TJxSurfaceDefinition.h"

using PKxDMIds = std::vector<std::size_t>;

struct PKxDMEdgeRecord {
  enum Type { kLine, kArc, kSampled, kReliefPolyline, kOther };

  PKxDMEdgeRecord() { contour.Clear(); }

  Type type = kOther;
  std::size_t start = 0, end = 0, center = 0;
  KyGeVector3d normal;  // of an arc
  double radius = 0;
  PKxDMIds polyPoints;  // between the ends
  std::vector<TJxEDGE> kernelEdges;
  std::vector<TJxFACE> faces;
  bool collision = false;
  PKxContourRecord contour;
  std::vector<std::string> extraLines;  // attributes that were read, and are only written back
};

struct PKxDMLoopRecord {
  enum Orientation : char { kUnknown = 'N', kInner = 'I', kOuter = 'O' };

  Orientation orientation = kUnknown;
  std::int32_t value = 0;
  PKxDMIds edgeIds;
};

struct PKxDMBendLineRecord {
  std::int32_t number = 0;
  double value1 = 0, value2 = 0;
  PKxDMIds edgeIds;
};

struct PKxDMNurbsRecord {
  KyGeNurbSurface definition;
  std::int32_t orientation = 1;
  PKxDMIds controlPoints, surfacePoints;  // for each control point the nearest one of the surface
};

struct PKxDMFaceRecord {
  enum Type { kPlane, kCylinder, kCone, kNurbs, kOther };

  Type type = kOther;
  std::int32_t sense = 0;  // 1 where the normal points away from the axis, -1 towards it
  KyGeVector3d axis;   // a plane's normal; that of a cone points to its apex or away, as the files have it
  KyGePoint3d origin;  // a cone's apex
  double radius = 0, halfAngle = 0;
  std::vector<PKxDMLoopRecord> loops;
  PKxDMIds bendInfo;
  std::vector<PKxDMBendLineRecord> bendLines;
  TJxFACE face;
  PKxBendAllowance bendAllowance{PKxBendAllowance::kNone};  // its own
  std::vector<std::string> extraLines;
  PKxDMNurbsRecord nurbs;
};

struct PKxDMBodyRecord {
  std::string name;
  std::optional<std::size_t> stationaryFace = 0;  // is written first
  std::vector<KyGePoint3d> points;                // the vertices before all others
  std::vector<PKxDMEdgeRecord> edges;
  std::vector<PKxDMFaceRecord> faces;
  double thickness1 = 0, thickness2 = 0;
};

// The numbers under which kernel entities travel through the files of one run. 0 is the empty handle.
class PKxHandleTable {
public:
  std::size_t NumberOf(TJxENTITY const& entity);
  // None for a number that this run has not given to an entity of the kind.
  template <class Handle>
  std::optional<Handle> Find(std::size_t number) const
  {
    if (number > m_entities.size() || (number > 0 && !m_entities[number - 1].Is(Handle::kKind)))
      return {};
    return number == 0 ? Handle() : Handle(m_entities[number - 1]);
  }

private:
  std::vector<TJxENTITY> m_entities;
  std::unordered_map<TJxENTITY, std::size_t> m_numbers;
};

// Numbers are written and read with a decimal point in every locale.
struct PKxDMModel {
  enum Stage { kFaceFile, kResultFile };

  // False when the file can't be written completely, or a body lacks its stationary face.
  bool Write(std::string const& path, PKxHandleTable& handles) const;
  // None for a file that can't be opened or is not sound: a line before what it belongs to, an id out of
  // turn or range, a number that is not finite, a handle of another run or kind.
  static std::optional<PKxDMModel> Read(std::string const& path, PKxHandleTable const& handles, Stage stage);

  // Gives each edge that has none the first face whose loops use it.
  void AttachEdgeFaces();

  bool flatForm = false;  // without version, names and thickness
  std::string version;
  std::vector<PKxDMBodyRecord> bodies;
};

// The edge has one of the kernel's marks of reliefs and transitions.
bool PKxIsReliefEdge(TJxEDGE const& edge);

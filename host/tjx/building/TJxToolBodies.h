// Operators that turn the closed planar wire behind a handle into a solid, as the sweeps do. New entities are
// reported to the tag manager with the wire's edge or vertex that they come from.
#pragma once

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/tjx/entities/TJxTagManager.h"

class TJxExtrude {
public:
  TJxExtrude(TJxBODY const& wire, KyGeVector3d const& way, double draft = 0, TJxTagManager* tags = nullptr);
  BLxResult compute();

private:
  TJxBODY m_wire;
  KyGeVector3d m_way;
  double m_draft;
  TJxTagManager* m_tags;
};

/// Turns the section right-handed about the axis: two true cylinders, flat sides, and ends that fit the
/// plates.
class TJxBendBody {
public:
  TJxBendBody(TJxTagManager* tags, TJxBODY const& wire, KyGeVector3d const& axis, KyGePoint3d const& onAxis,
              double angle);
  BLxResult CreateToolBody();

private:
  TJxTagManager* m_tags;
  TJxBODY m_wire;
  KyGeVector3d m_axis;
  KyGePoint3d m_onAxis;
  double m_angle;
};

/// Leads the section along a smooth path of lines and arcs that begins in its plane. The path stays.
class TJxCFlangeBendBody {
public:
  TJxCFlangeBendBody(TJxTagManager* tags, TJxBODY const& wire, TJxBODY const& path);
  BLxResult CreateToolBody();

private:
  TJxTagManager* m_tags;
  TJxBODY m_wire, m_path;
};

/// Sweeps the outline of a relief `length` along the direction.
class TJxBendRelief {
public:
  TJxBendRelief(TJxTagManager* tags, TJxBODY const& wire, KyGeVector3d const& direction, double length);
  BLxResult CreateToolBody() { return m_extrude.compute(); }

private:
  TJxExtrude m_extrude;
};

/// The same for the outline of what is trimmed from a plate or added to it.
class TJxBendTrimExtension : public TJxBendRelief {
  using TJxBendRelief::TJxBendRelief;
};

// The options that several kinds of feature share.
#pragma once

#include <optional>
#include <variant>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "commands/Value.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace commands {

// ---- Where along its edge a flange starts and ends

struct WholeEdge {};

struct Centred {
  Value width;
};

// The offset and then the width are measured from an end of the edge into it.
struct WidthFrom {
  TJxVERTEX end;
  Value offset;
  Value width;
};

// Each end stands back from its vertex, towards the other, by its offset.
struct Between {
  TJxVERTEX first;
  TJxVERTEX second;
  Value firstOffset = 0;
  Value secondOffset = 0;
};

using Extent = std::variant<WholeEdge, Centred, WidthFrom, Between>;

// ---- Reliefs and corners. What is not given follows the part's settings, also when those change later.

struct ReliefOptions {
  std::optional<PKxReliefType::Value> type;
  std::optional<Value> width;
  std::optional<Value> depth;
  std::optional<Value> minimumRemnant;
};

struct TransitionOptions {
  std::optional<PKxBendTransitionType::Value> type;
  std::optional<Value> radius;
};

struct CornerOptions {
  // For all corners of a flange: kAutoMiter or kNoMiter. Else PartOptions::miterFlanges decides, once.
  std::optional<PKxCornerTypeEnum::Value> seam;
  std::optional<Value> gap;
  std::optional<Value> overlap;  // the share of the other flange's thickness that an overlap covers
  std::optional<PKxReliefType::Value> reliefType;
  std::optional<Value> reliefSize;
  std::optional<PKxReliefType::Value> threeBendReliefType;
  std::optional<Value> threeBendRadius;
};

}  // namespace commands

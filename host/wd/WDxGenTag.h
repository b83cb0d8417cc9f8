#pragma once

#include <cstdint>
#include <string>

class OzeStream;

// What an entity is within the feature that made it: a kind, some marks, and two numbers that mostly go back
// to a sketch curve. No dimension enters a tag, so it is the same after every recompute.
//
// The "SMF" kinds describe a flange, in its cross-section and in its flat blank:
//
//            front edge                       far edge
//     near +------------+ far         start +-----------+ end
//     edge +------------+ edge         edge +-----------+ edge
//            back edge                        near edge
class WDxGenTag {
public:
  enum Flag : std::uint32_t {
    kVertex = 0x1,
    kEdge = 0x2,
    kBendEnd = 0x4,  // the side face at the end of a bend
    kBackVertex = 0x8,
    kFrontVertex = 0x10,  // its back vertex has the same numbers and lies one thickness away
    kFront = 0x20,
    kBack = 0x40,
    kAcrossSheet = 0x80,  // near and far edge
    kFace = 0x100,
    kBend = 0x200,
    kNear = 0x400,
    kFar = 0x800,
    kStart = 0x1000,
    kEnd = 0x2000,
    kCorner = 0x4000,
    kCornerRelief = 0x8000,
    kLateral = 0x10000,
    kSheetMetal = 0x4000000,  // every SMF kind and mark
  };

  std::uint32_t first = 0;   // the profile number
  std::uint32_t second = 0;  // the path number
  std::uint32_t flags = 0;

  void SetProfileNumber(std::uint32_t number) { first = number; }
  void SetPathNumber(std::uint32_t number) { second = number; }

  // Kinds: each replaces the numbers and all flags.
  void SetProfileFaceTag(std::uint32_t number);
  void SetBackFaceTag(std::uint32_t number);
  void SetLateralFaceTag(std::uint32_t profile, std::uint32_t path);
  void SetProfileEdgeTag(std::uint32_t number);
  void SetProfileVertexTag(std::uint32_t number);
  void SetBackVertexTag(std::uint32_t profile, std::uint32_t path);
  void SetSMFFrontVertex(std::uint32_t profile, std::uint32_t path);
  void SetSMFBackVertex(std::uint32_t profile, std::uint32_t path);
  void SetSMFFrontEdge(std::uint32_t profile, std::uint32_t path);
  void SetSMFBackEdge(std::uint32_t profile, std::uint32_t path);
  void SetSMFNearEdge(std::uint32_t profile, std::uint32_t path);
  void SetSMFFarEdge(std::uint32_t profile, std::uint32_t path);
  void SetSMFStartEdge(std::uint32_t profile, std::uint32_t path);
  void SetSMFEndEdge(std::uint32_t profile, std::uint32_t path);

  // Marks: each adds to the flags.
  void SetSMFNear() { flags |= kSheetMetal | kNear; }
  void SetSMFFar() { flags |= kSheetMetal | kFar; }
  void SetSMFBend() { flags |= kSheetMetal | kBend; }
  void SetSMFCorner() { flags |= kSheetMetal | kCorner; }
  void SetSMFCornerRelief() { flags |= kSheetMetal | kCornerRelief; }

  bool Has(std::uint32_t allOfFlags) const { return (flags & allOfFlags) == allOfFlags; }
  bool IsBack() const { return (flags & (kBack | kBackVertex)) != 0; }
  bool IsSMFBend() const { return Has(kSheetMetal | kBend); }

  // Equal for equal tags only, and readable: "side,start,bend(0.8)".
  std::string Text() const;

  friend bool operator==(WDxGenTag const&, WDxGenTag const&) = default;
};

void OzeSaveData(WDxGenTag const& tag, OzeStream& stream);
void OzeLoadData(WDxGenTag& tag, OzeStream& stream);

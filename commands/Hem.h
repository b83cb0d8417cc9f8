#pragma once

#include "Plekt/Main/Hem/PKxHemProfile.h"
#include "commands/Flange.h"
#include "host/gy/features/GYxFeature.h"

namespace commands {

// PKxHemSection.h draws the shapes.
using enum PKxHemProfile::PKxHemType;

struct HemOptions {
  // Straight, between a broad face and a side face. The hem lies over that broad face.
  FlangeEdge edge{{}};
  PKxHemProfile::PKxHemType shape = kSingle;

  // Of a single or double hem. The length is over all, and must take in the bends. A gap of 0 is no hem: a
  // closed one has 0.002 mm.
  Value length = L"10 mm";
  Value gap = L"0.5 mm";
  // Of a rolled or tear-drop hem. The angle lies between 0 and 360, and that of a tear-drop is not 180.
  std::optional<Value> radius;  // inside; else the part's
  std::optional<Value> angle;   // else 270 and 210

  bool reversed = false;  // over the other broad face
  ReliefOptions relief;
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;  // of its own, see SheetMetalPart::AddUnfoldStyle
};

// A hem of the part, and the parameters that SheetMetalPart::Set changes. Its shape reads two of the four.
class Hem {
public:
  // Of an entry of the browser:  Hem(part.Entry(L"Hem1"))
  explicit Hem(OzeRef<GYxNode> const& entry);

  OzeRef<GYxFeature> const& Feature() const { return Alive(m_feature); }
  OzeRef<PKxHemProfile> Profile() const;
  OzeRef<GYxReal> Length() const { return Profile()->GetLength(); }
  OzeRef<GYxReal> Gap() const { return Profile()->GetGap(); }
  OzeRef<GYxReal> Radius() const { return Profile()->GetRadius(); }
  OzeRef<GYxReal> Angle() const { return Profile()->GetAngle(); }

  // Moves it to another edge, which a feature before it must have made. Answers the first error of the update
  // that follows.
  BLxResult SetEdge(SheetMetalPart& part, FlangeEdge const& edge);

private:
  OzeRef<GYxFeature> m_feature;
};

// Turns the edge back on itself; the part keeps its length over all. An edge that can't take a hem is
// refused.
//
//   AddHem(part, {.edge = part.EdgeAt({100, 25, 1}), .shape = kSingle, .length = 10, .gap = 0.5});
//   AddHem(part, {.edge = {part.EdgeAt({0, 25, 1}), Centred{30}}, .shape = kRolled, .radius = 2});
Hem AddHem(SheetMetalPart& part, HemOptions const& options);

}  // namespace commands

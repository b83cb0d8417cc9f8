#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

class GYxUnitContext;
class OzeStream;

// A unit of length or angle raised to a power, or no unit at all. A small value: the classes derived from it
// only differ in how they are made, so copying one into a GYxUnit loses nothing.
//
// Values travel in centimetres and radians ("internal" values); units matter where a text is read or written.
class GYxUnit {
public:
  // The numbers are stored in documents.
  enum class Symbol : std::uint32_t {
    kUnitless,
    kMicron,
    kMillimetre,
    kCentimetre,
    kMetre,
    kInch,
    kFoot,
    kYard,
    kRadian,
    kDegree,
    kGrad,
    kDocumentLength,  // the length unit of the context in which it is used
  };
  static constexpr std::uint32_t kMetreFamily = 3002, kInchKind = 3004, kOtherKind = 0;
  static constexpr int kHighestPower = 64;
  static constexpr int kAsTheUserSeesIt = 0, kPlain = 2;  // modes of ReconstructString

  constexpr GYxUnit(Symbol symbol = Symbol::kUnitless, int power = 1)
      : m_symbol(power == 0 ? Symbol::kUnitless : symbol), m_power(m_symbol == Symbol::kUnitless ? 1 : power)
  {
  }
  // One of ul, um, micron, mm, cm, m, in, ft, yd, rad, radian, deg, grad.
  static std::optional<GYxUnit> Named(std::wstring_view name);

  std::uint32_t GetKind() const;
  int LengthExponent() const;
  int AngleExponent() const;
  // Metres in one unit of length (0.001 for the millimetre), radians in one unit of angle.
  double GetFactor(GYxUnitContext const&) const;
  // The internal value of one such unit: 0.1 for the millimetre, 0.01 for its square.
  double InternalValue(GYxUnitContext const&) const;
  // "mm", "in^2", "ul".
  std::wstring GetName(GYxUnitContext const&) const;
  GYxUnit RaisedTo(int power) const { return {m_symbol, m_power * power}; }

  // Writes an internal value in this unit: "2.500 mm". Mode kPlain ignores the context's display settings and
  // writes as many decimals as the number needs, one at least. False for a value that is not finite.
  bool ReconstructString(GYxUnitContext const&, std::wstring& out, double value,
                         int mode = kAsTheUserSeesIt) const;

  bool operator==(GYxUnit const&) const = default;

  friend void OzeSaveData(GYxUnit const&, OzeStream&);
  friend void OzeLoadData(GYxUnit&, OzeStream&);

protected:
  // Angles are plain numbers beside a length; units of one kind are merged into the first.
  static GYxUnit Product(GYxUnit const&, GYxUnit const&);

private:
  Symbol Resolved(GYxUnitContext const&) const;

  Symbol m_symbol;
  std::int32_t m_power;
};

// The member of the metre family that is `metres` long: 1, 0.01, 0.001 or 1e-6. Throws for any other.
class GYxUnitMeter : public GYxUnit {
public:
  explicit GYxUnitMeter(double metres = 1);
};

class GYxUnitConstant : public GYxUnit {};

class GYxLengthDocDef : public GYxUnit {
public:
  GYxLengthDocDef() : GYxUnit(Symbol::kDocumentLength) {}
};

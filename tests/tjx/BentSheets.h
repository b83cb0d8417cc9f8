// Bent sheets swept from their exact section, so that no test of unfolding rests on our own folding.
#pragma once

#include <vector>

#include "host/tjx/sheet/TJxUnfold.h"
#include "tests/tjx/Solids.h"

namespace bent {

using namespace solids;

inline constexpr double kThickness = 0.1;
inline constexpr double kKFactor = 0.44;
inline constexpr double kQuarter = kPi / 2;

/// A wall, or a bend that turns up (towards the front) when its angle is positive.
struct Piece {
  double length = 0, angle = 0, radius = 0;
};
constexpr Piece Wall(double length)
{
  return {length};
}
constexpr Piece Bend(double angle, double innerRadius = 0.1)
{
  return {0, angle, innerRadius};
}

/// Begins at the origin and runs along x, its front in z = 0 and its material below; y from 0 to the width.
TJxBODY Sheet(std::vector<Piece> const& pieces, double width = 5);
double FlatLength(std::vector<Piece> const& pieces);

class ConstantKFactor : public TJxDeformation {
public:
  explicit ConstantKFactor(double value, std::uint32_t error = 0) : m_value(value), m_error(error) {}
  bool operator==(TJxDeformation const& other) const override { return this == &other; }
  double k_factor(double, double, double, std::uint32_t& error) override;
  double k_factor_ruled(TJxFACE const&, std::int32_t, std::uint32_t&) override { return m_value; }
  int questions = 0;

private:
  double m_value;
  std::uint32_t m_error;
};

/// For a flat pattern that can be refolded, with the alignment that leaves the front near the origin in
/// place.
void Prepare(TJxUnfold& unfold, TJxBODY const& body);

}  // namespace bent

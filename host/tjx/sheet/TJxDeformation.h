#pragma once

#include <cstdint>

class TJxFACE;

/// The unfolder's source of K-factors. The neutral layer of a bend, which keeps its length, lies K x
/// thickness from the inside: flat length = angle x (inner radius + K x thickness).
class TJxDeformation {
public:
  virtual ~TJxDeformation() = default;
  virtual bool operator==(TJxDeformation const& other) const = 0;

  /// Asked once a bend. An `error` other than 0 comes with a usable stand-in for the answer.
  virtual double k_factor(double innerRadius, double thickness, double angle, std::uint32_t& error) = 0;
  /// For a bend that has no one radius.
  virtual double k_factor_ruled(TJxFACE const& face, std::int32_t index, std::uint32_t& error) = 0;
};

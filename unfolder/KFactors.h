#pragma once

#include <map>
#include <set>

#include "unfolder/Model.h"

namespace unfolder {

// The K-factors of one run: a face's own, else the setup's, from a number or from a bend table.
class KFactors {
public:
  KFactors(SetupBlock const& setup, double thickness) : m_setup(setup), m_thickness(thickness) {}

  // Where a table has no answer it is the setup's number, and a line for the error file says why.
  double Of(Face const& bend, double innerRadius, double angle);
  std::set<std::string> const& ErrorLines() const { return m_errorLines; }

  // Bend deductions for one thickness, by the angle left open between the legs and the inner radius.
  struct Sheet {
    double thickness = 0;
    double thicknessTolerance = 0, radiusTolerance = 0, angleTolerance = 0;
    std::vector<double> radii, angles;       // centimetres and degrees
    std::vector<std::vector<double>> cells;  // a row for each angle
  };

private:
  double FromTable(std::string const& path, double innerRadius, double angle);
  double Guess(ErrorLine reason, double value);

  SetupBlock const& m_setup;
  double m_thickness;
  std::map<std::string, std::vector<Sheet>> m_tables;  // without sheets when the file is missing or unsound
  std::set<std::string> m_errorLines;
};

}  // namespace unfolder

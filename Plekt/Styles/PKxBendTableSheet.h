#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <vector>

#include "host/oze/OzeIDed.h"

class QHxXmlElement;

// The part of a bend table that serves one thickness: a grid of corrections (bend deductions).
//
//                  radius 1   radius 2
//      angle  90     0.5        0.6         Angles are degrees. Lengths are in the input unit of the style
//      angle 120     0.3        0.4         that owns the sheet.
//
// There is always one row for each angle, and in each row one cell for each radius. Two keys count as the
// same when they differ by less than kSameKey.
class PKxBendTableSheet : public OzeIDed {
  OZE_PERSISTENT(PKxBendTableSheet)

public:
  using Values = std::vector<double>;
  static constexpr double kSameKey = 1e-5;
  static constexpr double kDefaultTolerance = 0.0001;
  // The bits of GetStatus.
  static constexpr std::uint32_t kRowsNotUnique = 0x1, kRowsNotAscending = 0x10;
  static constexpr std::uint32_t kColumnsNotUnique = 0x100, kColumnsNotAscending = 0x1000;

  PKxBendTableSheet() = default;
  explicit PKxBendTableSheet(OzeRef<PKxBendTableSheet> const& source) : PKxBendTableSheet(*source) {}
  bool ClonesWithOwner() const override { return true; }
  // To 1e-6, the thickness tolerances to 1e-10.
  bool operator==(PKxBendTableSheet const&) const;

  double GetThickness() const { return m_thickness; }
  void SetThickness(double thickness) { m_thickness = thickness; }
  // How far a bend may lie outside the table and still be served; never below the kernel's resolution.
  double GetTolAngle() const { return m_angleTolerance; }
  void SetTolThickness(double);
  void SetTolRadius(double);
  void SetTolAngle(double);

  Values const& GetAngles() const { return m_angles; }
  Values const& GetRadii() const { return m_radii; }
  std::vector<Values> const& GetCells() const { return m_cells; }

  // ---- Lookup

  // Interpolates between the neighbouring rows and columns, which it takes to be ascending. `angle` is in
  // radians. Beyond an edge, but within the tolerance, the edge itself answers; further out nothing does.
  bool GetCorrection(double angle, double radius, double& correction) const;
  // The lookup of this angle (degrees) and radius is not misled by repeated keys or keys out of order.
  bool IsUnambiguousAt(double angle, double radius) const;
  // The same, but a key may stand anywhere.
  bool HasOneAnswerAt(double angle, double radius) const;

  // ---- Editing. A key that is new brings cells of 0.

  // These keep the keys ascending, and answer the index of the key.
  int AddAngle(double angle);
  int AddRadius(double radius);
  // These append a key that is new.
  std::size_t PushAngleNoDuplicate(double angle);
  std::size_t PushRadiusNoDuplicate(double radius);
  // Overwrites the first cells of the row. False, with the angle added all the same, for too many values.
  bool PushRowNoDuplicate(double angle, Values const&);

  // Too few values are filled up with 0. With too many the angle is added, and nothing is written.
  BLxResult SetRow(double angle, Values const&);
  // Without exactly one value for each row the radius is added, and nothing is written.
  BLxResult SetColumn(double radius, Values const&);
  void SetCorrection(double angle, double radius, double correction);
  bool DeleteRow(std::size_t index);
  bool DeleteColumn(std::size_t index);
  void ClearTableData();
  // All at once, and as it is given. Rows are cut, or filled up with 0, to fit the keys.
  void SetGrid(Values angles, Values radii, std::vector<Values> cells);
  // Multiplies every length, and the angle tolerance with them.
  void Scale(double factor);

  // ---- Order. Here only keys that are exactly equal count as repeated.

  std::uint32_t GetStatus() const;
  bool IsAscending() const { return (GetStatus() & (kRowsNotAscending | kColumnsNotAscending)) == 0; }
  bool IsUnique() const { return (GetStatus() & (kRowsNotUnique | kColumnsNotUnique)) == 0; }
  bool IsUniqueAndAscending() const { return GetStatus() == 0; }
  bool ReportErrorStatus() const { return false; }  // a sheet posts no message: editors ask GetStatus
  // The cells move with their keys; repeated keys stay. True when the keys are ascending afterwards.
  bool MakeAscending() { return MakeAscendingRows() && MakeAscendingCols(); }
  bool MakeAscendingRows();
  bool MakeAscendingCols();

  // ---- The text format (PKxBendTableText.h) and XML

  // Appends the sheet's lines, each with its line feed.
  void GetTable(std::vector<std::wstring>& lines, double scale = 1) const;
  bool WriteBendTableFile(std::FILE*, double scale) const;
  // Six significant digits, and no tolerances. A grid that doesn't add up is reported as damage and left
  // empty.
  int SaveAttributes(QHxXmlElement&) const;
  void LoadAttributes(QHxXmlElement const&, int version);

private:
  void Fields(OzeFields&);
  BLxResult PostRestore(OzeMetaContext&);
  void InsertRow(std::size_t index, double angle);
  void InsertColumn(std::size_t index, double radius);

  double m_thickness = 0;
  double m_thicknessTolerance = kDefaultTolerance;
  double m_radiusTolerance = kDefaultTolerance;
  double m_angleTolerance = kDefaultTolerance;
  Values m_angles;
  Values m_radii;
  std::vector<Values> m_cells;
};

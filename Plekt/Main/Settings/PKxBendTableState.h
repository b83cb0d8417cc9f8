#pragma once

#include "Plekt/Styles/PKxBendTableSheet.h"
#include "host/gy/core/GYxState.h"

// A bend table as parts held it before there were unfold styles. Its lengths are centimetres, and its angles
// those left open between the legs.
class PKxBendTableState : public GYxState {
  OZE_PERSISTENT(PKxBendTableState)
public:
  explicit PKxBendTableState(OzeRef<GYxFragment> const& fragment = {}) : GYxState(fragment) {}
  explicit PKxBendTableState(OzeStream const* stream) : GYxState(stream) {}
  ~PKxBendTableState() override;

  // Makes the best of a flawed text (PKxBendTableText.h), and sorts angles and radii. An error when a
  // line has stopped the reading; the sheets before it stay.
  BLxResult SetBendTable(std::vector<std::wstring> const& lines);
  // The sheets as text, in place of what the list held; nothing without a sheet.
  void GetBendTable(std::vector<std::wstring>& lines) const;
  std::wstring const& GetBendTableFileName() const { return m_fileName; }
  void SetBendTableFileName(std::wstring name) { m_fileName = std::move(name); }

  std::vector<OzeRef<PKxBendTableSheet>> const& GetSheets() const { return m_sheets; }
  double GetThicknessTolerance() const { return m_thicknessTolerance; }
  double GetRadiusTolerance() const { return m_radiusTolerance; }
  double GetAngleTolerance() const { return m_angleTolerance; }

  // Only the file name is passed.
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const override;
  // The oldest records hold the text alone: makes the sheets of it.
  BLxResult ReadStoredText();

private:
  BLxResult ParseBendTable();
  void Fields(OzeFields&);
  BLxResult PostRestore(OzeMetaContext&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);

  std::vector<OzeRef<PKxBendTableSheet>> m_sheets;  // owned
  std::wstring m_unitName;                          // as the text had it
  double m_thicknessTolerance = PKxBendTableSheet::kDefaultTolerance;
  double m_radiusTolerance = PKxBendTableSheet::kDefaultTolerance;
  double m_angleTolerance = PKxBendTableSheet::kDefaultTolerance;
  std::vector<std::wstring> m_lines;
  std::wstring m_fileName;
};

#pragma once

#include "Plekt/FlatPattern/Bridge/PKxDMModel.h"
#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"
#include "unfolder/Blocks.h"

class GYxUnitManager;

// One run of the external unfolder over a model file that has been written:
//
//   datam.mc -> first step -> datamface.mc -> we give each edge its face -> second step -> datamunf.mc
//
// "dataM.dll" does all that at once, if it is there and does not decline; else "ostUnf01.dll" does the steps.
class PKxUnfoldJob {
public:
  // The handles are those of the model file.
  PKxUnfoldJob(OzeRef<GYxUnitManager> const& units, PKxHandleTable& handles);
  PKxUnfoldJob(PKxUnfoldJob const&) = delete;
  PKxUnfoldJob& operator=(PKxUnfoldJob const&) = delete;

  void Fill(PKxUnfoldOptions const& options);
  void SetUnfoldMode(std::int32_t mode) { m_unfoldBlock.mode = mode; }
  // Success, a warning or kUnfoldFailed. The error behind that is posted as a message.
  BLxResult Run();

  // After a run, for the user: why it has failed, and that a bend got a K-factor by guess. A guess is told
  // here every time, but by Run only once while the user edits.
  BLxResult const& Failure() const { return m_failure; }
  BLxResult const& Guess() const { return m_guess; }

  // In the process's own temporary folder.
  static std::string PathOf(std::string const& file);
  static std::string ModelFile() { return PathOf("datam.mc"); }
  static std::string ResultFile() { return PathOf("datamunf.mc"); }
  // The one folder in which libraries are sought; empty: that of the host's own.
  static void SetLibraryFolder(std::wstring const& folder);

private:
  std::int32_t RunLibraries();
  BLxResult MapResultCode(std::int32_t code);
  BLxResult ReadErrorFile();
  BLxResult WarningOfLine(std::string const& line) const;

  OzeRef<GYxUnitManager> m_unitManager;
  PKxHandleTable& m_handles;
  std::string m_faceFile = PathOf("datamface.mc"), m_errorFilePath = PathOf("errorUnfold.err");
  std::string m_bendTableCopy;
  char const* m_errorFileRef = m_errorFilePath.c_str();
  unfolder::SetupBlock m_setup{.errorFile = &m_errorFileRef};
  unfolder::UnfoldBlock m_unfoldBlock{.setup = &m_setup};
  unfolder::ContourBlock m_contourBlock;
  bool m_isUpdating = false;
  BLxResult m_failure, m_guess;
};

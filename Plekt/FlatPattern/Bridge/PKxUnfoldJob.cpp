/*
 * Runs the external unfolder over a model file that is already on disk and turns its numeric
 * answer into a result. Run starts RunLibraries, hands the code to MapResultCode, which may run
 * the libraries a second time, and then reads the error file if the library says that it wrote
 * one. Fill has to come before Run, because the libraries get pointers to the blocks that it sets.
 * The names in the temporary folder are fixed, so a later job uses the same files again.
 */
#include "Plekt/FlatPattern/Bridge/PKxUnfoldJob.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fstream>

#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "Plekt/diagnoses/PKxResultArgsHolder.h"
#include "host/blx/BLxMessage.h"
#include "host/blx/BLxPlatform.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"
#include "host/gy/units/GYxUnitManager.h"

namespace {

constexpr char kSource[] = "FlatPattern/PKxUnfold";

// kDeclined is the answer of the whole job that sends the run on to the two single steps.
// RunLibraries itself answers kNoLibrary when the entry of a step is not found.
constexpr std::int32_t kDeclined = 3333, kNoLibrary = -5000, kAborted = -10000, kUnevenSheet = -1005;
constexpr std::int32_t kReliefsByEdge = 20;  // in place of a code: each edge says what it wants

// Both bounds belong to the range, and a result of 0 means success. The two flags let
// MapResultCode run the libraries again and post its hints.
struct CodeRow {
  std::int32_t low, high;
  std::uint32_t result;
  bool mayRetry = false;
  bool hasHints = false;
};

// The first row that holds the code counts.
constexpr CodeRow kCodes[] = {
    {-994, -994, PKxCode::kProjectionOverlaps},
    {-999, -999, PKxCode::kFacesWithoutBend},
    {-978, -978, PKxCode::kBendReliefNotDrawn},
    {-988, -988, PKxCode::kCornerReliefNotDrawn},
    {-1, -1, PKxCode::kUnfoldFailed},
    {-1000, 0, 0},
    {-1001, -1001, PKxCode::kNoFaceToStartFrom},
    {-1002, -1002, PKxCode::kUnfoldFailed, true, true},
    {-1004, -1004, PKxCode::kNoStartFace, false, true},
    {-1011, -1011, PKxCode::kNotAllUnfolded},
    {kUnevenSheet, kUnevenSheet, PKxCode::kThicknessUneven, true},
    {kNoLibrary, kNoLibrary, PKxCode::kNoUnfolderLibrary},
    {INT32_MIN, kAborted - 1, PKxCode::kUnfolderBroke, true, true},
    {-1006, -1006, PKxCode::kFacesNotJoined, true, true},
    {-1007, -1007, PKxCode::kBlankNotClosed, true, true},
    {-1009, -1009, PKxCode::kUnfoldFailed},
    {-1008, -1008, PKxCode::kFaceNotDevelopable},
    {kAborted + 1, -1003, PKxCode::kUnknownUnfolderCode},
    {INT32_MIN, INT32_MAX, PKxCode::kUnknownUnfolderCode, true, true},
};

// The last row spans the whole of int32, so the search finds a row for any code and may be
// dereferenced unchecked. Order matters: -994 meets its own row before the wide one from -1000 to
// 0, while -500 falls through to that one and counts as success.
CodeRow const& RowOf(std::int32_t code)
{
  return *std::ranges::find_if(kCodes,
                               [code](CodeRow const& row) { return row.low <= code && code <= row.high; });
}

// With these codes from the first step the second is not started. Codes from -1000 to 0, such as
// -994 for an overlap, let the run go on.
bool EndsTheRun(std::int32_t code)
{
  return code == unfolder::kBadFile || code == kNoLibrary || code == kAborted ||
         (code >= -1027 && code <= -1001);
}

// One folder for the whole process, made at first use. EntryOf reads it at each lookup, so a
// change counts from the next run.
std::wstring& LibraryFolder()
{
  static std::wstring folder;
  return folder;
}

// The library stays loaded. Null when it or the entry is missing.
template <class Entry>
Entry* EntryOf(std::wstring const& library, char const* name)
{
  std::wstring const path =
      LibraryFolder().empty() ? BLxUtil::GetRunnableDLLPathName(library) : LibraryFolder() + L'/' + library;
  // The cast is not checked, so Entry must have the very signature that the library exports under
  // this name.
  return reinterpret_cast<Entry*>(
      GetProcAddress(BLxUtil::LoadLibraryExW(path, BLxUtil::kLoadAsProgram), name));
}

// While the user edits, a table's gap is reported once.
bool warningsArmed = true;

}  // namespace

// The handle table is held by reference and must outlive the job.
PKxUnfoldJob::PKxUnfoldJob(OzeRef<GYxUnitManager> const& units, PKxHandleTable& handles)
    : m_unitManager(units), m_handles(handles)
{
}

std::string PKxUnfoldJob::PathOf(std::string const& file)
{
  return BLx::MakeNarrowString(BLxUtil::GetTempDirEnvVar()) + '/' + file;
}

void PKxUnfoldJob::SetLibraryFolder(std::wstring const& folder)
{
  LibraryFolder() = folder;
}

void PKxUnfoldJob::Fill(PKxUnfoldOptions const& options)
{
  m_unfoldBlock.thickness = options.m_thickness;
  m_unfoldBlock.tolerance = options.m_firstTolerance;

  bool const byTable = options.m_bendAllowance.m_method == PKxBendAllowance::kBendTable;
  // The setup block keeps only a raw pointer to the path. The copy in this job keeps the text
  // alive when the options are gone.
  m_bendTableCopy = options.m_bendAllowance.m_bendTablePath;
  m_setup.method = byTable ? unfolder::SetupBlock::kByTable : unfolder::SetupBlock::kByKFactor;
  m_setup.bendTable = byTable ? m_bendTableCopy.c_str() : nullptr;
  m_setup.kFactor = options.m_bendAllowance.m_kFactor;

  // ToCodes does not touch the tolerance, so the block gets the initial 1e-4 of PKxContourCodes.
  PKxContourCodes codes;
  options.m_contour.ToCodes(codes);
  // The contour switch turns mode 0 into 1 and leaves other modes as they are. Below, only 1, 3
  // and 4 get through: a mode of 2 is passed on as 0.
  std::int32_t const mode = options.m_mode == 0 && options.m_contourSwitch ? 1 : options.m_mode;
  m_contourBlock = {.tolerance = options.m_secondTolerance,
                    .mode = mode == 1 || mode == 3 || mode == 4 ? mode : 0,
                    .modeValue = options.m_modeValue,
                    .bodies = options.m_contourSwitch ? 3 : 1,
                    .bendCode = kReliefsByEdge,
                    .bendLength = codes.bendLength,
                    .bendA = codes.bendA,
                    .bendB = codes.bendB,
                    .cornerCode = kReliefsByEdge,
                    .cornerLength = codes.cornerLength,
                    .cornerA = codes.cornerA,
                    .cornerB = codes.cornerB,
                    .reliefTolerance = codes.tolerance};

  m_isUpdating = options.m_isUpdate;
  // A run that is no update arms the warning again; an update leaves the flag as it was.
  warningsArmed = warningsArmed || !m_isUpdating;
}

BLxResult PKxUnfoldJob::Run()
{
  BLxResult result = MapResultCode(RunLibraries());
  if (!result.IsError() && m_setup.wroteErrorFile == 1) {
    BLxResult const remark = ReadErrorFile();
    // A remark on the bend table takes the place of success or of another warning, but not of the
    // overlap warning. An error from reading the file replaces that one too.
    if (remark.IsError() || (!remark.IsOk() && result != PKxCode::kProjectionOverlaps))
      result = remark;
  }
  if (!result.IsError())
    return result;
  // For a ring MapResultCode has already set the failure, and that one stays; the message posted
  // next still has the text that belongs to the code.
  m_failure.KeepFirst(result);
  BLx::PostMessage(result);
  return BLxError(PKxCode::kUnfoldFailed, kSource);
}

std::int32_t PKxUnfoldJob::RunLibraries()
{
  std::string const modelFile = ModelFile(), resultFile = ResultFile();
  std::error_code missing;
  // Output left from an earlier run, or from the first try of this one, could be taken for the
  // output of this run. The error code takes up the case that a file does not exist, which is no
  // failure here.
  for (std::string const& ofEarlierRun : {m_faceFile, resultFile, m_errorFilePath})
    std::filesystem::remove(ofEarlierRun, missing);
  m_setup.wroteErrorFile = 0;

  if (auto* const wholeJob = EntryOf<unfolder::WholeJob>(L"dataM.dll", "dataM_app")) {
    std::int32_t const code = wholeJob(modelFile.c_str(), m_faceFile.c_str(), resultFile.c_str(),
                                       &m_unfoldBlock, &m_contourBlock, static_cast<char>(m_isUpdating));
    // Any other answer is final, an error included; the single steps are no second chance after a
    // failure.
    if (code != kDeclined)
      return code;
  }

  auto* const firstStep = EntryOf<unfolder::FirstStep>(L"ostUnf01.dll", "manicap_abwickeln_3D");
  auto* const secondStep = EntryOf<unfolder::SecondStep>(L"ostUnf01.dll", "manicap_process_contour");
  if (!firstStep || !secondStep)
    return kNoLibrary;
  std::int32_t const first = firstStep(modelFile.c_str(), m_faceFile.c_str(), &m_unfoldBlock);
  if (EndsTheRun(first))
    return first;

  // The second step reads the same file that the first has written, so the faces of the edges must
  // be in it before that call. If there is no such file, the second step is started all the same.
  if (std::filesystem::exists(m_faceFile, missing)) {
    std::optional<PKxDMModel> faces = PKxDMModel::Read(m_faceFile, m_handles, PKxDMModel::kFaceFile);
    if (faces)
      faces->AttachEdgeFaces();
    if (!faces || !faces->Write(m_faceFile, m_handles))
      return unfolder::kBadFile;
  }
  std::int32_t const second = secondStep(m_faceFile.c_str(), resultFile.c_str(), &m_contourBlock);
  // The code of the second step counts unless it is 0 or the first has failed already. So 0 and
  // then -988 give -988, while -994 and then 0 give -994.
  bool const firstHasFailed = BLxResult(BLxResultCode{RowOf(first).result}).IsError();
  return second == 0 || firstHasFailed ? first : second;
}

BLxResult PKxUnfoldJob::MapResultCode(std::int32_t code)
{
  bool wantsHints = true;
  // There is one retry at most: the new code is mapped below without another look at mayRetry.
  if (RowOf(code).mayRetry && m_setup.retryThreshold > 0) {
    BLx::PostMessage(
        BLxWarning(PKxCode::kTriesAgain, kSource, {BLx::FormatString16(L"%f", m_unfoldBlock.thickness)}));
    // After a retry for uneven thickness no hints are posted, whatever the second code is. If
    // -1005 is followed by -1002, the row of -1002 has hints, but they are held back.
    wantsHints = code != kUnevenSheet;
    code = RunLibraries();
  }

  CodeRow const& row = RowOf(code);
  for (std::uint32_t const hint : {PKxCode::kCheckThickness, PKxCode::kCheckTangency})
    if (wantsHints && row.hasHints)
      BLx::PostMessage(BLxWarning(hint, kSource));
  // The text of a ring's id is that of a lost start face.
  if (code == unfolder::kRing)
    m_failure = BLxError(PKxCode::kSheetIsRing, kSource);
  return row.result == 0 ? BLxResult() : BLxError(row.result, kSource, {std::to_wstring(code)});
}

BLxResult PKxUnfoldJob::ReadErrorFile()
{
  std::ifstream file(m_errorFilePath);
  // This is called only when the library has said that it wrote the file, so a file that cannot be
  // opened is an error.
  if (!file)
    return BLxError(PKxCode::kNoErrorFile, kSource);

  BLxResult reported;
  for (std::string line; std::getline(file, line);) {
    BLxResult const warning = WarningOfLine(line);
    if (warning.IsOk())
      continue;
    // Set for each line with a warning, reported or not, so the last one in the file stays.
    m_guess = warning;
    bool const isGap = warning == PKxCode::kTableLacksAngle || warning == PKxCode::kTableLacksThickness ||
                       warning == PKxCode::kTableLacksRadius;
    // The exchange disarms the flag at the first gap, even when the run is no update. In an update
    // with three gaps and the flag armed, the first gap is reported and the other two reach only
    // m_guess.
    if (!isGap || std::exchange(warningsArmed, false) || !m_isUpdating)
      reported = warning;
  }
  return reported;
}

// A code and, for some, a length.
BLxResult PKxUnfoldJob::WarningOfLine(std::string const& line) const
{
  char const* const end = line.data() + line.size();
  std::int32_t code = 0;
  double length = 0;
  char const* const rest = std::from_chars(line.data(), end, code).ptr;
  // from_chars does not skip blanks, so they are stepped over by hand. A line "12  0.3" gives code
  // 12 and length 0.3; without a number after the code the length stays 0.
  std::from_chars(std::find_if(rest, end, [](char letter) { return letter != ' '; }), end, length);

  std::wstring const kFactor = BLx::FormatString16(L"%f", m_setup.kFactor);
  if (code == unfolder::kNoTable || code == unfolder::kNoAngle)
    return BLxWarning(code == unfolder::kNoTable ? PKxCode::kTableNotFound : PKxCode::kTableLacksAngle,
                      kSource, {kFactor, kFactor});
  if (code == unfolder::kNoThickness || code == unfolder::kNoRadius) {
    // The length goes through the unit manager, so that the message shows it in the units of the
    // user.
    PKxResultArgsHolder inUnits;
    inUnits.AddLengthArg(length);
    return BLxWarning(
        code == unfolder::kNoThickness ? PKxCode::kTableLacksThickness : PKxCode::kTableLacksRadius, kSource,
        {inUnits.FormatArguments(m_unitManager).front(), kFactor});
  }
  return code == 5 || code == 6 || code == 13 ? BLxWarning(PKxCode::kTableUnusable, kSource) : BLxResult();
}

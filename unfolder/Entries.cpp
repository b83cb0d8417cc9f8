// What the library shows of itself. It keeps no state, and no exception leaves it.

#include <fstream>

#include "unfolder/Steps.h"

namespace unfolder {
namespace {

template <class Step>
std::int32_t CodeOf(Step const& step) noexcept
{
  try {
    return step();
  } catch (Failure const& failure) {
    return failure.code;
  } catch (...) {
    // Whatever else is thrown, such as a lack of memory or an `at` out of range, is answered as a
    // bad file.
    return kBadFile;
  }
}

// A guessed K-factor that can't be told is a failure.
void WriteErrorFile(std::set<std::string> const& lines, SetupBlock& setup)
{
  std::ofstream file(setup.errorFile && *setup.errorFile ? *setup.errorFile : "");
  for (std::string const& line : lines)
    file << line << '\n';
  // Closing first writes out what is still buffered, so that a full disk shows in the test below.
  file.close();
  if (!file.good())
    throw Failure{kBadFile};
  setup.wroteErrorFile = 1;
}

}  // namespace

extern "C" FirstStep manicap_abwickeln_3D;
extern "C" SecondStep manicap_process_contour;

std::int32_t manicap_abwickeln_3D(char const* modelFile, char const* faceFile, UnfoldBlock* block)
{
  if (!modelFile || !faceFile || !block || !block->setup)
    return kBadFile;
  return CodeOf([&] {
    // ReadFile answers at least one body or throws, so front() is valid; further bodies are
    // ignored.
    Development const development = Develop(ReadFile(modelFile).front(), *block);
    if (!development.errorLines.empty())
      WriteErrorFile(development.errorLines, *block->setup);
    WriteFlatFile(faceFile, development.skins, false);
    return development.code;
  });
}

std::int32_t manicap_process_contour(char const* faceFile, char const* resultFile, ContourBlock*)
{
  if (!faceFile || !resultFile)
    return kBadFile;
  return CodeOf([&] {
    std::vector<Body> skins = ReadFile(faceFile);
    Code code = kDone;
    for (Body& skin : skins) {
      Face blank{.kind = Face::kPlane, .loops = OutlineOf(skin).loops};
      // MarkCollisions stands in the condition so that it runs for each skin; once one collides,
      // the code stays kOverlap.
      code = MarkCollisions(skin) ? kOverlap : code;
      for (Face const& face : skin.faces)
        blank.middleLines.insert(blank.middleLines.end(), face.middleLines.begin(), face.middleLines.end());
      // The old faces are replaced last, after their middle lines were gathered. Those ids stay
      // good because the edges are kept.
      skin.faces = {std::move(blank)};
    }
    WriteFlatFile(resultFile, skins, true);
    return code;
  });
}

}  // namespace unfolder

// Models the sample parts, unfolds them, and writes both states as STEP files and pictures.
//
//   plekt-samples [folder]       by default out/

#include <cstdlib>
#include <exception>
#include <filesystem>
#include <iostream>

#include "host/blx/BLxPlatform.h"
#include "samples/Bracket.h"
#include "samples/ShopBends.h"
#include "samples/ShopPapers.h"
#include "samples/Tray.h"

namespace {

bool ShowSamples(std::filesystem::path const& folder)
{
  std::filesystem::create_directories(folder);
  samples::ShowShopBends(std::cout);

  bool allWell = true;
  for (auto const make : {samples::MakeBracket, samples::MakeTray}) {
    std::cout << '\n';
    commands::SheetMetalPart part = make();
    allWell = samples::HandOver(part, folder, std::cout) && allWell;
  }
  return allWell;
}

}  // namespace

int main(int argumentCount, char** arguments)
{
  if (!DllMain(nullptr, kProcessAttach, nullptr))
    return EXIT_FAILURE;

  bool allWell = false;
  try {
    allWell = ShowSamples(argumentCount > 1 ? arguments[1] : "out");
  } catch (std::exception const& failure) {
    std::cerr << "plekt-samples: " << failure.what() << '\n';
  }
  std::cout.flush();
  DllMain(nullptr, kProcessDetach, nullptr);
  return allWell ? EXIT_SUCCESS : EXIT_FAILURE;
}

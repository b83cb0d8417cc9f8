// The smallest host: loads the sheet-metal module at run time, shows what it brought, and lets it go again.
//
//   plekt-host [module]       by default libPlekt.so beside the host's libraries

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "host/blx/BLxPlatform.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/interfaces/GYxExtractRecognizer.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/oze/IFxInterface.h"
#include "host/oze/OzeMetaType.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "host/qh/QHxStylesFactory.h"

namespace {

using BLx::MakeNarrowString;

void ShowFeatureKinds()
{
  auto const& kinds = GYxFeatExtLib::GYxFeatureInterfaceMap::All();
  std::printf("%zu feature kinds (* has its template)\n", kinds.size());
  for (GYxFeatExtLib::FeatureInterfaceInfo const& kind : kinds) {
    std::printf("  0x%X %c %s\n", kind.interface->GetFeatureTypeId(),
                GYxTemplateFactory::Find(kind.guid) ? '*' : ' ', MakeNarrowString(kind.name).c_str());
  }
}

void ShowNames(std::vector<std::wstring> const& names)
{
  constexpr std::size_t kLineLength = 110;
  std::string line = " ";
  for (std::wstring const& name : names) {
    if (line.size() + 1 + name.size() > kLineLength)
      std::printf("%s\n", std::exchange(line, " ").c_str());
    line += ' ' + MakeNarrowString(name);
  }
  std::printf("%s\n", line.c_str());
}

// Those after the first `ofHost`.
void ShowTemplates(std::size_t ofHost)
{
  auto const& templates = GYxTemplateFactory::All();
  std::printf("%zu templates\n", templates.size() - ofHost);
  for (std::size_t index = ofHost; index < templates.size(); ++index) {
    std::printf("  %s %s\n", templates[index]->GetGuid().Text().c_str(),
                MakeNarrowString(BLx::LoadBLxMessage(templates[index]->GetResourceId())).c_str());
  }
}

void ShowStyleKinds(std::size_t ofHost)
{
  auto const& kinds = QHxStylesFactory::All();
  std::printf("%zu style kinds\n", kinds.size() - ofHost);
  for (std::size_t index = ofHost; index < kinds.size(); ++index)
    std::printf("  %s, version %d\n", kinds[index]->Collection().c_str(), kinds[index]->CurrentVersion());
}

void ShowUtilityInterfaces()
{
  std::vector<std::wstring> names;
  for (auto const& [name, guid] : {std::pair(L"IFxPlateUtil", BLxGuidForIFxPlateUtil()),
                                   {L"IFxPunchToolUtil", BLxGuidForIFxPunchToolUtil()},
                                   {L"IFxCutUtil", BLxGuidForIFxCutUtil()},
                                   {L"IFxSheetMetalPartUtil", BLxGuidForIFxSheetMetalPartUtil()}})
    if (Oze::StaticInterfaceSet()->Find<IFxStaticInterface>(guid))
      names.emplace_back(name);
  std::printf("%zu utility interfaces\n", names.size());
  ShowNames(names);
}

void ShowMigrators()
{
  std::vector<std::wstring> names;
  for (OzeSegmentMigrator const* migrator : OzeSegmentMigrator::All())
    names.push_back(migrator->GetName());
  std::printf("%zu migrators for older documents\n", names.size());
  ShowNames(names);
}

void ShowClasses()
{
  std::vector<std::wstring> names;
  for (OzeMetaType const* record : OzeMetaType::All())
    if (!record->GetModuleGuid().IsNil())
      names.push_back(record->GetName());
  std::printf("%zu persistent classes\n", names.size());
  ShowNames(names);
}

int Fail(std::string const& why)
{
  std::fprintf(stderr, "plekt-host: %s\n", why.c_str());
  return EXIT_FAILURE;
}

std::string WhyNotAttached()
{
  std::wstring texts;
  bool const isThere = BLxUtil::GetLPResourceDLLPath(L"PlektRes.dll", texts);
  return "the module cannot start without its texts. It looked for the file " + MakeNarrowString(texts) +
         (isThere ? ", which cannot be read." : ", which is not there.");
}

}  // namespace

int main(int argumentCount, char** arguments)
{
  std::string const file = argumentCount > 1
                               ? std::filesystem::absolute(arguments[1]).string()
                               : MakeNarrowString(BLxUtil::GetRunnableDLLPathName(L"libPlekt.so"));
  std::size_t const templatesOfHost = GYxTemplateFactory::All().size();
  std::size_t const styleKindsOfHost = QHxStylesFactory::All().size();

  void* const library = BLxUtil::LoadLibraryExW(BLx::MakeWideString(file), BLxUtil::kLoadAsProgram);
  if (!library)
    return Fail("the module " + file + " cannot be loaded: " + BLx::LastLoadFailure());
  auto const entry = reinterpret_cast<decltype(&DllMain)>(GetProcAddress(library, "DllMain"));
  if (!entry)
    return Fail(file + " is no module: it has no entry DllMain.");
  if (!entry(library, kProcessAttach, nullptr))
    return Fail(WhyNotAttached());

  ShowFeatureKinds();
  ShowTemplates(templatesOfHost);
  ShowStyleKinds(styleKindsOfHost);
  ShowUtilityInterfaces();
  ShowMigrators();
  ShowClasses();
  std::printf("%zu recognizers\n", GYxTemplateExtractRecognizerPriorityMgr::All().size());
  std::fflush(stdout);

  entry(library, kProcessDetach, nullptr);
  FreeLibrary(library);
  return EXIT_SUCCESS;
}

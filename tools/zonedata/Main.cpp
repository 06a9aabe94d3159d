#include <filesystem>
#include <iostream>
#include <string>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Help.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/root/DataRootFiles.h"

namespace {

using namespace Orbel::Data;
using ZoneEditor::EditorTemplatesData;
using ZoneEditor::SceneData;

void Show(const EditorTemplatesData& datas) {
    EditorTemplatesData::ForEachMap(datas, [](const auto& map) {
        std::cout << TypeOf<ZoneEditor::TemplateOf<decltype(map)>>().Name() << ": " << map.Count() << "\n";
        for (const auto& [id, one] : map) std::cout << "    " << one->ToString() << "\n";
    });
    for (const auto& [id, scene] : datas.Scenes) {
        std::cout << "\n" << scene->ToString() << " on " << scene->VoxelFileName.Str() << "\n";
        for (const auto& object : scene->AllObjects()) {
            std::cout << Varnis::Format("    {0,-16}{1,-16}({2:F1}, {3:F1}, {4:F1})",
                                        object->GetType().Name(), object->Name, object->X, object->Y,
                                        object->Z);
            for (const auto& ability : object->GetAbilities()) std::cout << "  " << ability->ToString();
            std::cout << "\n";
        }
    }
}

int Run(std::vector<std::string> arguments) {
    const bool twins = !arguments.empty() && arguments[0] == "twins";
    const bool writes = twins || (!arguments.empty() && arguments[0] == "write");
    if (writes) arguments.erase(arguments.begin());
    const std::filesystem::path root = arguments.empty() ? "data/GameEditor/data" : arguments[0];
    if (arguments.size() > 1 || !std::filesystem::is_directory(root)) {
        std::cerr << "zonedata [write|twins] [ROOT]\n";
        return 2;
    }
    ZoneDataFactory::Factory().OnEditorInit(std::filesystem::absolute(root).parent_path());
    std::vector<std::string> faults;
    EditorTemplatesData datas = ZoneEditor::ReadDataRoot(std::filesystem::absolute(root), faults);
    // Data that could not be read would be lost, so nothing is written then.
    if (writes && faults.empty()) ZoneEditor::SaveDataRoot(datas, root, twins);
    if (writes && !faults.empty()) faults.emplace_back("Nothing was written.");
    Show(datas);
    for (std::string& fault : ZoneEditor::FindFaults(datas, root, "build/art"))
        faults.push_back(std::move(fault));
    if (!faults.empty()) std::cout << "\nBroken:\n";
    for (const std::string& fault : faults) std::cout << "    " << fault << "\n";
    return faults.empty() ? 0 : 1;
}

}  // namespace

constexpr std::string_view Usage =
    R"(zonedata [ROOT]           tells what a data root holds, and what is broken in it; otherwise data/GameEditor/data
zonedata write [ROOT]     also writes it anew: of a template, only what differs from a new one has to be there
zonedata twins [ROOT]     also adds the binary twins, which load faster
)";

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    Varnis::Exception::SetStackDepth(0);
    try {
        return Run({arguments + 1, arguments + count});
    } catch (const std::exception& error) {
        std::cerr << "zonedata: " << error.what() << '\n';
        return 1;
    }
}

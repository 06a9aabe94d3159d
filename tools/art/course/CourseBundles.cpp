#include "tools/art/course/CourseBundles.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "framework/core/util/TextOrder.h"
#include "framework/io/xml/XmlUtil.h"
#include "framework/voxel/paths/SpaceAstar.h"
#include "framework/voxel/terrain/VoxelWorld.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Template.h"
#include "simulation/model/text/BattleData.h"
#include "tools/art/course/CourseMaker.h"
#include "tools/art/course/CourseTerrain.h"
#include "tools/art/fonts/FontSource.h"

namespace Art {

namespace fs = std::filesystem;

namespace {

const fs::path Data = "data/battle";
const fs::path Zones = "data/GameEditor/data/scenes";

std::shared_ptr<Engine::FontAsset> ReadFont() {
    const auto font = std::make_shared<Engine::FontAsset>(ReadFontSource("art/fonts/game.txt"));
    font->SetName("game");
    return font;
}

struct Stock {
    Engine::Application& Application = Engine::Application::Current();
    const Art::Palette Palette{"art/palette.txt"};
    const Lockstep::AssetDatabase Assets = Simulation::LoadBattleData(Data);
    const std::shared_ptr<Engine::FontAsset> Font = ReadFont();
    CourseMaker Maker{Application.Scenes(), Palette, Assets, Font};

    template <class Kind>
    void Write(IOutput& output, const std::string& folder, const Handle<GameObject>& root, std::string name) {
        const auto asset = std::make_shared<Kind>(root);
        Engine::BundleWriter bundle(folder + "/" + Varnis::ToLower(name) + ".ab",
                                    Application.Bundles().Kinds());
        asset->SetName(std::move(name));
        bundle.LeaveIn("font/game.ab", Font);
        bundle.Add(asset);
        output.Write(bundle);
    }
};

Maker MakerOf(std::string name, std::function<void(IOutput&)> make) {
    return {std::move(name),
            {"data/battle", "art/courses", "art/palette.txt", "art/fonts", "tools/art/fonts",
             "tools/art/course", "tools/art/solids", "platform/engine", "simulation/model"},
            std::move(make)};
}

void MakeScene(IOutput& output, const fs::path& map) {
    Stock stock;
    const auto course = stock.Maker.MakeCourse(map.string());
    stock.Maker.Finish();
    const auto root = stock.Application.Scenes().CreateTemplate("");
    course->Transform().SetParent(&*root);
    stock.Write<Engine::SceneTemplate>(output, "scene", root, map.filename());
}

void MakeThings(IOutput& output) {
    Stock stock;
    std::vector<Handle<GameObject>> things;
    for (const char* const folder : {"Ball", "Goods"})
        for (const auto& entry : fs::directory_iterator(Data / folder))
            things.push_back(stock.Maker.MakeThing(folder + ("/" + entry.path().stem().string())));
    stock.Maker.Finish();
    for (const auto& thing : things) stock.Write<Engine::Template>(output, "object", thing, thing->Name());
}

// Makes the ground on which the scene of a zone stands: "world/meadow.voxw" for the course Meadow.
void MakeWorld(IOutput& output, const fs::path& map, const std::string& name) {
    using namespace Varnis::Voxel;
    Stock stock;
    const auto course = stock.Maker.MakeCourse(map.string());
    stock.Maker.Finish();
    constexpr float cellSize = 0.5F;
    const auto config = Varnis::MakeRef<Data::VoxelBuildConfig>();
    const auto terrain = Varnis::MakeRef<Data::VoxelTerrain3D>(
        *BakeCourse(*stock.Application.Scenes().Copy(*course), cellSize), config);
    const auto finder = Varnis::MakeRef<Data::PathFinder::SpaceAstar>(terrain);
    output.Write(name, Data::VoxelWorld::SaveToBin(Data::VoxelWorld(name, terrain, finder)));
}

// The worlds that the scenes of zones name.
std::set<std::string> WantedWorlds() {
    std::set<std::string> names;
    if (!fs::exists(Zones)) return names;
    for (const auto& entry : fs::directory_iterator(Zones)) {
        if (entry.path().extension() != ".xml") continue;
        const auto scene = Varnis::XmlUtil::LoadXMLFile(entry.path());
        const std::string file = scene->document_element().child_value("VoxelFileName");
        if (file.starts_with("/res/")) names.insert(file.substr(5));
    }
    return names;
}

}  // namespace

std::vector<Maker> CourseBundles() {
    std::vector<fs::path> maps;
    for (const auto& entry : fs::recursive_directory_iterator(Data / "Map")) {
        const fs::path map = fs::relative(entry.path(), Data / "Map").replace_extension();
        const bool isCourse = entry.path().extension() == ".map" || entry.path().extension() == ".course";
        if (isCourse && *map.begin() != "Obstacles") maps.push_back(map);
    }
    std::ranges::sort(maps);
    std::vector<Maker> makers = {MakerOf("things", MakeThings)};
    for (const fs::path& map : maps)
        makers.push_back(
            MakerOf("scene-" + map.filename().string(), [map](IOutput& output) { MakeScene(output, map); }));
    const std::set<std::string> worlds = WantedWorlds();
    for (const fs::path& map : maps) {
        const std::string name = "world/" + Varnis::ToLower(map.filename().string()) + ".voxw";
        if (!worlds.contains(name)) continue;
        Maker maker = MakerOf("world-" + map.filename().string(),
                              [map, name](IOutput& output) { MakeWorld(output, map, name); });
        maker.Sources.insert(maker.Sources.end(), {"framework/voxel", Zones});
        makers.push_back(std::move(maker));
    }
    return makers;
}

}  // namespace Art

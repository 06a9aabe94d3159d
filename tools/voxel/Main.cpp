/*
 * Turns a walkable source into a world file, or sends bodies on trips over one or more sources and
 * prints the faults. Both jobs begin alike: the extension of the source selects a reader, its grid
 * becomes a terrain, and the terrain then feeds either a path finder or the trips. The stages are
 * timed on standard output. Errors travel as exceptions up to main, which turns them into an exit
 * code.
 */
#include <chrono>
#include <filesystem>
#include <iostream>
#include <string>
#include <string_view>
#include <utility>

#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Help.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"
#include "framework/engine/EngineKinds.h"
#include "framework/io/xml/XmlUtil.h"
#include "framework/voxel/models/ModelGrid.h"
#include "framework/voxel/paths/SpaceAstar.h"
#include "framework/voxel/terrain/VoxelTerrainText.h"
#include "framework/voxel/terrain/VoxelWorld.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/scene/Scenes.h"
#include "tools/art/course/CourseTerrain.h"
#include "tools/art/course/CourseTrips.h"

namespace {

using namespace Varnis;
using namespace Varnis::Voxel;
using namespace Varnis::Voxel::Data;

// Runs one step of the work, and prints how long it took.
template <class Work>
auto Step(const char* name, Work work) {
    // The line is printed after the work, so work that throws leaves no line. The result is held
    // in a variable meanwhile, so the work must return something.
    const auto start = std::chrono::steady_clock::now();
    auto result = work();
    const auto passed = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start);
    std::cout << name << ": " << passed.count() << " ms\n";
    return result;
}

// The scene in the bundle of a course, such as "build/art/res/scene/meadow.ab".
Ref<VoxelTerrainData> ReadCourse(const std::filesystem::path& path, float width) {
    Engine::Application application{Engine::Application::Settings{}};
    application.Scenes().Kinds().Add(Engine3D::FrameworkComponents());
    const std::vector<std::uint8_t> bytes = IO::ReadAllBytes(path);
    // The bytes are declared before the bundle, so they still exist when the bundle is destroyed.
    const auto bundle = application.Bundles().Load(Engine::ByteSource(std::as_bytes(std::span(bytes))));
    // The first template with a root is baked. Other assets and templates without a root are
    // passed over, and later scenes are not looked at.
    for (const auto& item : bundle->Items())
        if (const auto* const scene = dynamic_cast<const Engine::Template*>(item.Asset.get());
            scene && scene->Root())
            return Art::BakeCourse(*application.Scenes().Copy(*scene->Root()), width);
    throw Exception("There is no scene in this bundle.");
}

// Extensions are compared exactly, case included: "a.XML" is read as a text grid, and so is a name
// without an extension. Only models and courses use `unit`; grids in text or XML ignore it.
Ref<VoxelTerrainData> ReadSource(const std::filesystem::path& path, float unit) {
    if (path.extension() == Models::ModelFile::FILE_EXT) {
        const Models::ModelFile file = Models::ModelFile::Load(path);
        if (file.Main == nullptr) throw Exception("There is no model in this file.");
        return Models::MakeSourceGrid(file, unit);
    }
    if (path.extension() == ".ab") return ReadCourse(path, unit);
    if (path.extension() == ".xml") return VoxelTerrainText::LoadFromXML(XmlUtil::LoadXMLFile(path));
    const std::vector<std::uint8_t> bytes = IO::ReadAllBytes(path);
    IO::TextReader reader(AsText(bytes));
    return VoxelTerrainText::LoadFromText(reader);
}

Ref<VoxelTerrain3D> MakeTerrain(const std::filesystem::path& source, float unit) {
    const auto data = Step("source", [&] { return ReadSource(source, unit); });
    const auto config = MakeRef<VoxelBuildConfig>();
    // Follows the same extension test as ReadSource: grids and courses are flipped, models are
    // not.
    config->FlipY = source.extension() != Models::ModelFile::FILE_EXT;
    return Step("terrain", [&] { return MakeRef<VoxelTerrain3D>(*data, config); });
}

// The finder is built on the terrain and the world takes both, so the steps depend on this order.
// `target` goes into the world itself and is also the path written to.
void Make(const std::filesystem::path& source, const std::string& target, float unit) {
    const auto terrain = MakeTerrain(source, unit);
    const auto finder = Step("path finder", [&] { return MakeRef<PathFinder::SpaceAstar>(terrain); });
    const auto file = Step("file", [&] {
        VoxelWorld::SaveToFile(VoxelWorld(target, terrain, finder), target);
        // Has to follow the save, as file_size throws when there is no such file.
        return std::filesystem::file_size(target);
    });

    int spaces = 0;
    finder->ForEachNodes([&](const IVoxelMapNode&) { ++spaces; });
    std::cout << terrain->XCount() << " x " << terrain->YCount() << " cells, " << terrain->TotalLayerCount()
              << " layers, " << spaces << " spaces, " << finder->CloseAreaCount() << " separate areas, "
              << file << " bytes\n";
}

// Sends bodies on random trips. Returns whether there were no faults, see TravelAbout.
bool Travel(int trips, const std::filesystem::path& source) {
    // Comes before the timings, so that they can be told apart when there are several sources.
    std::cout << source.string() << "\n";
    // The cells have the same length as those of the worlds in bundles.
    const auto terrain = MakeTerrain(source, 0.5F);
    const auto result = Step("trips", [&] { return Art::TravelAbout(terrain, trips, 1); });
    std::cout << result.Ways << " of " << trips << " lead somewhere\n";
    for (const std::string& fault : result.Faults) std::cout << "    " << fault << "\n";
    return result.Faults.empty();
}

}  // namespace

constexpr std::string_view Usage =
    R"(voxel SOURCE WORLD [UNIT]       makes a walkable world of a grid (.txt, .xml), a model (.vox) or a course (.ab)
voxel trips COUNT SOURCE...     sends bodies on random trips, and tells where a path finder has misled them

The voxels of a model are as long as UNIT, and so are the cells of a course. WORLD is the file to write (.voxw).
)";

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    int trips = 0;
    float unit = 1;
    // In "voxel trips 100 a.txt b.txt" `count` is 5, `trips` becomes 100, and the sources start at
    // index 3.
    const bool travels =
        count > 3 && std::string_view(arguments[1]) == "trips" && TryParseNumber(arguments[2], trips);
    // The test also reads the unit: "voxel a.vox a.voxw 0.5" sets it to 0.5, while without a third
    // argument it stays 1.
    if (!travels && (count < 3 || count > 4 || (count == 4 && !TryParseNumber(arguments[3], unit)))) {
        std::cerr << Usage;
        return 2;
    }
    try {
        if (!travels) {
            Make(arguments[1], arguments[2], unit);
            return 0;
        }
        bool isGood = true;
        // &= does not short-circuit, so the remaining sources still travel after one with faults.
        // An exception does end the loop.
        for (int i = 3; i < count; ++i) isGood &= Travel(trips, arguments[i]);
        return isGood ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << "voxel: " << error.what() << '\n';
        return 1;
    }
}

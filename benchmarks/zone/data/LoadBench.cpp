/*
 * Times the loading of a data root from a folder and from an archive, each with
 * DEFAULT_LOAD_FROM_BIN on and off, next to a bare XML parse of the folder. Each benchmark first
 * calls Prepare, which writes the enlarged data root to a temporary folder and packs it into
 * archives. The load cases share one function and differ only in path and flag.
 */
#include <benchmark/benchmark.h>
#include <filesystem>
#include <pugixml.hpp>

#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/packer/Packer.h"
#include "framework/core/stream/FileStream.h"
#include "framework/io/DefaultResourceLoader.h"
#include "framework/io/codec/CloneUtils.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/root/DataRootFiles.h"
#include "zone/data/root/EditorTemplates.h"

// Loads a data root of 1,000 templates, which are copies of those in data/ in realistic numbers of each kind.
// This may add 50 ms to the start of the client.

namespace {

using namespace Orbel::Data;
using namespace Orbel::Data::Template;
using ZoneEditor::EditorTemplates;
namespace fs = std::filesystem;

const fs::path folder = fs::temp_directory_path() / "zone-bench";
const fs::path release = fs::temp_directory_path() / "zone-bench-release";

template <class Map>
void Multiply(Map& map, int count) {
    // The copies are drawn in turn from the templates that were there at the start. With 7 of
    // them, id 1000 copies the last (1000 % 7 = 6) and id 1001 the first. The map must not be
    // empty, as its count is the divisor; one that already has `count` templates stays as it is.
    const Map former = map;
    const auto& codec = ZoneDataFactory::Factory().PersistCodec();
    for (int id = 1000; map.Count() < count; ++id) {
        const auto& model = *std::next(former.Values().begin(), id % former.Count());
        const auto copy = Varnis::IO::CloneUtils::Clone(codec, model);
        copy->ID = id;
        map.Add(id, copy);
    }
}

void Prepare() {
    // The initializer of a static runs once, so later calls, from other benchmarks or repeated
    // runs, find the files ready and cost nearly nothing.
    static const bool isReady = [] {
        fs::remove_all(folder);
        fs::remove_all(release);
        std::vector<std::string> faults;
        auto datas = ZoneEditor::ReadDataRoot(fs::absolute("data/GameEditor/data"), faults);
        // These six counts add up to the 1,000 that Load checks for, so a change here needs one
        // there.
        Multiply(datas.Units, 250);
        Multiply(datas.Skills, 250);
        Multiply(datas.Spells, 200);
        Multiply(datas.Buffs, 170);
        Multiply(datas.Auras, 30);
        Multiply(datas.Items, 100);
        ZoneEditor::SaveDataRoot(datas, folder, true);
        const auto files = Varnis::MakeRef<Varnis::MPQ::MPQFileSystem>();
        for (const auto& archive : Varnis::MPQ::Pack(folder, release))
            files->LoadMPQ((release / archive.Name).string());
        Varnis::IO::DefaultResourceLoader::SetMPQ(files);
        return true;
    }();
    static_cast<void>(isReady);
}

// The yardstick: parses the same texts, one after the other.
void ParseAlone(benchmark::State& state) {
    Prepare();
    for (auto _ : state) {
        for (const auto& entry : fs::recursive_directory_iterator(folder)) {
            if (entry.path().extension() != ".xml" || entry.path().parent_path().filename() == "scenes")
                continue;
            pugi::xml_document document;
            if (!document.load_file(entry.path().c_str())) state.SkipWithError("unreadable");
        }
    }
}
// Counts the processor time of all threads, while the wall clock decides how many iterations run.
BENCHMARK(ParseAlone)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void Load(benchmark::State& state, const std::string& path, bool twins) {
    Prepare();
    // This flag is shared by the whole program, so it is set before the loop and goes back to true
    // after it.
    EditorTemplates::DEFAULT_LOAD_FROM_BIN = twins;
    for (auto _ : state) {
        const auto root = ZoneDataFactory::Factory().CreateEditorTemplates(path, true);
        root->LoadAllTemplates();
        if (root->Templates().TemplatesCount() != 1000) state.SkipWithError("not all there");
    }
    EditorTemplates::DEFAULT_LOAD_FROM_BIN = true;
}
#define LOADS(NAME, PATH, TWINS)               \
    BENCHMARK_CAPTURE(Load, NAME, PATH, TWINS) \
        ->Unit(benchmark::kMillisecond)        \
        ->MeasureProcessCPUTime()              \
        ->UseRealTime()
LOADS(XmlInAFolder, "file://" + folder.string(), false);
LOADS(TwinsInAFolder, "file://" + folder.string(), true);
LOADS(XmlInAnArchive, "mpq://", false);
LOADS(TwinsInAnArchive, "mpq://", true);

}  // namespace

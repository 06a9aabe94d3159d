/*
 * Compares two loaders on the same files, and times a lookup that finds nothing among a thousand
 * built-in assets. Read holds the timed loop for both loaders, and a pointer to a member of Files
 * selects the small files or the large one. The files are made at the first call of Read and
 * shared by all later ones.
 */
#include <benchmark/benchmark.h>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "framework/engine/driver/EngineDriver.h"
#include "platform/engine/assets/PlainBytes.h"

// Reads files through the engine driver, beside the framework's own loader, which the driver calls.

namespace {

using namespace Varnis;
using Engine3D::Impl::EngineDriver;

// A thousand files of 4 kB, and one of 64 MB.
class Files {
public:
    Files() {
        std::string name = (std::filesystem::temp_directory_path() / "reading.XXXXXX").string();
        // mkdtemp replaces the six X in place with a unique ending, so the name must be writable
        // and is the real path only afterwards. Without a folder there is nothing to measure, so
        // the program stops.
        if (mkdtemp(name.data()) == nullptr) std::abort();
        folder_ = name;
        for (int i = 0; i < 1000; ++i) Small.push_back(Write(std::to_string(i) + ".txt", 4096));
        // 64 << 20 is 67,108,864 bytes.
        Large.push_back(Write("large.bin", 64 << 20));
    }
    ~Files() { std::filesystem::remove_all(folder_); }

    std::vector<std::string> Small;
    std::vector<std::string> Large;

private:
    std::string Write(const std::string& name, std::size_t size) const {
        const std::filesystem::path path = folder_ / name;
        // The temporary stream is closed at the end of the statement, so the file is complete
        // before its path is returned.
        std::ofstream(path, std::ios::binary) << std::string(size, 'x');
        return path.string();
    }

    // Not const, because the path is known only after mkdtemp has run in the constructor's body.
    std::filesystem::path folder_;
};

void Read(benchmark::State& state, IO::IResourceLoader& loader, std::vector<std::string> Files::*which) {
    static const Files files;
    // One iteration loads the whole list: a thousand files for Small, one for Large.
    for (auto _ : state)
        for (const std::string& path : files.*which) benchmark::DoNotOptimize(loader.LoadData(path));
}

void ReadByDriver(benchmark::State& state, std::vector<std::string> Files::*which) {
    // Declared before the driver, so it is destroyed after it.
    const Engine::Application application;
    EngineDriver driver;
    Read(state, driver, which);
}
void ReadByDefaultLoader(benchmark::State& state, std::vector<std::string> Files::*which) {
    IO::DefaultResourceLoader loader;
    Read(state, loader, which);
}
BENCHMARK_CAPTURE(ReadByDriver, Thousand4kB, &Files::Small)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ReadByDefaultLoader, Thousand4kB, &Files::Small)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ReadByDriver, One64MB, &Files::Large)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ReadByDefaultLoader, One64MB, &Files::Large)->Unit(benchmark::kMillisecond);

// Looks up a path that is not built in, as for every file on disk, while a thousand other files are built in.
void MissAmongTheBuiltIn(benchmark::State& state) {
    Engine::Application application;
    for (int i = 0; i < 1000; ++i) {
        const auto asset = std::make_shared<Engine::PlainBytes>();
        // The names run from "ui/0" to "ui/999". The path looked up below contains "ui/500", but
        // as a whole it is none of them.
        asset->SetName("ui/" + std::to_string(i));
        application.BuiltIn().Add(asset);
    }
    // Taken after the assets are added, so only the lookups count. The counter is the sum over all
    // iterations.
    const std::int64_t before = AllocationCount();
    for (auto _ : state)
        benchmark::DoNotOptimize(
            EngineDriver::LoadFromResources<Engine::PlainBytes>("file:///data/ui/500.png"));
    state.counters["allocations"] = static_cast<double>(AllocationCount() - before);
}
BENCHMARK(MissAmongTheBuiltIn);

}  // namespace

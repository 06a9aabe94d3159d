// Loads a packed terrain of a million cells that all have different heights. The yardstick only reads the
// same file to its end.
//
// `cell` is the memory of a cell with a single layer, in bytes.

#include <benchmark/benchmark.h>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "benchmarks/framework/voxel/Landscape.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/io/files/CachedGZipStream.h"

namespace {

using namespace Varnis;
using namespace Varnis::Voxel::Data;

const std::vector<std::uint8_t>& PackedTerrain() {
    static const std::vector<std::uint8_t> file = [] {
        // Takes every number below 2^20 once, in an order that does not compress well.
        const auto height = [](int x, int y) {
            const auto number = static_cast<std::uint32_t>(x * kSize + y) * 0x9E3779B1u >> 12;
            return static_cast<float>(number) * 0x1p-20F;
        };
        const auto terrain = MakeLandscape(height, [](int, int) { return 0xFF00FF00; });
        IO::MemoryStream stream;
        IO::OutputStream output(IO::Borrow(stream));
        terrain->Save(output);
        return stream.ToArray();
    }();
    return file;
}

void ReadPackedBytes(benchmark::State& state) {
    const std::vector<std::uint8_t>& file = PackedTerrain();
    std::vector<std::uint8_t> bytes(1 << 20);
    for (auto _ : state) {
        IO::MemoryStream stream{std::span(file)};
        // After the head of the file.
        stream.SetPosition(26);
        IO::CachedGZipStream packed(IO::Borrow(stream), IO::CompressionMode::Decompress, 1 << 20);
        while (stream.Position() < stream.Length()) packed.Read(bytes);
        benchmark::DoNotOptimize(bytes.data());
    }
}
void LoadPackedTerrain(benchmark::State& state) {
    const std::vector<std::uint8_t>& file = PackedTerrain();
    std::size_t size = 0;
    for (auto _ : state) {
        IO::MemoryStream stream{std::span(file)};
        IO::InputStream input(IO::Borrow(stream));
        const VoxelTerrain3D terrain(input);
        size = terrain.MemorySize();
    }
    state.counters["cell"] = static_cast<double>(size) / (kSize * kSize);
}
BENCHMARK(ReadPackedBytes)->Unit(benchmark::kMillisecond);
BENCHMARK(LoadPackedTerrain)->Unit(benchmark::kMillisecond);

}  // namespace

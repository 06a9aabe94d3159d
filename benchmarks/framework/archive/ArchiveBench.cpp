/*
 * Compares reading from one archive of 100000 entries with reading loose files. Tree writes the
 * archive and 1000 loose files of the same content into a temporary folder, and MadeTree shares
 * that one tree among the benchmarks. ReadTable and MountArchive deal with the table of entries,
 * and the other three read the same 1000 contents: loose, packed as a whole, and packed through a
 * stream.
 */
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <string>

#include "framework/archive/MPQFileSystem.h"
#include "framework/core/stream/FileStream.h"

using namespace Varnis;

namespace {

constexpr int Files = 100000;
constexpr int Size = 20000;
constexpr int Read = 1000;

// Copies the number as it lies in memory, so the type of the argument decides the width in the
// table: Bytes(0) gives four bytes, Bytes(std::int64_t{0}) eight. A changed type shifts all fields
// behind it.
template <class T>
std::string Bytes(T number) {
    return {reinterpret_cast<const char*>(&number), sizeof(number)};
}

// An archive with many files, of which only the first ones have content. These also exist as loose files.
class Tree {
public:
    Tree() : folder_(std::filesystem::temp_directory_path() / "archive-bench") {
        std::filesystem::create_directories(folder_ / "loose");
        std::string table = "QXFS" + std::string(12, '\0') + "QXET" + Bytes(Files);
        for (int i = 0; i < Files; ++i) {
            const std::string key = Key(i);
            // The offsets repeat after 1000 entries: entry 1003 gets 3 * 20000 = 60000, the place
            // of entry 3. So 20 MB of content serve the whole table.
            table += Bytes(std::int64_t{i}) + Bytes(0) + Bytes(static_cast<std::uint16_t>(key.size())) + key +
                     Bytes(0) + Bytes(std::uint16_t{0}) + Bytes(std::int64_t{i % Read} * Size) + Bytes(Size) +
                     Bytes(std::int64_t{1600000000}) + Bytes(std::uint16_t{0});
        }
        // Taken before the closing mark and the contents are written, so ReadTable reads the table
        // alone.
        tableSize_ = table.size();
        const std::string content(Size, 'x');
        std::ofstream archive(Archive(), std::ios::binary);
        archive << table << "QXTK";
        for (int i = 0; i < Read; ++i) {
            archive << content;
            std::ofstream(Loose(i), std::ios::binary) << content;
        }
    }
    ~Tree() { std::filesystem::remove_all(folder_); }

    // Puts 50 files into a folder: 123 gives "/assets/folder2/texture_123.png".
    static std::string Key(int i) {
        return "/assets/folder" + std::to_string(i / 50) + "/texture_" + std::to_string(i) + ".png";
    }
    std::string Archive() const { return (folder_ / "all.mpq").string(); }
    std::string Loose(int i) const { return (folder_ / "loose" / std::to_string(i)).string(); }
    std::size_t TableSize() const { return tableSize_; }

private:
    const std::filesystem::path folder_;
    std::size_t tableSize_ = 0;
};

// The tree is made at the first call and stays until the program ends, when its destructor removes
// the folder.
const Tree& MadeTree() {
    static const Tree tree;
    return tree;
}

void ReadTable(benchmark::State& state) {
    std::vector<char> table(MadeTree().TableSize());
    for (auto _ : state)
        std::ifstream(MadeTree().Archive(), std::ios::binary).read(table.data(), std::ssize(table));
}
BENCHMARK(ReadTable)->Unit(benchmark::kMillisecond);

void MountArchive(benchmark::State& state) {
    for (auto _ : state) MPQ::MPQFileSystem().LoadMPQ(MadeTree().Archive());
}
BENCHMARK(MountArchive)->Unit(benchmark::kMillisecond);

void ReadLooseFiles(benchmark::State& state) {
    for (auto _ : state)
        for (int i = 0; i < Read; ++i) benchmark::DoNotOptimize(IO::ReadAllBytes(MadeTree().Loose(i)));
    state.SetBytesProcessed(state.iterations() * Read * Size);
}
BENCHMARK(ReadLooseFiles)->Unit(benchmark::kMillisecond);

void ReadPackedFiles(benchmark::State& state) {
    MPQ::MPQFileSystem files;
    // Mounted before the timed loop, so the time covers finding and reading the files.
    files.LoadMPQ(MadeTree().Archive());
    for (auto _ : state)
        for (int i = 0; i < Read; ++i) benchmark::DoNotOptimize(files.GetData(Tree::Key(i)));
    state.SetBytesProcessed(state.iterations() * Read * Size);
}
BENCHMARK(ReadPackedFiles)->Unit(benchmark::kMillisecond);

void StreamPackedFiles(benchmark::State& state) {
    MPQ::MPQFileSystem files;
    files.LoadMPQ(MadeTree().Archive());
    std::vector<std::uint8_t> buffer(4096);
    for (auto _ : state)
        for (int i = 0; i < Read; ++i) {
            // A file of 20000 bytes takes at least five reads into this buffer, and one more that
            // returns 0 and ends the loop.
            const Ref<IO::Stream> stream = files.OpenStream(Tree::Key(i));
            while (stream->Read(buffer) > 0) benchmark::DoNotOptimize(buffer);
        }
    state.SetBytesProcessed(state.iterations() * Read * Size);
}
BENCHMARK(StreamPackedFiles)->Unit(benchmark::kMillisecond);

}  // namespace

/*
 * Measures an update over HTTP in time and in growth of memory, and the plain copying and
 * inflating in time. A Release packs the content for one archive size into a server folder, which
 * both benchmarks share through Release::Of. The save folder is removed after an iteration, so the
 * next one starts from nothing again. QuietConsole lives for one iteration and gives the console
 * back for the report.
 */
#include <benchmark/benchmark.h>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <malloc.h>
#include <map>
#include <string>
#include <thread>
#include <unistd.h>
#include <zlib.h>

#include "framework/archive/ArchiveAssembly.h"
#include "framework/archive/packer/Packer.h"
#include "framework/archive/updater/MPQUpdater.h"
#include "framework/core/diag/Statistics.schema.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Format.h"
#include "framework/net/http/server/HttpServer.h"

using namespace Varnis;

// A player's first update from a server on this machine. The yardstick copies the same files and inflates
// them with zlib, which every updater has to do.

namespace {

namespace fs = std::filesystem;

constexpr int kArchives = 2000;

// Makes content that compresses to about half its size, as the files of games do: new bytes alternate with
// copies of earlier ones.
std::string MakeContent(std::size_t size) {
    // The fixed seed makes the content the same in every run.
    std::uint32_t random = 1;
    const auto next = [&random](std::size_t end) {
        random = random * 1664525 + 1013904223;
        // The lowest bits of such a generator repeat after a few steps, so the lower eight are
        // dropped.
        return (random >> 8) % end;
    };
    // Starts with one character, since the first copy needs something to copy from and next(0)
    // would divide by zero.
    std::string content = "0";
    while (content.size() < size) {
        for (std::size_t i = next(24); i > 0; --i) content += static_cast<char>(next(256));
        // Lies between 1 and the present length, so the copy starts within the content. At most
        // 30000 keeps it within the 32 KiB that deflate looks back.
        const std::size_t distance = 1 + next(std::min<std::size_t>(content.size(), 30'000));
        // A copy ends at the end of the content: with distance 5 and length 20, five characters
        // are added.
        content += content.substr(content.size() - distance, next(24));
    }
    return content;
}

// The folder of an update server, and those of a player.
class Release {
public:
    // The process id in the name keeps two runs at the same time from sharing a folder.
    explicit Release(std::int64_t archiveSize)
        : folder_(fs::temp_directory_path() / Format("update-bench-{0}-{1}", getpid(), archiveSize)) {
        fs::create_directories(folder_ / "data");
        // File i holds the bytes from i on, so the files differ though they come from one content.
        // The extra 2000 bytes make room for that: with 50000 bytes each, the last file ends at
        // 51999 of 52000.
        const std::string content = MakeContent(static_cast<std::size_t>(archiveSize + kArchives));
        for (int i = 0; i < kArchives; ++i)
            std::ofstream(folder_ / "data" / std::to_string(i), std::ios::binary)
                .write(&content[i], archiveSize);
        MPQ::Pack(folder_ / "data", Server(), archiveSize);
        fs::remove_all(folder_ / "data");
    }
    ~Release() { fs::remove_all(folder_); }

    static const Release& Of(std::int64_t archiveSize) {
        static std::map<std::int64_t, Release> releases;
        // Makes a Release in place, and only if this size has none yet. A copy would be harmful,
        // as its destructor would delete the folder of the other. The reference stays valid
        // because a map does not move its elements.
        return releases.try_emplace(archiveSize, archiveSize).first->second;
    }

    fs::path Server() const { return folder_ / "server"; }
    fs::path Save() const { return folder_ / "save"; }
    fs::path Bundle() const { return folder_ / "bundle"; }

private:
    const fs::path folder_;
};

// Hides the console output of updates.
class QuietConsole {
public:
    QuietConsole() {
        if (std::freopen("/dev/null", "w", stdout) == nullptr) std::abort();
    }
    ~QuietConsole() {
        // What is still buffered must go to /dev/null, so it is flushed before the descriptor
        // leads to the console again.
        std::fflush(stdout);
        dup2(console_, STDOUT_FILENO);
        close(console_);
    }

private:
    // Initialized before the body of the constructor runs, so it still refers to the real console.
    const int console_ = dup(STDOUT_FILENO);
};

void Update(benchmark::State& state) {
    ReflectionUtil::RegistAssembly(MPQ::ArchiveAssembly());
    const Release& release = Release::Of(state.range(0));
    const Http::HttpServer server({.Folder = release.Server()});
    const std::string url = server.AddressOf("/");
    std::int64_t memory = 0;
    for (auto _ : state) {
        const QuietConsole quiet;
        // Resets the peak of memory that the system reports. Free memory is given back first, since using it
        // again would not raise the peak.
        malloc_trim(0);
        std::ofstream("/proc/self/clear_refs") << 5;
        const std::int64_t before = Statistics::ProcessInformation::OfThisProcess().WorkingSet;
        MPQ::Updater::MPQUpdater updater({url}, url + "update_version.txt", release.Save(), release.Bundle(),
                                         true);
        // The update goes on after Start returns. Waiting in short sleeps can add about one sleep
        // to the measured time.
        updater.Start();
        while (updater.IsRunning()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (!updater.IsDone()) state.SkipWithError("The update has failed.");
        memory = Statistics::ProcessInformation::OfThisProcess().PeakWorkingSet - before;

        state.PauseTiming();
        fs::remove_all(release.Save());
        // The journal lies beside the save folder, as "save.journal", so removing the folder does
        // not remove it.
        fs::remove(release.Save().string() + ".journal");
        state.ResumeTiming();
    }
    state.SetBytesProcessed(state.iterations() * kArchives * state.range(0));
    state.counters["MemoryMiB"] = static_cast<double>(memory) / (1 << 20);
}

// Works in pieces of 1 MiB, so the memory does not depend on the size of the file. The buffers are
// static and shared by all calls, so two threads must not call this at once.
void Inflate(const fs::path& packed, const fs::path& unpacked) {
    std::ifstream input(packed, std::ios::binary);
    std::ofstream output(unpacked, std::ios::binary);
    static std::vector<char> in(1 << 20), out(1 << 20);
    z_stream zlib{};
    inflateInit(&zlib);
    // Ends at Z_STREAM_END or at an error. If the input stops early, inflate can make no progress
    // and returns Z_BUF_ERROR, which ends the loop too.
    for (int result = Z_OK; result == Z_OK;) {
        // inflate may also return because the output is full. The rest of the input must then be
        // used up before new input overwrites it.
        if (zlib.avail_in == 0) {
            input.read(in.data(), std::ssize(in));
            zlib.next_in = reinterpret_cast<Bytef*>(in.data());
            zlib.avail_in = static_cast<uInt>(input.gcount());
        }
        zlib.next_out = reinterpret_cast<Bytef*>(out.data());
        zlib.avail_out = static_cast<uInt>(out.size());
        result = inflate(&zlib, Z_NO_FLUSH);
        // avail_out is what stayed free, so the difference is what this step produced.
        output.write(out.data(), std::ssize(out) - zlib.avail_out);
    }
    inflateEnd(&zlib);
}

void CopyAndInflate(benchmark::State& state) {
    const Release& release = Release::Of(state.range(0));
    std::vector<fs::path> downloads;
    // Listed before the timed loop. Other files of the server folder are left out.
    for (const auto& file : fs::directory_iterator(release.Server()))
        if (file.path().extension() == ".z") downloads.push_back(file.path().filename());
    for (auto _ : state) {
        fs::create_directories(release.Save());
        for (const fs::path& name : downloads) fs::copy_file(release.Server() / name, release.Save() / name);
        for (const fs::path& name : downloads) {
            // stem drops the last extension, so "a.mpq.z" is unpacked to "a.mpq".
            Inflate(release.Save() / name, release.Save() / name.stem());
            fs::remove(release.Save() / name);
        }

        state.PauseTiming();
        fs::remove_all(release.Save());
        state.ResumeTiming();
    }
    state.SetBytesProcessed(state.iterations() * kArchives * state.range(0));
}

// 100 MB and 1 GB. Both should take the same memory.
BENCHMARK(Update)->Arg(50'000)->Arg(500'000)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(CopyAndInflate)->Arg(500'000)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

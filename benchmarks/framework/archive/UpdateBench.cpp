#include <benchmark/benchmark.h>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <malloc.h>
#include <string>
#include <thread>
#include <unistd.h>
#include <zlib.h>

#include "framework/archive/ArchiveAssembly.h"
#include "framework/archive/packer/Packer.h"
#include "framework/archive/updater/MPQUpdater.h"
#include "framework/core/diag/Statistics.schema.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/net/http/server/HttpServer.h"

using namespace Varnis;

// A player's first update from a server on this machine, beside what no updater can do without: copying the
// same downloads and inflating them with zlib itself.

namespace {

namespace fs = std::filesystem;

constexpr int kArchives = 2000;
constexpr int kArchiveSize = 500'000;

// An update server's folder, and a player's.
class Release {
public:
    Release() {
        fs::create_directories(folder_ / "data");
        const std::string content = MakeContent();
        for (int i = 0; i < kArchives; ++i)
            std::ofstream(folder_ / "data" / std::to_string(i), std::ios::binary)
                .write(&content[static_cast<std::size_t>(i)], kArchiveSize);
        MPQ::Pack(folder_ / "data", Server(), kArchiveSize);
        fs::remove_all(folder_ / "data");
    }
    ~Release() { fs::remove_all(folder_); }

    fs::path Server() const { return folder_ / "server"; }
    fs::path Save() const { return folder_ / "save"; }
    fs::path Bundle() const { return folder_ / "bundle"; }

    // Of the first archives only.
    std::string MakeList(std::int64_t archives) const {
        std::ifstream whole(Server() / MPQ::Updater::VERSION_FILE);
        const std::string name = "first-" + std::to_string(archives);
        std::ofstream part(Server() / name);
        std::string line;
        for (std::int64_t i = 0; i <= 2 * archives && std::getline(whole, line); ++i) part << line << '\n';
        part << MPQ::Updater::VERSION_TEXT_END;
        return name;
    }

private:
    // About half as large when it is compressed, like the files of games: new bytes take turns with some that
    // came before.
    static std::string MakeContent() {
        std::uint32_t random = 1;
        const auto next = [&random](std::size_t end) {
            random = random * 1664525 + 1013904223;
            return (random >> 8) % end;
        };
        std::string content = "0";
        while (content.size() < kArchiveSize + kArchives) {
            for (std::size_t i = next(24); i > 0; --i) content += static_cast<char>(next(256));
            content += content.substr(
                content.size() - 1 - next(std::min<std::size_t>(content.size(), 30'000)), next(24));
        }
        return content;
    }

    const fs::path folder_ = fs::temp_directory_path() / ("update-bench-" + std::to_string(getpid()));
};

const Release& MadeRelease() {
    static const Release release;
    return release;
}

// The web client names every connection on the console.
class QuietConsole {
public:
    QuietConsole() {
        if (std::freopen("/dev/null", "w", stdout) == nullptr) std::abort();
    }
    ~QuietConsole() {
        std::fflush(stdout);
        dup2(console_, STDOUT_FILENO);
        close(console_);
    }

private:
    const int console_ = dup(STDOUT_FILENO);
};

class QuietLogs : public Log::LoggerFactory {
    Ref<Log::Logger> CreateLogger(const Value&) override { return Dummy(); }
};

void Update(benchmark::State& state) {
    Log::LoggerFactory::SetFactory(MakeRef<QuietLogs>());
    ReflectionUtil::RegistAssembly(MPQ::ArchiveAssembly());
    const Release& release = MadeRelease();
    const Http::HttpServer server({.Folder = release.Server()});
    const std::string url = server.AddressOf("/");
    const std::string list = release.MakeList(state.range(0));
    std::int64_t memory = 0;
    for (auto _ : state) {
        const QuietConsole quiet;
        // From here on the system counts the peak anew. Memory that lay free before would not add to it.
        malloc_trim(0);
        std::ofstream("/proc/self/clear_refs") << 5;
        const std::int64_t before = Statistics::ProcessInformation::OfThisProcess().WorkingSet;
        MPQ::Updater::MPQUpdater updater({url}, url + list, release.Save(), release.Bundle(), true);
        updater.Start();
        while (updater.IsRunning()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (!updater.IsDone()) state.SkipWithError("The update has failed.");
        memory = Statistics::ProcessInformation::OfThisProcess().PeakWorkingSet - before;

        state.PauseTiming();
        fs::remove_all(release.Save());
        fs::remove(release.Save().string() + ".journal");
        state.ResumeTiming();
    }
    state.SetBytesProcessed(state.iterations() * state.range(0) * kArchiveSize);
    state.counters["MemoryMiB"] = static_cast<double>(memory) / (1 << 20);
}

void Inflate(const fs::path& packed, const fs::path& unpacked) {
    std::ifstream input(packed, std::ios::binary);
    std::ofstream output(unpacked, std::ios::binary);
    static std::vector<char> in(1 << 20), out(1 << 20);
    z_stream zlib{};
    inflateInit(&zlib);
    for (int result = Z_OK; result == Z_OK;) {
        if (zlib.avail_in == 0) {
            input.read(in.data(), std::ssize(in));
            zlib.next_in = reinterpret_cast<Bytef*>(in.data());
            zlib.avail_in = static_cast<uInt>(input.gcount());
        }
        zlib.next_out = reinterpret_cast<Bytef*>(out.data());
        zlib.avail_out = static_cast<uInt>(out.size());
        result = inflate(&zlib, Z_NO_FLUSH);
        output.write(out.data(), std::ssize(out) - zlib.avail_out);
    }
    inflateEnd(&zlib);
}

void CopyAndInflate(benchmark::State& state) {
    const Release& release = MadeRelease();
    std::vector<fs::path> downloads;
    for (const auto& file : fs::directory_iterator(release.Server()))
        if (file.path().extension() == ".z") downloads.push_back(file.path().filename());
    for (auto _ : state) {
        fs::create_directories(release.Save());
        for (const fs::path& name : downloads) fs::copy_file(release.Server() / name, release.Save() / name);
        for (const fs::path& name : downloads) {
            Inflate(release.Save() / name, release.Save() / name.stem());
            fs::remove(release.Save() / name);
        }

        state.PauseTiming();
        fs::remove_all(release.Save());
        state.ResumeTiming();
    }
    state.SetBytesProcessed(state.iterations() * kArchives * kArchiveSize);
}

// A tenth of the release takes no less memory than all of it.
BENCHMARK(Update)
    ->Arg(kArchives / 10)
    ->Arg(kArchives)
    ->Iterations(1)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(CopyAndInflate)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

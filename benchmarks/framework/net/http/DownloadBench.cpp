#include <benchmark/benchmark.h>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>
#include <sys/resource.h>

#include "framework/core/log/LoggerFactory.h"
#include "framework/net/http/WebClient.h"
#include "framework/net/http/server/CertificateAuthority.h"
#include "framework/net/http/server/HttpServer.h"

using namespace Varnis;
using namespace Varnis::Http;

// Downloads files that are in the cache of the file system, beside curl, which fetches the same files from
// the same server. The peak of memory is that of this process, which contains the server, too.
namespace {

constexpr std::size_t kMega = 1 << 20;

// Server and files for all downloads. Logging is off, because each request writes lines between the results.
class Place {
public:
    Place() {
        Log::LoggerFactory::Silence();
        std::filesystem::create_directories(folder_);
        std::ofstream(folder_ / "authority.pem") << authority_.Certificate();
        TrustAuthority(authority_.Certificate());
    }
    ~Place() { std::filesystem::remove_all(folder_); }

    // The URL of a file of `size` megabytes, which is created on first use.
    std::string AddressOf(std::int64_t size, bool isSecure) const {
        const std::string name = std::to_string(size);
        if (!std::filesystem::exists(folder_ / name)) {
            const std::string block(kMega, 'x');
            std::ofstream file(folder_ / name, std::ios::binary);
            for (std::int64_t i = 0; i < size; ++i) file << block;
        }
        return (isSecure ? secure_ : plain_).AddressOf("/" + name);
    }
    std::string Authority() const { return (folder_ / "authority.pem").string(); }

private:
    const std::filesystem::path folder_ = std::filesystem::temp_directory_path() / "download-bench";
    const CertificateAuthority authority_;
    const HttpServer plain_{{.Folder = folder_}};
    const HttpServer secure_{{.Folder = folder_, .Tls = authority_.Issue({"127.0.0.1"})}};
};

const Place& MadePlace() {
    static const Place place;
    return place;
}

void Finish(benchmark::State& state) {
    state.SetBytesProcessed(state.iterations() * state.range(0) * static_cast<std::int64_t>(kMega));
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peak_MB"] = static_cast<double>(usage.ru_maxrss) / 1024;
}

void Download(benchmark::State& state) {
    const std::string address = MadePlace().AddressOf(state.range(0), state.range(1) != 0);
    std::vector<std::uint8_t> buffer(kMega);
    for (auto _ : state) {
        WebClient client{Url(address)};
        const Ref<IO::Stream> body = client.Connect();
        std::size_t total = 0;
        while (const std::size_t count = body->Read(buffer)) total += count;
        if (total != state.range(0) * kMega) state.SkipWithError("The download is not complete.");
    }
    Finish(state);
}

// Curl reports its time itself, so the start of its process does not count.
void Curl(benchmark::State& state) {
    const std::string address = MadePlace().AddressOf(state.range(0), state.range(1) != 0);
    const std::string command = "curl --silent --fail --noproxy '*' --cacert " + MadePlace().Authority() +
                                " --output /dev/null --write-out '%{time_total}' " + address;
    for (auto _ : state) {
        std::FILE* const output = popen(command.c_str(), "r");
        double seconds = 0;
        const bool isRead = std::fscanf(output, "%lf", &seconds) == 1;
        if (pclose(output) != 0 || !isRead) state.SkipWithError("curl has failed.");
        state.SetIterationTime(seconds);
    }
    Finish(state);
}

const std::vector<std::vector<std::int64_t>> kFiles{{64, 1024}, {0, 1}};
BENCHMARK(Curl)->ArgNames({"MB", "tls"})->ArgsProduct(kFiles)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Download)
    ->ArgNames({"MB", "tls"})
    ->ArgsProduct(kFiles)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace

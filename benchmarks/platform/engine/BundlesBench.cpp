#include <benchmark/benchmark.h>
#include <cmath>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <malloc.h>
#include <string>
#include <zlib.h>

#include "platform/engine/Application.h"
#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/assets/Mesh.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/bundles/BundleWriter.h"
#include "platform/engine/bundles/Inflater.h"
#include "platform/engine/view/Renderers.h"

// A bundle whose contents take 100 MB, half of them pictures, with a scene of ten thousand objects.

namespace {

using namespace Engine;

constexpr double MB = 1 << 20;
double contents = 0;  // size of all contents of the bundle, in bytes

std::uint32_t Noise() {
    static std::uint32_t state = 1;
    return state = state * 1664525 + 1013904223;
}

// A hilly area, 64 m on each side.
std::shared_ptr<Mesh> MakeMesh(std::uint32_t number) {
    constexpr std::uint32_t side = 128;
    const auto mesh = std::make_shared<Mesh>();
    mesh->SetName("meadow " + std::to_string(number));
    for (std::uint32_t i = 0; i < side * side; ++i) {
        const float x = static_cast<float>(i % side) / 2, z = static_cast<float>(i / side) / 2;
        const float slope = std::cos(x + static_cast<float>(number));
        mesh->Vertices.push_back({.Place = {x, std::sin(x + static_cast<float>(number)), z},
                                  .Normal = Vector3::Normalize({-slope, 1, 0}),
                                  .Texture = {x, z}});
        if (i % side + 1 == side || i / side + 1 == side) continue;
        for (const std::uint32_t corner : {0u, side, 1u, 1u, side, side + 1})
            mesh->Triangles.push_back(i + corner);
    }
    mesh->Parts = {{0, static_cast<std::uint32_t>(mesh->Triangles.size())}};
    mesh->CalculateBounds();
    return mesh;
}

// Stripes with some noise.
std::shared_ptr<Texture> MakeTexture(int number) {
    constexpr int side = 512;
    std::vector<std::byte> bytes(side * side * 4);
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = static_cast<std::byte>((i / 4 % side + static_cast<std::size_t>(number)) / 16 * 16 +
                                          (Noise() >> 30));
    auto texture = Texture::Create(side, side, PixelFormat::Rgba8, std::move(bytes));
    texture->SetName("stripes " + std::to_string(number));
    return texture;
}

std::shared_ptr<AudioClip> MakeClip(int number) {
    std::vector<std::int16_t> samples(1 << 19);
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<std::int16_t>(9000 * std::sin(static_cast<float>(i) / 40) + (Noise() >> 24));
    const auto clip = std::make_shared<AudioClip>(std::move(samples), 1, 44100);
    clip->SetName("hum " + std::to_string(number));
    return clip;
}

struct TemporaryFile {
    std::string Path;
    ~TemporaryFile() { std::filesystem::remove(Path); }
};

const std::string& File() {
    static const TemporaryFile file = [] {
        Application application;
        BundleWriter writer("bench.ab", application.Bundles().Kinds());
        for (int i = 0; i < 50; ++i) writer.Add(MakeTexture(i));
        for (int i = 0; i < 25; ++i) writer.Add(MakeClip(i));
        const auto root = application.Scenes().CreateTemplate("");
        for (std::uint32_t i = 0; i < 20; ++i) {
            const auto mesh = MakeMesh(i);
            for (int j = 0; j < 500; ++j) {
                const auto object = application.Scenes().Create("meadow", *root);
                object->AddComponent<MeshRenderer>()->Mesh = mesh;
            }
        }
        const auto scene = std::make_shared<SceneTemplate>(root);
        scene->SetName("Meadows");
        writer.Add(scene);
        const std::vector<std::byte> bytes = writer.Finish();
        ByteSource packed(std::span(bytes).subspan(BundleFormat::Mark.size()));
        Inflater unpacked(packed);
        std::vector<std::byte> room(1 << 20);
        while (const std::size_t count = unpacked.Read(room)) contents += static_cast<double>(count);
        const std::string path = std::filesystem::temp_directory_path() / "bench.ab";
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        return TemporaryFile{path};
    }();
    return file.Path;
}

class FileSource final : public IByteSource {
public:
    FileSource() : file_(File(), std::ios::binary) {}
    std::size_t Read(std::span<std::byte> room) override {
        file_.read(reinterpret_cast<char*>(room.data()), static_cast<std::streamsize>(room.size()));
        return static_cast<std::size_t>(file_.gcount());
    }

private:
    std::ifstream file_;
};

// A figure of this process in MB, by its name in /proc/self/status. 0 if the system has no such file.
double Memory(const std::string& name) {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with(name)) return std::stod(line.substr(name.size() + 1)) / 1024;
    return 0;
}

void LoadBundle(benchmark::State& state) {
    File();
    Application application;
    double peak = 0;
    for (auto _ : state) {
        state.PauseTiming();
        application.Loop().Step(std::chrono::milliseconds(10));
        malloc_trim(0);
        std::ofstream("/proc/self/clear_refs") << "5";  // resets the peak
        const double before = Memory("VmRSS");
        state.ResumeTiming();
        const auto bundle = application.Bundles().Load(FileSource());
        state.PauseTiming();
        peak = std::max(peak, Memory("VmHWM") - before);
        bundle->Unload();
        state.ResumeTiming();
    }
    state.counters["ContentMB"] = contents / MB;
    state.counters["PeakMB"] = peak;
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(contents));
}
BENCHMARK(LoadBundle)->Unit(benchmark::kMillisecond);

// The yardstick: reads and inflates the same bytes, and drops them.
void YardstickInflate(benchmark::State& state) {
    File();
    for (auto _ : state) {
        FileSource source;
        std::vector<std::byte> packed(64 * 1024), bytes(64 * 1024);
        source.Read(std::span(packed).first(4));  // the four bytes that begin a bundle
        z_stream stream{};
        inflateInit(&stream);
        while (const std::size_t count = source.Read(packed)) {
            stream.next_in = reinterpret_cast<Bytef*>(packed.data());
            stream.avail_in = static_cast<uInt>(count);
            do {
                stream.next_out = reinterpret_cast<Bytef*>(bytes.data());
                stream.avail_out = static_cast<uInt>(bytes.size());
            } while (inflate(&stream, Z_NO_FLUSH) == Z_OK && stream.avail_out == 0);
        }
        inflateEnd(&stream);
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(contents));
}
BENCHMARK(YardstickInflate)->Unit(benchmark::kMillisecond);

double ThreadMilliseconds() {
    std::timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

// The longest frame while a bundle is loaded in the background.
void LoadBundleLater(benchmark::State& state) {
    File();
    Application application;
    double longest = 0;
    for (auto _ : state) {
        auto load = application.Bundles().LoadLater(std::make_unique<FileSource>());
        while (!load->IsDone()) {
            const double start = ThreadMilliseconds();
            application.Loop().Step(std::chrono::milliseconds(10));
            longest = std::max(longest, ThreadMilliseconds() - start);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        state.PauseTiming();
        load.reset();
        application.Loop().Step(std::chrono::milliseconds(10));  // frees the objects
        state.ResumeTiming();
    }
    state.counters["LongestFrameMS"] = longest;
}
BENCHMARK(LoadBundleLater)->Unit(benchmark::kMillisecond);

// The frame that adds a scene from a loaded bundle, with as many objects as a large course has.
void AddScene(benchmark::State& state) {
    Application application;
    BundleWriter writer("scene.ab", application.Bundles().Kinds());
    const auto root = application.Scenes().CreateTemplate("");
    for (int i = 0; i < 1000; ++i)
        application.Scenes().Create("obstacle", *root)->AddComponent<MeshRenderer>();
    const auto scene = std::make_shared<SceneTemplate>(root);
    scene->SetName("Course");
    writer.Add(scene);
    const auto bundle = application.Bundles().Load(ByteSource(writer.Finish()));
    for (auto _ : state) {
        application.Scenes().Add("Course");
        application.Loop().Step(std::chrono::milliseconds(10));
        state.PauseTiming();
        application.Scenes().Remove("Course");
        application.Loop().Step(std::chrono::milliseconds(10));
        state.ResumeTiming();
    }
}
BENCHMARK(AddScene)->Unit(benchmark::kMillisecond);

}  // namespace

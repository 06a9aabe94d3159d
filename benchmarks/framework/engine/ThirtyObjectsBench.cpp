/*
 * Writes bundles to a temporary folder, starts an application that reads them, and steps its loop
 * by hand. Game prepares all of this in its constructor, and Frame runs one step and returns the
 * main thread's CPU time. The loading benchmark requests thirty objects and steps until all have
 * arrived, while the yardstick steps the same game without requests. Both report the slowest
 * frame, because an average would hide a single long one.
 */
#include <algorithm>
#include <benchmark/benchmark.h>
#include <cmath>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <thread>

#include "framework/engine/resource/tasks/ResourceSystem.h"
#include "platform/engine/assets/Mesh.h"
#include "platform/engine/bundles/BundleWriter.h"
#include "platform/engine/view/Renderers.h"

// The slowest frame of a game with a thousand objects, while thirty more are loaded from six bundles, which
// all use a seventh. Each new object has twenty parts, a mesh of 2,000 corners and a picture.

namespace {

using namespace Code::System;
using namespace Engine;

std::shared_ptr<Texture> MakePicture(int side, int number) {
    std::vector<std::byte> bytes(static_cast<std::size_t>(side * side * 4));
    // The number shifts all bytes, so pictures with different numbers differ. With number 3, byte
    // 100 is 10000 / 1000 + 3 = 13.
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = static_cast<std::byte>(i * i / 1000 + static_cast<std::size_t>(number));
    return Texture::Create(side, side, PixelFormat::Rgba8, std::move(bytes));
}

std::shared_ptr<Mesh> MakeMesh(int number) {
    const auto mesh = std::make_shared<Mesh>();
    for (int i = 0; i < 2000; ++i) {
        const auto angle = static_cast<float>(i * number);
        mesh->Vertices.push_back({.Place = {std::sin(angle), std::cos(angle), static_cast<float>(i) / 1000}});
    }
    // Each corner from the third on closes a triangle with the two before it: (0, 1, 2), (1, 2, 3)
    // and so on, which gives 1,998 triangles.
    for (std::uint32_t i = 2; i < 2000; ++i) mesh->Triangles.insert(mesh->Triangles.end(), {i - 2, i - 1, i});
    // A single part covers all 5,994 indices, so it can be set only after the triangles are
    // complete.
    mesh->Parts = {{0, static_cast<std::uint32_t>(mesh->Triangles.size())}};
    mesh->CalculateBounds();
    return mesh;
}

// A folder of bundles, and a game that reads them.
class Game {
public:
    Game() {
        std::filesystem::create_directories(folder_ / "res");
        // The folder above res, so that paths such as "/res/box0" match the files that Write
        // makes.
        AB::ABSystemImpl::RootPath = folder_.string();
        const auto shared = std::make_shared<Material>("World");
        shared->SetName("shared");
        shared->SetTexture("picture", MakePicture(512, 0));
        const auto manifest = std::make_shared<Manifest>();
        manifest->SetName("manifest");
        BundleWriter seventh("shared", application_.Bundles().Kinds());
        seventh.Add(shared);
        Write(seventh);
        for (int box = 0; box < 6; ++box) {
            BundleWriter writer("box" + std::to_string(box), application_.Bundles().Kinds());
            // The shared material stays in the seventh bundle, and its 512 by 512 picture is not
            // repeated in each box.
            writer.LeaveIn("shared", shared);
            // Box 0 gets toys 0 to 4 and box 5 gets toys 25 to 29. LoadThirtyObjects finds the box
            // of a toy by the same division, i / 5.
            for (int i = 0; i < 5; ++i) writer.Add(MakeToy(box * 5 + i, shared));
            Write(writer);
            manifest->Entries.push_back({writer.Name(), writer.Dependencies()});
        }
        // Written after the boxes, since each of them adds its entry to the manifest.
        BundleWriter writer("manifest", application_.Bundles().Kinds());
        writer.Add(manifest);
        Write(writer);
        AB::ABSystemImpl::Inst().SetManifestBundleName("/res/manifest", "manifest");
        for (int i = 0; i < 1000; ++i) scenes_.Create("obstacle")->AddComponent<MeshRenderer>();
        // Runs one frame here, so that the first frame with a thousand new objects does not count
        // as the slowest.
        Frame();
    }
    ~Game() { std::filesystem::remove_all(folder_); }

    // Runs a frame and returns the milliseconds that the main thread worked in it.
    double Frame() {
        const double start = ThreadMilliseconds();
        // The loop is told that a sixtieth of a second has passed, however long the step really
        // takes.
        application_.Loop().Step(std::chrono::microseconds(16'667));
        return ThreadMilliseconds() - start;
    }

private:
    static double ThreadMilliseconds() {
        std::timespec time{};
        // The clock counts only the CPU time of the calling thread. Sleeping, waiting and the work
        // of other threads add nothing.
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
    }

    std::shared_ptr<Template> MakeToy(int number, const std::shared_ptr<Material>& shared) {
        const auto root = scenes_.CreateTemplate("toy " + std::to_string(number));
        const auto own = std::make_shared<Material>("World");
        own->SetTexture("picture", MakePicture(128, number));
        const auto renderer = root->AddComponent<MeshRenderer>();
        // With number 0 all angles would be 0 and the corners would lie on one line, hence the +
        // 1.
        renderer->Mesh = MakeMesh(number + 1);
        renderer->SetMaterials({own, shared});
        // Nineteen children and the root make twenty parts. Only the root has a mesh.
        for (int i = 1; i < 20; ++i) scenes_.Create("part", *root)->AddComponent<MeshRenderer>();
        const auto toy = std::make_shared<Template>(root);
        // The benchmark asks for the template by this name.
        toy->SetName(root->Name());
        return toy;
    }

    void Write(const BundleWriter& writer) {
        const std::vector<std::byte> bytes = writer.Finish();
        std::ofstream(folder_ / "res" / writer.Name(), std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    }

    const std::filesystem::path folder_ = std::filesystem::temp_directory_path() / "thirty-objects-bench";
    // Must stand before scenes_, which is bound to a part of it.
    Application application_;
    Scenes& scenes_ = application_.Scenes();
};

void LoadThirtyObjects(benchmark::State& state) {
    Game game;
    double slowest = 0;
    std::int64_t frames = 0;
    for (auto _ : state) {
        std::vector<Pool::Pooled<Resource::WrapGO>> toys;
        for (int i = 0; i < 30; ++i) {
            // The callback refers to the local list, so the iteration must not end before all
            // thirty toys have arrived. The loop below sees to that.
            Resource::ResourceSystem::GetWrapGOInvoke([&](const auto& toy) { toys.push_back(toy); },
                                                      "/res/box" + std::to_string(i / 5),
                                                      "toy " + std::to_string(i));
        }
        for (; toys.size() < 30; ++frames) {
            slowest = std::max(slowest, game.Frame());
            // Leaves time for work outside the main thread. Frame does not count it.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        for (const auto& toy : toys) {
            if (!toy->SceneObject()) state.SkipWithError("a toy is missing");
            toy.Dispose();
        }
        // Five more frames, so that work that follows the release of the toys is measured too.
        for (int i = 0; i < 5; ++i) slowest = std::max(slowest, game.Frame());
    }
    state.counters["SlowestFrameMS"] = slowest;
    state.counters["Frames"] = static_cast<double>(frames) / static_cast<double>(state.iterations());
}
BENCHMARK(LoadThirtyObjects)->Unit(benchmark::kMillisecond);

// The yardstick: the same game while nothing is loaded.
void YardstickFrame(benchmark::State& state) {
    Game game;
    double slowest = 0;
    for (auto _ : state) slowest = std::max(slowest, game.Frame());
    state.counters["SlowestFrameMS"] = slowest;
}
// The count is fixed because a maximum tends to grow with the number of frames it is taken from.
BENCHMARK(YardstickFrame)->Unit(benchmark::kMillisecond)->Iterations(2000);

}  // namespace

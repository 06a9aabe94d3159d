/*
 * Measures what it costs to dress figures: one from loaded templates, a crowd of 32 in one go, and
 * the memory that an outfit takes. A Lobby is a small client with its own application, camera and
 * painter on a device that counts calls. Loads finish only while its frames run, so whoever waits
 * for a task keeps calling Frame. Times taken with Busy cover the main thread alone, which leaves
 * out sleeping and the threads that read bundles.
 */
#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <ctime>
#include <malloc.h>
#include <thread>

#include "app/core/figures/ModelManager.h"
#include "framework/engine/PathIndexer.h"
#include "platform/graphics/CountingDevice.h"
#include "platform/render/Painter.h"
#include "protocol/codec/Serializer.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {
namespace {

using namespace std::chrono_literals;
using Figure = ModelManager::ObjectHandle;

constexpr int Many = 32;

// Loaded on the first call and then shared by all benchmarks. The object is deliberately not
// deleted, so no destructor runs at exit.
const Kavra::Data::GameDataManager& Tables() {
    static const auto& tables =
        *new Kavra::Data::GameDataManager(Varnis::MakeRef<Kavra::Gen::Client::Serializer>(), "data", false);
    return tables;
}

// Processor time of the main thread in milliseconds.
double Busy() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

// A client that does nothing but dress figures.
class Lobby {
public:
    // The tables and paths must be ready before the first frame, which already starts to load.
    Lobby() {
        Tables();
        Kavra::Client::Engine::PathIndexer::Init(false);
        Code::System::AB::ABSystemImpl::RootPath = "build/art";
        camera_->Object().Transform().SetLocal({0, 1, -10}, Engine::Quaternion::Identity, Engine::Vector3(1));
        // The start-up dresses two figures by itself.
        while (!Models().GetLoaderWithConfig(*Models().Gender1Avatar)) Frame();
        // Gives the start-up 200 more frames to settle, 3.2 seconds in the time of the loop, so
        // its work does not fall into a measurement.
        for (int i = 0; i < 200; ++i) Frame();
        device_->Take();
    }
    // The flag is static and outlives this Lobby. It is cleared so that the next Lobby can
    // initialise the paths again.
    ~Lobby() { Kavra::Client::Engine::PathIndexer::IsInit = false; }

    ModelManager& Models() { return ModelManager::Instance(); }
    Engine::Scenes& Scenes() { return application_.Scenes(); }
    // Taking the counts also starts them anew, so a call whose result is dropped serves to clear
    // them.
    Graphics::CountingDevice::Counts Counts() { return device_->Take(); }

    // Returns how many milliseconds the frame took.
    double Frame() {
        const double start = Busy();
        // The loop moves on by 16 ms whatever the real length, while the sleep below is not part
        // of the returned time.
        application_.Loop().Step(16ms);
        const double length = Busy() - start;
        // Bundles are read on threads of their own.
        std::this_thread::sleep_for(1ms);
        return length;
    }

    // Asks for all figures in one frame. Returns the longest frame, in milliseconds, until the last figure is
    // there.
    double Dress(int count, AvatarModeType mode, std::vector<Figure>& figures) {
        std::vector<Varnis::Task<Figure>> tasks;
        const double start = Busy();
        for (int i = 0; i < count; ++i)
            tasks.push_back(
                Models().LoadAvatar("player" + std::to_string(i), Tables().GetRandomAvatar(), mode));
        // The requests belong to the first frame, so their time is added to it: 5 ms of asking and
        // 3 ms of frame count as 8.
        const double asking = Busy() - start;
        double longest = asking + Frame();
        while (!std::ranges::all_of(tasks, [](const auto& task) { return task.IsCompleted(); }))
            longest = std::max(longest, Frame());
        // One frame more, since the last figures may have been finished too late to be drawn in
        // the one before.
        longest = std::max(longest, Frame());
        // Adds to what `figures` already holds, in the order of the requests.
        for (const auto& task : tasks) figures.push_back(task.GetResult());
        return longest;
    }

private:
    // Comes before camera_, which is created in its scenes; likewise device_ comes before
    // painter_.
    Engine::Application application_;
    const std::shared_ptr<Graphics::CountingDevice> device_ = std::make_shared<Graphics::CountingDevice>();
    Render::Painter painter_{device_, Render::Painter::Screen::Memory};
    const Engine::Handle<Engine::Camera> camera_ = Scenes().Create("camera")->AddComponent<Engine::Camera>();
};

// The figure must have a renderer, as the result of the search is dereferenced at once.
const Engine::FigureRenderer& Shown(const Figure& figure) {
    return *figure->FindComponent<Engine::FigureRenderer>();
}

// Makes one figure from templates that are loaded.
void Dressing(benchmark::State& state) {
    Lobby lobby;
    const auto mode = static_cast<AvatarModeType>(state.range(0));
    std::vector<Figure> figures;
    // A copy of one random outfit, so each iteration builds the same figure.
    const PartMap worn = *Tables().GetRandomAvatar();
    std::vector<Figure> templates;
    const Figure store = lobby.Scenes().Create("store");
    // Templates are loaded below an inactive object, so they are there to copy from without being
    // shown.
    store->SetActive(false);
    for (const WornPart& part :
         VisibleParts(worn, mode, *lobby.Models().Gender0Avatar, *lobby.Models().Gender1Avatar)) {
        const auto load = lobby.Models().LoadAvatar(part.Asset, store);
        while (!load.IsCompleted()) lobby.Frame();
        // The templates keep the order of VisibleParts, for the same outfit and mode that Build is
        // given later.
        templates.push_back(load.GetResult());
    }
    for (auto _ : state) {
        AvatarLoader loader("somebody");
        loader.Build(worn, mode, templates);
        const Figure figure = loader.CopyAvatar(nullptr);
        // Cleaning up is not timed, and the extra frame lets the scene deal with the destroyed
        // figure. The loader itself goes at the end of the iteration, when the clock runs again.
        state.PauseTiming();
        state.counters["vertices"] = static_cast<double>(Shown(figure).Mesh->Vertices.size());
        figure->Destroy();
        lobby.Frame();
        state.ResumeTiming();
    }
}
BENCHMARK(Dressing)->ArgName("detail")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// The yardstick: the vertices, triangles and bones of the same figure, copied in memory.
void CopyingTheSame(benchmark::State& state) {
    Lobby lobby;
    std::vector<Figure> figures;
    lobby.Dress(1, static_cast<AvatarModeType>(state.range(0)), figures);
    const Engine::FigureRenderer& shown = Shown(figures[0]);
    for (auto _ : state) {
        // New vectors each time, so the copy pays for its memory as a new figure does.
        std::vector<Engine::Vertex> vertices = shown.Mesh->Vertices;
        std::vector<std::uint32_t> triangles = shown.Mesh->Triangles;
        std::vector<Engine::Matrix> bones = shown.Mesh->BindPoses;
        benchmark::DoNotOptimize(vertices.data());
        benchmark::DoNotOptimize(triangles.data());
        benchmark::DoNotOptimize(bones.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(CopyingTheSame)->ArgName("detail")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// 32 outfits in one frame, from nothing. "calls" are the draw calls that each figure adds to a frame: for
// itself and its shadow, and from near also for its outline.
void Crowd(benchmark::State& state) {
    double longest = 0, calls = 0;
    for (auto _ : state) {
        state.PauseTiming();
        // A new Lobby for each iteration, so that no figure of the round before is left in the
        // scene.
        auto lobby = std::make_unique<Lobby>();
        lobby->Frame();
        // Clears the counts so that the next frame alone gives the calls of a scene without the
        // crowd.
        lobby->Counts();
        lobby->Frame();
        const std::size_t before = lobby->Counts().Calls;
        std::vector<Figure> figures;
        state.ResumeTiming();
        longest = std::max(longest, lobby->Dress(Many, AvatarModeType::h_, figures));
        state.PauseTiming();
        // A reach of 0 turns outlines off, which leaves the calls for the figures and their
        // shadows.
        Engine::Application::Current().Quality().OutlineReach = 0;
        lobby->Counts();
        lobby->Frame();
        // If an empty frame takes 10 calls and the full one 74, each of the 32 figures adds 2.
        calls += static_cast<double>(lobby->Counts().Calls - before) / Many;
        lobby = nullptr;
        state.ResumeTiming();
    }
    state.counters["longest frame, ms"] = longest;
    state.counters["calls"] = benchmark::Counter(calls, benchmark::Counter::kAvgIterations);
}
BENCHMARK(Crowd)->Unit(benchmark::kMillisecond)->Iterations(5);

// In kilobytes: what an outfit takes with its first figure, what each further figure takes, and its mesh
// alone.
void MemoryOfAnOutfit(benchmark::State& state) {
    Lobby lobby;
    // Three frames go by first, so that work put off to a later frame is done before the heap is
    // read.
    const auto used = [&] {
        for (int i = 0; i < 3; ++i) lobby.Frame();
        return static_cast<double>(mallinfo2().uordblks) / 1024;
    };
    const auto worn = Tables().GetRandomAvatar();
    const auto dress = [&] {
        const auto task = lobby.Models().LoadAvatar("somebody", worn, AvatarModeType::h_);
        while (!task.IsCompleted()) lobby.Frame();
        return task.GetResult();
    };
    // Loads the templates.
    dress()->Destroy();
    // Without its loader the outfit has to be built anew, while the templates stay loaded. "first"
    // therefore holds the outfit but not its templates.
    lobby.Models().RemoveLoader("somebody");
    for (auto _ : state) {
        const double before = used();
        // The figure is not destroyed, so its mesh stays valid although the handle is dropped.
        const Engine::Mesh& mesh = *Shown(dress()).Mesh;
        const double first = used();
        // The same name and outfit each time, so these figures can share what the first one built.
        for (int i = 0; i < Many; ++i) dress();
        state.counters["first"] = first - before;
        state.counters["further"] = (used() - first) / Many;
        state.counters["mesh"] = static_cast<double>(mesh.Vertices.size() * sizeof(Engine::Vertex) +
                                                     mesh.Triangles.size() * sizeof(std::uint32_t) +
                                                     mesh.BindPoses.size() * sizeof(Engine::Matrix)) /
                                 1024;
    }
}
// Once only: in a second round the loader of "somebody" would already exist, and the first figure
// would no longer be a first.
BENCHMARK(MemoryOfAnOutfit)->Iterations(1);

}  // namespace
}  // namespace Quen

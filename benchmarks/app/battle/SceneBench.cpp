#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <ctime>

#include "app/battle/BundledStock.h"
#include "benchmarks/app/battle/CallRecorder.h"
#include "benchmarks/framework/geometry/AllocationCount.h"
#include "benchmarks/simulation/obstacles/Race.h"
#include "framework/core/stream/FileStream.h"
#include "platform/engine/view/Camera.h"
#include "platform/engine/view/Renderers.h"
#include "platform/graphics/CountingDevice.h"
#include "platform/opengl/Offscreen.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "simulation/headless/BotRound.h"
#include "tools/art/course/CourseMaker.h"

namespace Battle {
namespace {

using namespace std::chrono_literals;
using Engine::Vector3;

constexpr std::array<std::string_view, 8> Outfits = {"Pip",   "Mona", "Kito", "Fenja",
                                                     "Bruno", "Lulu", "Otto", "Zuri"};
constexpr auto FrameTime = 1000ms / 60;
constexpr int FramesPerTick = 2;

std::vector<std::byte> ReadBundle(const std::string& name) {
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes("build/art/res/" + name);
    const auto all = std::as_bytes(std::span(bytes));
    return {all.begin(), all.end()};
}

// What a player sees of a match, without the match itself.
class Show {
public:
    explicit Show(std::shared_ptr<Graphics::IDevice> device, int quality = 3)
        : painter_(std::move(device), Render::Painter::Screen::Memory) {
        camera_->FieldOfView = 52;
        application_.Quality() = Engine::Quality::Of(quality);
    }

    // One of the maps that have a bundle.
    void BeginRace(const std::string& map) {
        view_ = std::make_unique<CourseView>(application_.Scenes(), stock_.CourseOf(map, Outfits));
    }
    void BeginOnFairgrounds(const Lockstep::AssetDatabase& assets) {
        const Art::Palette palette("art/palette.txt");
        Art::CourseMaker maker(application_.Scenes(), palette, assets);
        CourseStock stock = stock_.CourseOf("Promenade", Outfits);
        stock.Course = maker.MakeCourse("Obstacles/Fairground");
        maker.Finish();
        view_ = std::make_unique<CourseView>(application_.Scenes(), std::move(stock));
    }

    void Take(const Simulation::Frame& frame) { view_->Take(frame); }
    // From behind somebody of the last ones, who sees most of the others.
    void Follow(const Simulation::Frame& frame) {
        std::vector<Vector3> places;
        for (const auto [entity, role] : frame.Walk<Simulation::Role>())
            if (const auto runner = view_->Find(entity); runner && runner->IsActive())
                places.push_back(runner->Transform().Position());
        if (places.empty()) return;
        std::ranges::sort(places, {}, &Vector3::Z);
        camera_->Object().Transform().SetLocal(places[places.size() / 8] + Vector3(0, 4, -5),
                                               Engine::Space::Euler({30, 0, 0}), Vector3(1));
    }
    void Frame(float share) {
        view_->Show(share);
        application_.Loop().Step(FrameTime);
    }
    // Every other figure is always on its way from one motion to another.
    void FadeHalf() {
        bool isFading = false;
        for (Engine::Component* const component : application_.Scenes().FindComponents<Engine::Animator>()) {
            auto& animator = static_cast<Engine::Animator&>(*component);
            isFading = !isFading;
            if (!isFading || animator.IsFading()) continue;
            const bool isJumping = animator.Current().Hash == Engine::NameHash("Jump");
            animator.CrossFade(Engine::NameHash(isJumping ? "Walk" : "Jump"), 0.3f);
        }
    }

    Engine::Application& Application() { return application_; }
    Render::Painter& Painter() { return painter_; }

private:
    Engine::Application application_;
    Render::Painter painter_;
    BundledStock stock_{application_, ReadBundle};
    const Engine::Handle<Engine::Camera> camera_ =
        application_.Scenes().Create("camera")->AddComponent<Engine::Camera>();
    std::unique_ptr<CourseView> view_;
};

double Seconds(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// ---- 32 figures and all obstacles

class Fairground {
public:
    explicit Fairground(std::shared_ptr<Graphics::IDevice> device, int quality = 3)
        : show(std::move(device), quality) {
        show.BeginOnFairgrounds(race.Assets);
    }
    void Play(int frames) {
        for (int i = 0; i < frames; ++i) {
            Prepare();
            Frame();
        }
    }
    // What is no part of the picture.
    void Prepare() {
        if (frames_ % FramesPerTick == 0) race.Tick();
        show.Follow(race.TheFrame());
        show.FadeHalf();
    }
    void Frame() {
        const int step = frames_++ % FramesPerTick;
        if (step == 0) show.Take(race.TheFrame());
        show.Frame(static_cast<float>(step) / FramesPerTick);
    }

    Simulation::Race race = Simulation::Race::OnFairgrounds(32);
    Show show;

private:
    int frames_ = 0;
};

// Update, animation, what can be seen, and the calls that would draw it.
void FrameOfAScene(benchmark::State& state) {
    const auto device = std::make_shared<Graphics::CountingDevice>();
    Fairground fairground(device);
    fairground.Play(60);
    device->Take();
    // Whoever comes or goes, as the balls of a cannon, may take memory.
    const auto& shown = fairground.show.Application().Scenes().FindComponents<Engine::Renderer>();
    std::int64_t allocations = 0;
    for (auto _ : state) {
        state.PauseTiming();
        fairground.Prepare();
        const std::size_t things = shown.size();
        const std::int64_t before = AllocationCount();
        state.ResumeTiming();
        fairground.Frame();
        if (shown.size() == things) allocations += AllocationCount() - before;
    }
    const auto counts = device->Take();
    const auto perFrame = [&](auto count) {
        return benchmark::Counter(static_cast<double>(count), benchmark::Counter::kAvgIterations);
    };
    state.counters["calls"] = perFrame(counts.Calls);
    state.counters["triangles"] = perFrame(counts.Triangles);
    state.counters["allocations"] = perFrame(allocations);
}
BENCHMARK(FrameOfAScene)->Unit(benchmark::kMicrosecond)->Iterations(600);

// As many matrices as the bones of those figures have.
void BoneMatrices(benchmark::State& state) {
    Fairground fairground(std::make_shared<Graphics::CountingDevice>());
    fairground.Play(1);
    std::vector<Engine::Matrix> places, bindPoses;
    for (const Engine::Component* const component :
         fairground.show.Application().Scenes().FindComponents<Engine::FigureRenderer>()) {
        const auto& renderer = static_cast<const Engine::FigureRenderer&>(*component);
        for (std::size_t i = 0; i < renderer.Bones.size(); ++i) {
            places.push_back(renderer.Bones[i]->Transform().ToWorld());
            bindPoses.push_back(renderer.Mesh->BindPoses[i]);
        }
    }
    std::vector<Engine::Matrix> products(places.size());
    for (auto _ : state) {
        for (std::size_t i = 0; i < places.size(); ++i) products[i] = bindPoses[i] * places[i];
        benchmark::DoNotOptimize(products.data());
        benchmark::ClobberMemory();
    }
    state.counters["matrices"] = static_cast<double>(places.size());
}
BENCHMARK(BoneMatrices)->Unit(benchmark::kMicrosecond);

// ---- In software

// Beside each picture, the same triangles are drawn by a plain loop.
void PictureOfAScene(benchmark::State& state) {
    const OpenGl::Offscreen context;
    const auto device = std::make_shared<CallRecorder>(OpenGl::MakeDevice());
    Fairground fairground(device, static_cast<int>(state.range(0)));
    fairground.Play(5);  // the driver makes its programs
    double plain = 0, whole = 0;
    for (auto _ : state) {
        state.PauseTiming();
        fairground.Prepare();
        state.ResumeTiming();
        double start = Seconds(CLOCK_MONOTONIC);
        fairground.Frame();
        device->Wait();
        whole += Seconds(CLOCK_MONOTONIC) - start;
        state.PauseTiming();
        device->Note([&] { fairground.show.Frame(0); });
        device->Wait();
        start = Seconds(CLOCK_MONOTONIC);
        device->DrawNoted();
        device->Wait();
        plain += Seconds(CLOCK_MONOTONIC) - start;
        state.ResumeTiming();
    }
    state.counters["% of the plain loop"] = 100 * plain / whole;
}
BENCHMARK(PictureOfAScene)->DenseRange(0, 3, 3)->Unit(benchmark::kMillisecond)->Iterations(20)->UseRealTime();

// A race of 16 as `play` shows it, with all that belongs to it. On a busy machine, the time of the processors
// tells more than that of the clock.
void RaceInSoftware(benchmark::State& state) {
    const OpenGl::Offscreen context;
    const auto device = std::make_shared<CallRecorder>(OpenGl::MakeDevice());
    const Lockstep::AssetDatabase assets = Simulation::LoadBattleData("data/battle");
    Simulation::BotRound round(assets, Simulation::Courses[0], 16);
    Show show(device, static_cast<int>(state.range(0)));
    show.BeginRace("MillRace");
    const auto frame = [&] {
        round.Tick();
        show.Take(round.Frame());
        show.Follow(round.Frame());
        show.Frame(0);
        device->Wait();
    };
    while (round.Frame().Global().State != Simulation::EGameplayState::InProgress) frame();
    const double all = Seconds(CLOCK_PROCESS_CPUTIME_ID), own = Seconds(CLOCK_THREAD_CPUTIME_ID);
    for (auto _ : state) frame();
    const auto perFrame = [&](double seconds) {
        return benchmark::Counter(1000 * seconds, benchmark::Counter::kAvgIterations);
    };
    state.counters["ms of all threads"] = perFrame(Seconds(CLOCK_PROCESS_CPUTIME_ID) - all);
    state.counters["ms of the main thread"] = perFrame(Seconds(CLOCK_THREAD_CPUTIME_ID) - own);
    state.counters["frames a second"] =
        benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(RaceInSoftware)->DenseRange(0, 1)->Unit(benchmark::kMillisecond)->Iterations(60)->UseRealTime();

}  // namespace
}  // namespace Battle

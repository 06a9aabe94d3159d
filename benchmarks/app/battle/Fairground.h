/*
 * Builds a scene with a camera, a course and the controller of a fight, and moves it on frame by
 * frame for benchmarks. Show needs one of its two public Begin methods before Follow or Frame,
 * because these use the controller and the game set there. Fairground joins a Show to a race of 32
 * runners: it ticks the race on every second frame and tells the show how far the picture lies
 * between two ticks.
 */
#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <memory>
#include <vector>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBaseDebug.h"
#include "app/battle/view/FightController.h"
#include "benchmarks/simulation/obstacles/Race.h"
#include "framework/engine/PathIndexer.h"
#include "platform/engine/view/Camera.h"
#include "platform/engine/view/Renderers.h"
#include "platform/render/Painter.h"
#include "simulation/headless/MatchSetup.h"
#include "tools/art/course/CourseMaker.h"

namespace Fight {

// Shows a match as a player sees it. The match itself runs elsewhere.
class Show {
public:
    // Without a device, nothing is drawn.
    explicit Show(std::shared_ptr<Graphics::IDevice> device, int quality = 3,
                  Render::Painter::Screen screen = Render::Painter::Screen::Memory) {
        if (device) painter_ = std::make_unique<Render::Painter>(std::move(device), screen);
        camera_->FieldOfView = 52;
        application_.Quality() = Engine::Quality::Of(quality);
    }
    ~Show() {
        // The controller is missing if no course was begun. The shared status holds a plain
        // pointer to a game that belongs to the caller, so it is cleared here.
        if (controller_) controller_->Object().Destroy();
        FightStatus::Instance().Game = nullptr;
    }

    // `map` is one that has a bundle.
    void BeginRace(const std::string& map, Lockstep::Game& game) {
        fight_.Resource().MakeCourse(map);
        Begin(game);
    }
    void BeginOnFairgrounds(const Lockstep::AssetDatabase& assets, Lockstep::Game& game) {
        const Art::Palette palette("art/palette.txt");
        Art::CourseMaker maker(application_.Scenes(), palette, assets);
        const ObjectHandle original = maker.MakeCourse("Obstacles/Fairground");
        maker.Finish();
        application_.Scenes().Copy(*original)->SetName(original->Name());
        Begin(game);
    }

    // Puts the camera behind one of the last runners, who sees most of the others.
    void Follow(const Simulation::Frame& frame) {
        std::vector<Engine::Vector3> places;
        // Runners without a view are passed over, and with none at all the camera stays where it
        // is.
        for (const auto [entity, role] : frame.Walk<Simulation::Role>())
            if (const auto view = controller_->entityViewUpdater.GetView(entity))
                places.push_back(view->Object().Transform().Position());
        if (places.empty()) return;
        std::ranges::sort(places, {}, &Engine::Vector3::Z);
        // Sorted from the back of the field: of 32 runners this takes index 4, the fifth from
        // last, and of fewer than eight the very last. The camera hangs 4 above and 5 behind,
        // tilted by 30 degrees.
        camera_->Object().Transform().SetLocal(places[places.size() / 8] + Engine::Vector3(0, 4, -5),
                                               Engine::Space::Euler({30, 0, 0}), Engine::Vector3(1));
    }
    void Frame(float share) {
        // Set before the step, which makes the picture from it. Each step is a sixtieth of a
        // second long, however long the frame really takes, so runs stay comparable.
        game_->SetTickShare(share);
        application_.Loop().Step(std::chrono::nanoseconds(1'000'000'000) / 60);
    }
    // Keeps every other figure on its way from one motion to another.
    void FadeHalf() {
        bool isFading = false;
        for (Engine::Component* const component : application_.Scenes().FindComponents<Engine::Animator>()) {
            auto& animator = static_cast<Engine::Animator&>(*component);
            // Flips for each animator, also for those left alone, so the choice alternates along
            // the list. A fade of 0.3 seconds lasts about 18 frames, and the next begins only when
            // it has ended.
            isFading = !isFading;
            if (!isFading || animator.IsFading()) continue;
            const bool isJumping = animator.Current().Hash == Engine::NameHash("Jump");
            animator.CrossFade(Engine::NameHash(isJumping ? "Walk" : "Jump"), 0.3f);
        }
    }

    Engine::Application& Application() { return application_; }
    // Only for a Show that was given a device; otherwise painter_ is null.
    Render::Painter& Painter() { return *painter_; }

private:
    // Shows `game` on the course that has been made.
    void Begin(Lockstep::Game& game) {
        // The game is in place before the controller is created, so the controller can find it
        // from the start.
        FightStatus::Instance().Game = game_ = &game;
        controller_ = application_.Scenes().Create("Fight")->AddComponent<FightController>();
    }

    // Sets the global paths from a constructor. As the first member it runs before the application
    // and the fight are made.
    struct Paths {
        Paths() {
            Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
            Kavra::Client::Engine::PathIndexer::Res = "build/art/res/";
        }
    } const paths_;
    // Must stand above camera_, which is created in its scenes, and above painter_, which is thus
    // destroyed first.
    Engine::Application application_;
    std::unique_ptr<Render::Painter> painter_;
    FightBaseDebug& fight_ = FightBase::Creat<FightBaseDebug>();
    const Engine::Handle<Engine::Camera> camera_ =
        application_.Scenes().Create("camera")->AddComponent<Engine::Camera>();
    Engine::Handle<FightController> controller_;
    Lockstep::Game* game_ = nullptr;
};

// 32 runners among all kinds of obstacles, more than 200 in all.
class Fairground {
public:
    explicit Fairground(std::shared_ptr<Graphics::IDevice> device, int quality = 3)
        : show(std::move(device), quality) {
        show.BeginOnFairgrounds(race.Assets, *race.Game);
    }
    void Play(int frames) {
        for (int i = 0; i < frames; ++i) {
            Prepare();
            Frame();
        }
    }
    void PassTime() {
        // Ticks on frames 0, 2, 4 and so on, which makes 30 ticks in a second of 60 frames. Call
        // it once before each Frame, since only Frame moves the count on.
        if (frames_ % FramesPerTick == 0) race.Tick();
    }
    // Does what is not measured: the tick, the camera, and the motions of figures.
    void Prepare() {
        PassTime();
        show.Follow(race.TheFrame());
        show.FadeHalf();
    }
    void Frame() {
        // Alternates between 0 and 1, so the shares are 0 and 0.5: a picture at the tick and one
        // halfway to the next.
        const int step = frames_++ % FramesPerTick;
        show.Frame(static_cast<float>(step) / FramesPerTick);
    }

    // Declared before show, because the show is begun on its game and must be destroyed before it.
    Simulation::Race race = Simulation::Race::OnFairgrounds(32);
    Show show;

private:
    static constexpr int FramesPerTick = 2;
    int frames_ = 0;
};

}  // namespace Fight

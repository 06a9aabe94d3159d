#include <cmath>
#include <filesystem>
#include <gtest/gtest.h>
#include <numbers>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBaseDebug.h"
#include "app/battle/view/CameraRig.h"
#include "app/battle/view/EntityViewUpdater.h"
#include "client/data/GameDataManager.h"
#include "client/data/PointsToPass.h"
#include "framework/engine/PathIndexer.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Texture.h"
#include "platform/opengl/Offscreen.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "simulation/headless/BotRound.h"
#include "simulation/rules/characters/RoleRules.h"
#include "tests/platform/render/Shapes.h"

namespace Fight {
namespace {

using namespace Engine;
using Simulation::BotRound;
using Simulation::Role;

// One of the bots of a match, as his camera sees him. In place of his figure stands a doll, which changes its
// colour: by that one knows which pixels show it.
class WatchedRunner {
public:
    WatchedRunner(FightBaseDebug& fight, const Simulation::Course& course)
        : round_(BattleRuns::Instance().Assets(), course, Bots),
          course_(fight.Resource().MakeCourse(std::string(course.Map.substr(course.Map.rfind('/') + 1)))) {
        Scenes& scenes = course_->Home();
        fight.CameraRoot = scenes.Create("CamerContainer");
        scenes.Create("camera", *fight.CameraRoot)->AddComponent<Camera>()->SetEnabled(false);
        FightStatus::Instance().Game = &round_.Game();
        views_ = std::make_unique<EntityViewUpdater>(*course_);
        views_->Observe(&round_.Game());
        rig_ = MakeCameraRig(*course_);
        while (round_.Frame().Global().State != Simulation::EGameplayState::InProgress) Pass();

        const auto [runner, role] = *round_.Frame().Walk<Role>().begin();
        runner_ = runner;
        doll_ = scenes.Create("doll", views_->GetView(runner_)->Object())->AddComponent<MeshRenderer>();
        doll_->Object().SetLayer(DollLayer);
        doll_->Object().Transform().SetLocalPosition(Space::Up * DollMiddle);
        doll_->Mesh = Render::MakeBox({0.3f, 0.65f, 0.3f}, {255, 255, 255, 255});
        doll_->SetMaterials({std::make_shared<Material>()});
        eye_ = scenes.Create("eye")->AddComponent<Camera>();
        eye_->SetEnabled(false);
        eye_->Target = Texture::CreateTarget(Side, Side);
        eye_->Clears = Camera::Clear::Colour;
    }
    ~WatchedRunner() {
        views_ = nullptr;
        FightStatus::Instance().Game = nullptr;
        eye_->Object().Destroy();
        FightBase::Inst()->CameraRoot->Destroy();
        course_->Destroy();
    }

    bool IsRunning() { return Simulation::RoleRules::IsActive(round_.Frame().Get<Role>(runner_)); }
    // Not while he falls into the water.
    bool IsThere() {
        return Simulation::RoleRules::Is(round_.Frame().Get<Role>(runner_), Simulation::RoleRules::IsEnable);
    }

    // A tick, and the frame that shows it.
    void Pass() {
        round_.Tick(BattleRuns::Instance().Runners().Events());
        views_->Update(1.0f / BotRound::TicksPerSecond);
        if (runner_) TurnCamera(views_->GetView(runner_)->Object());
        Application::Current().Loop().Step(
            std::chrono::nanoseconds(1'000'000'000 / BotRound::TicksPerSecond));
    }

    // How much of the doll one sees, from 0 to 1.
    float SeenShare() {
        const Vector3 middle = doll_->Object().Transform().Position();
        Transform& eye = eye_->Object().Transform();
        eye.SetPosition(rig_.Control->RoleCamera()->Object().Transform().Position());
        eye.LookAt(middle);
        constexpr float around = 0.9f;
        eye_->FieldOfView = 2 * std::atan(around / Vector3::Distance(eye.Position(), middle)) * 180 /
                            std::numbers::pi_v<float>;
        const std::vector<int> alone = FindChanges(Layers::MaskOf(DollLayer)),
                               among = FindChanges(Layers::World);
        int all = 0, seen = 0;
        for (std::size_t i = 0; i < alone.size(); ++i) {
            all += alone[i] > 0 ? 1 : 0;
            seen += alone[i] > 0 && 2 * among[i] > alone[i] ? 1 : 0;
        }
        return static_cast<float>(seen) / static_cast<float>(std::max(all, 1));
    }

private:
    static constexpr int Bots = 10, DollLayer = 29, Side = 24;
    static constexpr float DollMiddle = 1.15f;

    // To where he runs, as people do.
    void TurnCamera(GameObject& runner) {
        for (const auto& figure : runner.FindComponents<FigureRenderer>()) figure->SetEnabled(false);
        if (const bool isThere = IsThere(); std::exchange(wasThere_, isThere) != isThere)
            rig_.Control->SetTarget(isThere ? &runner.Transform() : nullptr);
        constexpr float ofTheWay = 0.1f;
        const float yaw = rig_.Control->RotateX();
        rig_.Control->SetRotateX(yaw +
                                 ofTheWay * (Space::Wrap(runner.Transform().Angles().Y - yaw + 180) - 180));
    }

    // How much redder each pixel is when the doll is.
    std::vector<int> FindChanges(std::uint32_t layers) {
        eye_->CullingMask = layers;
        std::vector<int> changes(Side * Side);
        for (const int sign : {1, -1}) {
            doll_->SharedMaterials().front()->SetVector(Material::MainColour,
                                                        {sign > 0 ? 1.0f : 0.0f, 0, 0, 1});
            eye_->Render();
            eye_->Target->ReadBack();
            for (int i = 0; i < Side * Side; ++i)
                changes[static_cast<std::size_t>(i)] += sign * eye_->Target->Pixel(i % Side, i / Side).R;
        }
        return changes;
    }

    BotRound round_;
    const Handle<GameObject> course_;
    std::unique_ptr<EntityViewUpdater> views_;
    CameraRig rig_;
    Lockstep::EntityRef runner_;
    Handle<MeshRenderer> doll_;
    Handle<Camera> eye_;
    bool wasThere_ = false;
};

TEST(SightTest, NothingCoversTheRunnerOnAnyCourse) {
    Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
    Kavra::Client::Engine::PathIndexer::Res = "build/art/res/";
    const OpenGl::Offscreen context;
    Application application;
    application.Quality() = Quality::Of(0);
    Render::Painter painter(OpenGl::MakeDevice(), Render::Painter::Screen::Memory);
    auto& fight = FightBase::Creat<FightBaseDebug>();
    const Kavra::Data::GameDataManager tables(nullptr, "data", true);
    int courses = 0;
    for (const auto& row : tables.MapTemplates.Values()) {
        const std::string name(row->MapId), path = "Map/" + name + "/" + name;
        if (!std::filesystem::exists("data/battle/" + path + ".course")) continue;
        ++courses;
        WatchedRunner runner(fight, {path, static_cast<Simulation::LevelType>(row->MapType), row->TimeLim,
                                     Kavra::Data::PointsToPass(*row)});
        constexpr int longest = 90 * BotRound::TicksPerSecond, step = 61;
        int seen = 0;
        for (int tick = 0; tick < longest && runner.IsRunning(); ++tick) {
            painter.SetOn(false);
            runner.Pass();
            if (tick % step != 0 || !runner.IsThere()) continue;
            painter.SetOn(true);
            const float share = runner.SeenShare();
            EXPECT_GT(share, 0.5f) << name << " after " << tick / BotRound::TicksPerSecond << " s";
            seen += share > 0.5f ? 1 : 0;
        }
        EXPECT_GT(seen, 10) << name;
        painter.SetOn(false);
    }
    EXPECT_GE(courses, 16);
}

}  // namespace
}  // namespace Fight

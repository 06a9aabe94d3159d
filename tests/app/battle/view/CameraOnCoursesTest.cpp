/*
 * Lets a bot run each course and prints, for each drawn frame, where the camera and the runner are
 * and how fast the camera rises or falls. It has no expectations, so its result is the printed
 * text. The round ticks the simulation, the runner object is moved to the bot's place, and the
 * loop then steps so that the rig can follow it. Two frames are drawn for each tick.
 */
#include <gtest/gtest.h>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightRuntime.h"
#include "app/battle/view/CameraRig.h"
#include "app/battle/view/EntityView.h"
#include "framework/engine/PathIndexer.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/headless/BotRound.h"
#include "simulation/rules/characters/RoleRules.h"

namespace Fight {
namespace {

using namespace Engine;
using namespace Simulation;

// What somebody sees who plays as bots do, on a course with lifts, slides or long falls.
class CameraOnCoursesTest : public testing::TestWithParam<const char*> {};

TEST_P(CameraOnCoursesTest, Runs) {
    // Relative to the working directory, and set before the round asks for its map.
    Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
    Application application;
    FightBase& fight = FightBase::Creat<FightRuntime>();
    fight.CameraRoot = application.Scenes().Create("CamerContainer");
    application.Scenes().Create("Camera", *fight.CameraRoot)->AddComponent<Camera>()->FieldOfView = 52;
    const CameraRig rig = MakeCameraRig(*application.Scenes().Create("FightController"));
    const std::string map = std::string("Map/") + GetParam() + "/" + GetParam();
    BotRound round(BattleRuns::Instance().Assets(), {map, LevelType::Speed, 180}, 12);
    // A plain pointer to the game inside the local round. It has to be taken back before the round
    // goes out of scope, which is why the loop below leaves with break and not with return.
    FightStatus::Instance().Game = &round.Game();
    const auto runner = application.Scenes().Create("Runner");
    const auto view = runner->AddComponent<EntityView>();
    while (round.Frame().Global().State != EGameplayState::InProgress) round.Tick();
    int turn = 0;
    for (const auto [entity, role] : round.Frame().Walk<Role>()) {
        // With turn at 1 the remainder is 1, so the first role of the walk becomes the followed
        // one.
        if (++turn % 4 != 1) continue;
        view->Entity = entity;
        break;
    }
    // Reads the place anew at each call, so it gives the state after the latest tick.
    const auto placeOf = [&] { return ToVector(round.Frame().Get<Lockstep::Transform3D>(view->Entity).Position); };
    runner->Transform().SetPosition(placeOf());
    rig.Control->SetTarget(&runner->Transform());
    const auto camera = rig.Control->RoleCamera();
    Vector3 last = placeOf();
    float lastY = 0, lastSpeed = 0;
    int fresh = 3;
    bool wasThere = true;
    // At most 2700 ticks, which are 90 seconds at 30 ticks a second.
    for (int tick = 0; tick < 30 * 90; ++tick) {
        round.Tick();
        const Role& role = round.Frame().Get<Role>(view->Entity);
        if (RoleRules::Is(role, RoleRules::IsFinished)) break;
        const bool isThere = RoleRules::Is(role, RoleRules::IsEnable);
        const Vector3 now = placeOf();
        // The runner has vanished or come back. The camera lets go of him or takes him up again,
        // turned the way he faces, and the last place is set to the new one so that he isn't drawn
        // sliding across the gap.
        if (isThere != wasThere) {
            rig.Control->SetTarget(isThere ? &runner->Transform() : nullptr);
            rig.Control->SetRotateValue(ToQuaternion(round.Frame().Get<Lockstep::Transform3D>(view->Entity).Rotation).Y, 0);
            last = now;
            fresh = 3;
        }
        wasThere = isThere;
        // The first frame shows the runner halfway between two ticks, the second at the tick's own
        // place. From 0 to 0.4 he is drawn at 0.2 and 0.4.
        for (const float share : {0.5f, 1.0f}) {
            runner->Transform().SetPosition(Vector3::Lerp(last, now, share));
            application.Loop().Step(std::chrono::microseconds(16667));
            const Vector3 eye = camera->Object().Transform().Position();
            // Aims 0.8 above the runner's position. In the viewport 0.5 is the middle, and values
            // outside 0 to 1 are off the screen.
            const Vector3 seen = camera->WorldToViewport(runner->Transform().Position() + Vector3(0, 0.8f, 0));
            // A frame lasts a sixtieth of a second, so a rise of 0.05 makes a speed of 3.
            const float speed = (eye.Y - lastY) * 60;
            if (fresh-- > 0) speed == lastSpeed; else fresh = 0;
            std::printf("%s %d %.2f there %d ground %d runner %.2f %.2f %.2f eye %.2f pivot %.2f pitch %.1f speed %.2f change %.2f seen %.2f %.2f\n", GetParam(), tick,
                        share, isThere, RoleRules::Is(role, RoleRules::IsGrounded), runner->Transform().Position().X, runner->Transform().Position().Y, runner->Transform().Position().Z, eye.Y,
                        rig.Control->Pivot()->Transform().Position().Y, Space::Angles(rig.Control->Pivot()->Transform().Rotation()).X, speed, fresh > 0 ? 0 : speed - lastSpeed, seen.X, seen.Y);
            lastY = eye.Y;
            lastSpeed = speed;
        }
        last = now;
    }
    FightStatus::Instance().Game = nullptr;
}

// The name serves as both folder and file, as in Map/StarHill/StarHill.
INSTANTIATE_TEST_SUITE_P(All, CameraOnCoursesTest,
                         testing::Values("SeaOfClouds", "OldLighthouse", "RainbowSlide", "GearTower", "StarHill", "HammerWorks"));

}  // namespace
}  // namespace Fight

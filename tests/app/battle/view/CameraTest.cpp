/*
 * Checks the camera that follows a runner: how it keeps its distance, turns by drags, looks into
 * his face, fades what is in the way and flies over a course before a race. The fixture builds an
 * application with a scripted window, a camera rig and a runner, and time passes only when a test
 * steps the loop. Small tests move the runner by hand, while those on real courses tick a bot's
 * round and copy its place to the runner. Such rounds are lent to the global fight status and must
 * be taken back before they end.
 */
#include <gtest/gtest.h>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/InputBase.h"
#include "app/battle/session/FightRuntime.h"
#include "app/battle/view/CameraRig.h"
#include "app/battle/view/CourseFlight.h"
#include "app/battle/view/EntityView.h"
#include "app/battle/view/FightUI.h"
#include "framework/engine/PathIndexer.h"
#include "platform/lockstep/numbers/Floats.h"
#include "platform/window/ScriptedWindow.h"
#include "simulation/headless/BotRound.h"
#include "simulation/rules/characters/RoleRules.h"
#include "tests/platform/render/Shapes.h"

namespace Fight {
namespace {

using namespace Engine;
using namespace std::chrono_literals;

// A runner and the camera behind him.
class CameraTest : public testing::Test {
protected:
    // The platform is a parameter so that a derived fixture can run the same setup as a phone.
    explicit CameraTest(Engine::Platform machine = Engine::Platform::WindowsPlayer) : platform(machine) {
        FightBase& fight = FightBase::Creat<FightRuntime>();
        fight.CameraRoot = application.Scenes().Create("CamerContainer");
        application.Scenes().Create("Camera", *fight.CameraRoot)->AddComponent<Camera>();
        rig = MakeCameraRig(*application.Scenes().Create("FightController"));
        runner = application.Scenes().Create("Runner");
        // Announcing the view as the local player's gives the rig its target, so simple tests need
        // no SetTarget.
        fight.LocalPlayerChanged(runner->AddComponent<EntityView>());
    }
    void Frame(std::chrono::nanoseconds time = 16ms) { application.Loop().Step(time); }
    // Sixty frames of 16 ms are 0.96 seconds, enough for the movements of half a second used below
    // to end.
    void Wait(int frames = 60) {
        for (int i = 0; i < frames; ++i) Frame();
    }
    Transform& CameraPlace() { return rig.Control->RoleCamera()->Object().Transform(); }
    Transform& Pivot() { return rig.Control->Pivot()->Transform(); }

    // The order of these members matters: the application is built from the platform and the
    // window, and its log writes into the errors, so all three must be there before it and outlive
    // it.
    const Engine::Platform platform;
    const std::shared_ptr<Window::ScriptedWindow> window = std::make_shared<Window::ScriptedWindow>();
    std::vector<std::string> errors;
    Application application{
        {.platform = platform, .window = window, .log = [this](LogLevel level, const std::string& text) {
             if (level == LogLevel::Error) errors.push_back(text);
         }}};
    CameraRig rig;
    Handle<GameObject> runner;
};

TEST_F(CameraTest, StaysAsFarBehindARunnerHoweverUnevenlyFramesCome) {
    Frame();
    // Moves the runner at 8 units a second for the length of the frame, 0.4 for 50 ms and 0.056
    // for 7 ms, and returns how far the pivot lags behind him.
    const auto run = [&](std::chrono::milliseconds time) {
        const float seconds = static_cast<float>(time.count()) / 1000;
        runner->Transform().SetPosition(runner->Transform().Position() + Vector3(0, 0, 8 * seconds));
        Frame(time);
        return runner->Transform().Position().Z - Pivot().Position().Z;
    };
    // The lag needs time to settle before it can serve as the measure.
    for (int i = 0; i < 100; ++i) run(16ms);
    const float distance = run(16ms);
    EXPECT_GT(distance, 0.2f);
    // The lag must depend on speed alone. Following by a fixed share per frame would make it grow
    // and shrink with the length of the frames.
    for (const auto time : {7ms, 33ms, 11ms, 50ms, 7ms, 100ms, 16ms}) EXPECT_NEAR(run(time), distance, 1e-3f);
}

TEST_F(CameraTest, IsAtOnceWithARunnerWhoWasPutElsewhere) {
    // The jumps are 60, 20 and 40 units long, and a single frame must cover each one.
    for (const float z : {-60.0f, -40.0f, 0.0f}) {
        runner->Transform().SetPosition({0, 1, z});
        Frame(100ms);
        EXPECT_LT(Vector3::Distance(Pivot().Position(), {0, 1, z}), 0.01f);
    }
}

TEST_F(CameraTest, DragsTurnItWithinItsLimitsUnlessLocked) {
    // The first frame takes in where the drag begins, the second the way from there. Releasing the
    // button and stepping once more ends the drag, so the next one doesn't count the way back to
    // the start.
    const auto drag = [&](float x, float y) {
        window->Press(Window::Key::MouseRight);
        window->MovePointer({100, 100});
        Frame();
        const float yaw = rig.Control->RotateX();
        window->MovePointer({100 + x, 100 + y});
        Frame();
        window->Release(Window::Key::MouseRight);
        Frame();
        return rig.Control->RotateX() - yaw;
    };
    EXPECT_GT(drag(100, 0), 5);
    // Far more than the limit allows. The second drag is twice as long, so it crosses the whole
    // range from one end to the other, whichever sign the first end had.
    drag(0, 4000);
    EXPECT_FLOAT_EQ(std::abs(rig.Control->RotateY()), 20);
    const float end = rig.Control->RotateY();
    drag(0, -8000);
    EXPECT_FLOAT_EQ(rig.Control->RotateY(), -end);

    // The lock holds off drags only: turning by SetRotateValue still works, and the input still
    // learns the new angle.
    FightBase::Inst()->Input().lockCameraX = 1;
    EXPECT_EQ(drag(100, 0), 0);
    rig.Control->SetRotateValue(90, 0);
    Wait();
    EXPECT_NEAR(Pivot().Angles().Y, 90, 0.1f);
    EXPECT_NEAR(FightBase::Inst()->Input().CameraAngleAxisY, 90, 0.1f);
}

TEST_F(CameraTest, TellsWhereForwardIsAlsoWhileItFollowsNobody) {
    rig.Control->StopCameraUpdate();
    // The pivot is turned by hand, as nothing else moves it now. The input has to take over its
    // angle even so, since running forward depends on it.
    Pivot().SetLocalAngles({0, 120, 0});
    Frame();
    EXPECT_NEAR(FightBase::Inst()->Input().CameraAngleAxisY, 120, 0.1f);
}

TEST_F(CameraTest, LooksIntoTheFaceOfARunnerWhereverHeFaces) {
    // Following is off, so that LookInFace alone decides where the camera is.
    rig.Control->StopCameraUpdate();
    for (const float yaw : {0.0f, 45.0f, 90.0f, 180.0f, 250.0f}) {
        runner->Transform().SetPosition({3, 1, -7});
        runner->Transform().SetAngles({0, yaw, 0});
        rig.Control->LookInFace(runner->Transform());
        Frame();
        // The face is 1.45 above the runner's position. It must be in the middle of the picture,
        // and Z tells that it is 3.4 in front of the camera.
        const Vector3 face = rig.Control->RoleCamera()->WorldToViewport(Vector3(3, 1 + 1.45f, -7));
        EXPECT_NEAR(face.X, 0.5f, 0.01f) << yaw;
        EXPECT_NEAR(face.Y, 0.5f, 0.01f) << yaw;
        EXPECT_NEAR(face.Z, 3.4f, 0.05f) << yaw;
    }
    rig.Control->StartCameraUpdate();
    rig.Control->ReturnCamera(0.5f);
    Wait();
    EXPECT_EQ(CameraPlace().LocalPosition(), rig.Control->CameraPos());
}

TEST_F(CameraTest, MovesAndTurnsByItselfUntilStopped) {
    Frame();  // it arrives at the runner
    const float before = CameraPlace().LocalAngles().X;
    rig.Control->DoLocalMove({9, 9, 9}, 0.5f);
    // Replaces the move begun just before, so the camera ends at this place and not at the first
    // one.
    rig.Control->DoLocalMove({1, 2, 3}, 0.5f);
    rig.Control->DOLocalRotate({10, 0, 0}, 0.5f);
    // Five frames are 80 ms of the 500, so the rotation is stopped between its start and 10
    // degrees. The move isn't stopped with it and runs to its end.
    Wait(5);
    rig.Control->KillLocalRotate();
    const Vector3 angles = CameraPlace().LocalAngles();
    EXPECT_GT(angles.X, 10);
    EXPECT_LT(angles.X, before);
    Wait();
    EXPECT_EQ(CameraPlace().LocalPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(CameraPlace().LocalAngles(), angles);
}

TEST_F(CameraTest, StaysWhereARunnerHasSunk) {
    Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
    Simulation::BotRound round(BattleRuns::Instance().Assets(),
                               {"Map/Obstacles/Fruits", Simulation::LevelType::Speed, 60}, 1);
    FightStatus::Instance().Game = &round.Game();
    round.Tick();
    const auto [bot, role] = *round.Frame().Walk<Simulation::Role>().begin();
    // Ties the runner to the bot, so that the rig can see from the bot's role whether he is still
    // there.
    runner->GetComponent<EntityView>()->Entity = bot;
    rig.Control->ComeToFace(runner->Transform(), 0);
    // The runner sinks by 1 both times. The camera goes down with him while his role is enabled
    // and keeps its height once it is not.
    for (const bool isThere : {true, false}) {
        const Vector3 before = CameraPlace().Position();
        Simulation::RoleRules::Set(*role, Simulation::RoleRules::IsEnable, isThere);
        runner->Transform().SetPosition(runner->Transform().Position() - Space::Up);
        Wait();
        EXPECT_NEAR(before.Y - CameraPlace().Position().Y, isThere ? 1 : 0, 1e-3f);
    }
    FightStatus::Instance().Game = nullptr;
}

TEST_F(CameraTest, WhatHasFadedStaysFaintUntilTheRunnerIsBack) {
    const auto box = application.Scenes().Create("box")->AddComponent<MeshRenderer>();
    // Puts the box behind the runner and above him, in the camera's line of sight.
    box->Object().Transform().SetPosition({0, 2.2f, -2});
    box->Mesh = Render::MakeBox(Vector3(0.5f), {});
    box->SetMaterials({std::make_shared<Material>()});
    Wait();
    EXPECT_LT(box->Opacity, 0.3f);
    // Without a runner nothing is in the way any more, yet the box must not flash back to full
    // opacity.
    rig.Control->SetTarget(nullptr);
    Wait();
    EXPECT_LT(box->Opacity, 0.3f);
}

TEST_F(CameraTest, FliesBeforeARaceWhileTheRunnerMoves) {
    // The flight hangs below the path's object, and as the only one there it is number 0 for
    // PlayPath.
    const auto flight =
        application.Scenes().Create("Flight", rig.Path->Object())->AddComponent<CameraFlight>();
    // From 80 to 0 in the one second that playTime gives, so after five frames of 100 ms the
    // camera is at 40.
    flight->Points = {{{0, 20, 80}, {30, 0, 0}}, {{0, 20, 0}, {30, 0, 0}}};
    rig.Path->playTime = {1};
    int ends = 0;
    const auto count = [&] { ++ends; };
    rig.Path->PlayPath(0, count);
    for (int i = 0; i < 5; ++i) {
        runner->Transform().SetPosition({static_cast<float>(i), 0, 0});
        Frame(100ms);
        EXPECT_NEAR(CameraPlace().Position().X, 0, 1e-3f);
    }
    EXPECT_NEAR(CameraPlace().Position().Z, 40, 0.1f);
    EXPECT_TRUE(rig.Path->IsPlaying());
    // This brings the time to 1.05 seconds. The camera is at the last point, but the end is told
    // only with the next frame, so the last picture is still seen.
    Frame(550ms);
    EXPECT_EQ(ends, 0);
    EXPECT_NEAR(CameraPlace().Position().Z, 0, 0.01f);
    Frame(100ms);
    EXPECT_EQ(ends, 1);

    rig.Path->PlayPath(0, count);
    // Stopping a path this way calls its end at once, while StopPathImmediately below drops the
    // call for good, even after two more seconds.
    rig.Path->StopPath();
    EXPECT_EQ(ends, 2);
    rig.Path->PlayPath(0, count);
    rig.Path->StopPathImmediately();
    Frame(2s);
    EXPECT_EQ(ends, 2);
    EXPECT_FALSE(rig.Path->IsPlaying());

    // There is only one flight, so index 1 is missing; the message counts from one and names
    // number 2. The list must hold nothing else, so the steps before may not have logged an error
    // either.
    rig.Path->PlayPath(1, count);
    EXPECT_EQ(errors, std::vector<std::string>{"没有2号相机路径"});
}

// Bots once found no way to the end of the first two; the last two begin at the edge of their fields.
TEST_F(CameraTest, FliesOverTheWholeCourse) {
    Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
    Camera& camera = *rig.Control->RoleCamera();
    camera.FieldOfView = 52;
    for (const char* const course : {"IceBay", "MoonPier", "OrchardIsle", "StarHill"}) {
        Simulation::BotRound round(
            BattleRuns::Instance().Assets(),
            {std::string("Map/") + course + "/" + course, Simulation::LevelType::Speed, 60}, 1);
        round.Tick();
        const auto flight = FlightOver(round.Frame(), application.Scenes());
        ASSERT_GT(flight.size(), 3) << course;
        std::size_t seen = 0, grounds = 0;
        for (const Lockstep::StaticCollider3D& collider : round.Frame().Map()->StaticColliders) {
            const Vector3 place = Lockstep::ToVector(collider.Position);
            // Moves the real camera to the point and asks whether the collider's place is in front
            // of it, nearer than 80 and between 0.05 and 0.95 of the picture in both directions.
            // It doesn't notice when something else covers the place.
            const auto sees = [&](const CameraFlight::Point& point) {
                constexpr float edge = 0.05f, farthest = 80;
                camera.Object().Transform().SetLocal(point.Place, Space::Euler(point.Angles), Vector3(1));
                const Vector3 at = camera.WorldToViewport(place);
                return at.Z > 0 && at.Z < farthest && std::abs(at.X - 0.5f) < 0.5f - edge &&
                       std::abs(at.Y - 0.5f) < 0.5f - edge;
            };
            // Stands before the skipping of triggers, so that the finish is checked even if its
            // collider is one.
            if (collider.Tag == "FinishArea") EXPECT_TRUE(sees(flight.back())) << course;
            if (collider.IsTrigger) continue;
            ++grounds;
            seen += std::ranges::any_of(flight, sees) ? 1 : 0;
        }
        // Whole numbers: with 45 grounds the bound is 405 / 10 = 40, so at least 41 must be seen.
        EXPECT_GT(seen, grounds * 9 / 10) << course << " has " << grounds;
    }
}

// Courses with trampolines, lifts, slides, steps and long falls, each run by a bot.
struct BotRun {
    const char* Course;
    int Bots = 13;  // with another number, the followed one goes another way
};
class CameraOnCoursesTest : public CameraTest, public testing::WithParamInterface<BotRun> {};

TEST_P(CameraOnCoursesTest, KeepsTheRunnerInViewWithoutAJerk) {
    using namespace Simulation;
    Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
    const std::string map = std::string("Map/") + GetParam().Course + "/" + GetParam().Course;
    BotRound round(BattleRuns::Instance().Assets(), {map, LevelType::Speed, 180}, GetParam().Bots);
    FightStatus::Instance().Game = &round.Game();
    while (round.Frame().Global().State != EGameplayState::InProgress) round.Tick();
    const auto [bot, first] = *round.Frame().Walk<Role>().begin();
    runner->GetComponent<EntityView>()->Entity = bot;
    const auto camera = rig.Control->RoleCamera();
    camera->FieldOfView = 52;

    constexpr int seconds = 45;
    Vector3 last;
    float height = 0, speed = 0;
    int shown = 0;  // frames since the runner was put there
    // Ends early when the bot reaches the finish, and otherwise after 45 seconds of the race.
    for (int tick = 0; tick < seconds * BotRound::TicksPerSecond; ++tick) {
        round.Tick();
        const Role& role = round.Frame().Get<Role>(bot);
        if (RoleRules::Is(role, RoleRules::IsFinished)) break;
        const Vector3 now = ToVector(round.Frame().Get<Lockstep::Transform3D>(bot).Position);
        const bool isThere = RoleRules::Is(role, RoleRules::IsEnable);
        // While the runner is away or has just come back, both ends of the way are the same, so he
        // is not drawn gliding to his new place.
        if (!isThere || shown == 0) last = now;
        // The count of shown frames also remembers the last state: 0 means he was away, so the
        // target is set only when he comes back and cleared only when he leaves.
        if (isThere && shown == 0) rig.Control->SetTarget(&runner->Transform());
        if (!isThere && shown > 0) rig.Control->SetTarget(nullptr);
        if (!isThere) shown = 0;
        // Two frames for each tick, the first halfway along the way and the second at its end.
        for (const float share : {0.5f, 1.0f}) {
            runner->Transform().SetPosition(Vector3::Lerp(last, now, share));
            Frame(16'666'667ns);
            // Both values are kept up while the runner is away too, so the first frame after his
            // return compares with the frame just before. The limit on jerks still leaves out
            // three frames after a return, as the camera may jump to him then.
            const float before = std::exchange(height, CameraPlace().Position().Y);
            const float lastSpeed = std::exchange(speed, (height - before) * 60);
            if (!isThere) continue;
            const Vector3 seen = camera->WorldToViewport(runner->Transform().Position() + Space::Up * 0.8f);
            // He may stray a fifth of the picture to either side of the middle, and farther up and
            // down, where jumps and falls carry him.
            ASSERT_GT(seen.X, 0.3f) << tick;
            ASSERT_LT(seen.X, 0.7f) << tick;
            ASSERT_GT(seen.Y, 0.1f) << tick;
            ASSERT_LT(seen.Y, 0.85f) << tick;
            if (RoleRules::Is(role, RoleRules::IsGrounded)) ASSERT_GT(height - now.Y, 1.5f) << tick;
            // Trampolines throw the runner up with 20 m/s from one frame to the next.
            if (++shown > 3) ASSERT_LT(std::abs(speed - lastSpeed), 3.5f) << tick;
        }
        last = now;
    }
    FightStatus::Instance().Game = nullptr;
}

// The number of bots is part of the name because StarHill is run twice, and the names of a suite's
// tests must differ.
INSTANTIATE_TEST_SUITE_P(All, CameraOnCoursesTest,
                         testing::Values(BotRun{"SeaOfClouds"}, BotRun{"OldLighthouse"},
                                         BotRun{"RainbowSlide"}, BotRun{"GearTower", 14}, BotRun{"StarHill"},
                                         BotRun{"StarHill", 12}),
                         [](const auto& run) { return run.param.Course + std::to_string(run.param.Bots); });

struct PhoneCameraTest : CameraTest {
    PhoneCameraTest() : CameraTest(Engine::Platform::Android) {}
};

TEST_F(PhoneCameraTest, FingersTurnIt) {
    const auto rotate = std::make_shared<CameraRotate>();
    rig.Control->SetCameraRotateUI(rotate);
    // A way without a drag has to be thrown away, not kept, or it would turn the camera as soon as
    // a finger goes down.
    rotate->DragDelta = {1, 1};
    Frame();
    EXPECT_EQ(rig.Control->RotateX(), 0);
    EXPECT_EQ(rotate->DragDelta, Engine::Vector2()) << "nobody has dragged";
    *rotate = {true, {1, 1}};
    Frame();
    // A way of {1, 1} raises the angle around and lowers the one up and down.
    const float yaw = rig.Control->RotateX();
    EXPECT_GT(yaw, 0);
    EXPECT_LT(rig.Control->RotateY(), 0);
    // The control clears the way once it has used it, so a finger that rests turns nothing.
    Frame();
    EXPECT_EQ(rig.Control->RotateX(), yaw) << "each way counts once";
    // Ends this drag, so that only the controls of the fight's UI turn the camera from here on.
    rotate->IsDrag = false;

    const auto controls = application.Scenes().Create("GameUI")->AddComponent<FightUI>();
    controls->usePCInput = false;
    controls->cameraControl = rig.Control;
    // A frame passes between setting the controls up and dragging on their axes.
    Frame();
    controls->cameraAxes->OnBeginDrag();
    controls->cameraAxes->OnDrag({-10, 0});
    Frame();
    EXPECT_LT(rig.Control->RotateX(), yaw);
}

// Drags gather between two updates, and Update turns them into the value for one frame at a tenth
// of their length: {10, -20} becomes {1, -2}.
TEST(CameraAxesTest, TellTheWayOfTheLastFrame) {
    CameraAxes axes;
    // No drag has begun yet, so this way is ignored.
    axes.OnDrag({10, 0});
    axes.Update();
    EXPECT_EQ(axes.AxesValue(), Vector2());
    axes.OnBeginDrag();
    axes.OnDrag({10, -20});
    axes.Update();
    EXPECT_EQ(axes.AxesValue(), Vector2(1, -2));
    // Nothing was dragged since the last update, so the value falls back to zero.
    axes.Update();
    EXPECT_EQ(axes.AxesValue(), Vector2());
    axes.OnDrag({10, 0});
    axes.Update();
    // Clears the value at once, without waiting for an update.
    axes.OnEndDrag();
    EXPECT_EQ(axes.AxesValue(), Vector2());
}

}  // namespace
}  // namespace Fight

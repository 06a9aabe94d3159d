/*
 * Sends an object along the points of a CameraFlight and checks its place, its angles and
 * IsPlaying at chosen moments, then stops one flight early and destroys the flying object during
 * another.
 */
#include <gtest/gtest.h>

#include "platform/engine/Application.h"
#include "platform/engine/view/CameraFlight.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

TEST(CameraFlightTest, LeadsThroughAllPointsInTimeAndCanBeStopped) {
    Application application{{.show = [](const std::string&) {}}};
    const auto path = application.Scenes().Create("path"), camera = application.Scenes().Create("camera");
    path->Transform().SetPosition({0, 10, 0});
    const auto flight = path->AddComponent<CameraFlight>();
    // Places are relative to the path's object, so its height of 10 is added to each.
    flight->Points = {{{0, 0, 0}, {0, 0, 0}}, {{4, 0, 0}, {0, 90, 0}}, {{8, 0, 0}, {0, 180, 0}}};
    const auto place = [&] { return camera->Transform().Position(); };
    const auto frame = [&](std::chrono::milliseconds time) { application.Loop().Step(time); };

    flight->Play(*camera, 2);
    EXPECT_TRUE(flight->IsPlaying());
    // The first point is taken within Play, before any frame.
    EXPECT_EQ(place(), Vector3(0, 10, 0));
    frame(100ms);
    // At an even pace, 8 units in 2 s, X would already be 0.4.
    EXPECT_LT(place().X, 0.1f);  // the flight begins slowly
    frame(900ms);
    EXPECT_LT(Vector3::Distance(place(), {4, 10, 0}), 1e-3f);
    EXPECT_NEAR(camera->Transform().Angles().Y, 90, 0.1f);
    frame(1s);
    EXPECT_LT(Vector3::Distance(place(), {8, 10, 0}), 1e-3f);
    EXPECT_NEAR(camera->Transform().Angles().Y, 180, 0.1f);
    EXPECT_FALSE(flight->IsPlaying());

    flight->Play(*camera, 2);
    frame(1s);
    flight->Stop();
    frame(1s);
    EXPECT_LT(Vector3::Distance(place(), {4, 10, 0}), 1e-3f);
    flight->Play(*camera, 2);
    camera->Destroy();
    EXPECT_FALSE(flight->IsPlaying());
    // Steps once more to show that the ended flight does without its camera.
    frame(1s);
}

}  // namespace
}  // namespace Engine

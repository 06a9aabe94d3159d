/*
 * Checks that a Daylight changes the application's Surroundings while it is on, and that the
 * former values come back when it goes. The changes are read without stepping a frame, so they
 * must happen within the calls that switch or destroy the object.
 */
#include <gtest/gtest.h>

#include "platform/engine/Application.h"
#include "platform/engine/view/Daylight.h"

namespace Engine {
namespace {

TEST(DaylightTest, ShinesOnlyWhileItIsOn) {
    Application application;
    const Vector3 sun = application.Surroundings().Sun;
    const auto place = application.Scenes().Create("place");
    place->Transform().SetLocalRotation(Space::Euler({0, 180, 0}));
    place->AddComponent<Daylight>();
    const Vector3 turned = application.Surroundings().Sun;
    // Half a turn about the vertical axis reverses X and Z. Turning brings rounding, but the
    // values restored below must be exactly equal.
    EXPECT_NEAR(turned.X, -sun.X, 1e-5f);
    EXPECT_NEAR(turned.Z, -sun.Z, 1e-5f);

    place->SetActive(false);
    EXPECT_EQ(application.Surroundings().Sun, sun);
    place->SetActive(true);
    EXPECT_EQ(application.Surroundings().Sun, turned);
    place->Destroy();
    EXPECT_EQ(application.Surroundings().Sun, sun);
}

// The next course may appear before the old one is destroyed, or it may be destroyed first.
TEST(DaylightTest, TheLastOneThatCameShines) {
    for (const bool isOldGoneFirst : {true, false}) {
        Application application;
        const Colour noon = application.Surroundings().SkyTop, red(200, 0, 0, 255), blue(0, 0, 200, 255);
        const auto begin = [&](const Colour& sky) {
            const auto place = application.Scenes().Create("place");
            // Off while it is set up, so the daylight comes on with its own sky already in place.
            place->SetActive(false);
            place->AddComponent<Daylight>()->Light.SkyTop = sky;
            place->SetActive(true);
            return place;
        };
        const auto old = begin(red), next = begin(blue);
        EXPECT_EQ(application.Surroundings().SkyTop, blue);
        (isOldGoneFirst ? old : next)->Destroy();
        // If the newer one goes first, the older one, still on, shines again instead of the
        // default.
        EXPECT_EQ(application.Surroundings().SkyTop, isOldGoneFirst ? blue : red);
        (isOldGoneFirst ? next : old)->Destroy();
        EXPECT_EQ(application.Surroundings().SkyTop, noon);
    }
}

}  // namespace
}  // namespace Engine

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
    EXPECT_NEAR(turned.X, -sun.X, 1e-5f);
    EXPECT_NEAR(turned.Z, -sun.Z, 1e-5f);

    place->SetActive(false);
    EXPECT_EQ(application.Surroundings().Sun, sun);
    place->SetActive(true);
    EXPECT_EQ(application.Surroundings().Sun, turned);
    place->Destroy();
    EXPECT_EQ(application.Surroundings().Sun, sun);
}

}  // namespace
}  // namespace Engine

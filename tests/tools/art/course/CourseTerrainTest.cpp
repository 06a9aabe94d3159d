/*
 * Bakes a small course of boxes into a grid of surfaces and checks which boxes become ground: the
 * ones under the object named Land, apart from the one named Water.
 */
#include <gtest/gtest.h>

#include "platform/engine/Application.h"
#include "platform/engine/physics/Shapes.h"
#include "platform/engine/scene/Scenes.h"
#include "tools/art/course/CourseTerrain.h"

using Engine::GameObject;
using Engine::Vector3;

TEST(CourseTerrainTest, OnlyWhatStandsStillIsGround) {
    Engine::Application application{{.show = [](const std::string&) {}}};
    Engine::Scenes& scenes = application.Scenes();
    const auto course = scenes.Create("course");
    const auto land = scenes.Create("Land", *course);
    const auto add = [&](const char* name, GameObject& parent, const Vector3& place, const Vector3& size) {
        const auto box =
            Engine::Shapes::Create(scenes, name, Engine::Shapes::MakeCube(), Engine::Collider::Form::Box);
        box->Transform().SetParent(&parent);
        box->Transform().SetLocal(place, box->Transform().LocalRotation(), size);
    };
    add("floor", *land, {10, 0, 0}, {4, 1, 2});
    add("stone", *land, {11.5F, 1, 0.5F}, {1, 1, 1});
    add("Water", *land, {10, -3, 0}, {90, 1, 90});
    // The swing is above the floor but not under Land. If it were baked, the last surface of cell
    // 0, 0 would be at 5.5 instead of 0.5.
    add("swing", *course, {10, 5, 0}, {4, 1, 2});

    const auto data = Art::BakeCourse(*course, 1);
    // The floor spans x from 8 to 12 and z from -1 to 1, which makes 4 by 2 cells of size 1; Y of
    // the grid is z.
    EXPECT_EQ(data->MinX, 8);
    EXPECT_EQ(data->MinY, -1);
    ASSERT_EQ(data->XCount(), 4);
    ASSERT_EQ(data->YCount(), 2);
    const auto surface = [&](int x, int y) { return (*data->Grids)(x, y)->AsSpan().back().Upward; };
    EXPECT_EQ(surface(0, 0), 0.5F);
    EXPECT_EQ(surface(3, 1), 1.5F);

    land->SetName("Sea");
    EXPECT_THROW(Art::BakeCourse(*course, 1), std::exception);
}

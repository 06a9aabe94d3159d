/*
 * Checks what ClearSight does to the opacity of renderers that stand between a camera and a
 * runner. The fixture builds an empty course with both in place, and a test adds boxes or figures
 * and then lets time pass. ClearSight is updated by hand in steps of 1/60 s and the application's
 * loop is never stepped, so a change of opacity here comes from those updates or from the end of
 * ClearSight. Tests read the result from Opacity, or from PartOpacities where one mesh was joined
 * from several things.
 */
#include <gtest/gtest.h>

#include "app/battle/view/ClearSight.h"
#include "app/battle/view/EntityView.h"
#include "platform/engine/Application.h"
#include "tests/platform/render/Shapes.h"

namespace Fight {
namespace {

using namespace Engine;

constexpr float FrameTime = 1.0f / 60;

// A camera behind a runner who stands on 0.
class ClearSightTest : public testing::Test {
protected:
    // The first update runs before a test has added anything, so ClearSight already knows the
    // camera's place when the first box comes.
    ClearSightTest() {
        camera->Object().Transform().SetPosition({0, 3.7f, -6.2f});
        Frame();
    }
    // The box reaches half to each side of place: the ground with half height 1 at y -1 has its
    // top at 0, where the runner stands. Renderers that share a thing other than 0 are expected to
    // fade together, while those with 0 fade each alone.
    Handle<MeshRenderer> Add(const Vector3& half, const Vector3& place, std::uint32_t thing = 0) {
        const auto renderer = application.Scenes().Create("box", *course)->AddComponent<MeshRenderer>();
        renderer->Object().Transform().SetPosition(place);
        renderer->Mesh = Render::MakeBox(half, {255, 0, 0, 255});
        renderer->SetMaterials({std::make_shared<Material>()});
        renderer->Thing = thing;
        return renderer;
    }
    Handle<FigureRenderer> AddFigure(const Vector3& place) {
        const auto figure = application.Scenes().Create("figure", *course)->AddComponent<FigureRenderer>();
        figure->Object().Transform().SetPosition(place);
        figure->Object().AddComponent<EntityView>();
        figure->SetMaterials({std::make_shared<Material>()});
        return figure;
    }
    void Frame() { clearSight->Update(*camera, &*runner, FrameTime); }
    // Rounds up to whole frames, so 0.3 s is about 18 updates.
    void Pass(float seconds) {
        for (; seconds > 0; seconds -= FrameTime) Frame();
    }

    // The order of the members matters. The application must exist before objects are made in its
    // scenes, and ClearSight, declared last, is destroyed first, while the renderers it has faded
    // are still there.
    Application application;
    const Handle<GameObject> course = application.Scenes().Create("course");
    const Handle<GameObject> runner = application.Scenes().Create("runner", *course);
    const Handle<Camera> camera = application.Scenes().Create("camera")->AddComponent<Camera>();
    std::unique_ptr<ClearSight> clearSight = std::make_unique<ClearSight>();
};

TEST_F(ClearSightTest, OnlyWhatIsBetweenFadesAndComesBackSoftly) {
    // Near misses on each side: the wall spans z 0.5 to 0.9, just beyond the runner at 0, and the
    // one beside him begins at x 0.9.
    const std::vector others = {Add({9, 1, 9}, {0, -1, 0}),         // the ground below the runner
                                Add({3, 3, 0.2f}, {0, 2, 0.7f}),    // a wall before the runner
                                Add({0.3f, 3, 3}, {1.2f, 2, -3})};  // and one beside him
    // In the way: the line from the camera to a point 1 m up the runner is about 1.87 high at z
    // -2, and the box spans 1.5 to 2.5.
    const auto box = Add({0.5f, 0.5f, 0.5f}, {0, 2, -2});
    // The most that the opacity may change within one frame, in either direction.
    constexpr float softest = 0.22f;
    float last = 1;
    const auto pass = [&](float seconds) {
        for (; seconds > 0; seconds -= FrameTime) {
            Frame();
            EXPECT_LT(std::abs(std::exchange(last, box->Opacity) - box->Opacity), softest);
        }
    };
    pass(0.3f);
    EXPECT_LT(box->Opacity, 0.3f);
    for (const auto& other : others) EXPECT_EQ(other->Opacity, 1);

    // Now the box begins at x 3.5 and is out of the way. It has to stay faded for 0.3 s more, so
    // that something that comes and goes does not flicker, and must then return to exactly 1.
    box->Object().Transform().SetPosition({4, 2, -2});
    pass(0.3f);
    EXPECT_LT(box->Opacity, 0.3f) << "it may come again";
    pass(1);
    EXPECT_EQ(box->Opacity, 1);

    // No runner is watched any more.
    box->Object().Transform().SetPosition({0, 2, -2});
    Pass(0.3f);
    // No frame follows, so the destructor itself has to give the box its full opacity back.
    clearSight = nullptr;
    EXPECT_EQ(box->Opacity, 1);
}

TEST_F(ClearSightTest, WhatPassesQuicklyHasFadedInTime) {
    // The ball crosses at 9 m per second, which is 0.15 m in a frame. It covers the middle from x
    // 0.6 on but is checked from 0.9, two frames earlier, so the fading has to begin before it is
    // in the way.
    const auto ball = Add({0.6f, 0.6f, 0.6f}, {9, 1.6f, -1.5f});
    bool hasPassed = false;
    for (float x = 9; x > -9; x -= 9 * FrameTime) {
        ball->Object().Transform().SetPosition({x, 1.6f, -1.5f});
        Frame();
        if (std::abs(x) > 0.9f) continue;
        hasPassed = true;
        EXPECT_LT(ball->Opacity, 0.4f) << x;
    }
    // Without this the test would also pass if the loop never came near the middle.
    EXPECT_TRUE(hasPassed);
}

TEST_F(ClearSightTest, WhatCanHitHimIsNoGhostWhileItRests) {
    const auto beam = Add({0.5f, 0.5f, 0.5f}, {1, 2, -2}), tree = Add({0.5f, 0.5f, 0.5f}, {0, 2, -3});
    // The beam slides in at 3 m per second, 0.05 m a frame, while the tree never moves. What has
    // been seen moving has to stay more visible, at 0.35 instead of 0.2, even after it has rested
    // for a second.
    for (float x = 1; x > 0; x -= 3 * FrameTime) {
        beam->Object().Transform().SetPosition({x, 2, -2});
        Frame();
    }
    Pass(1);
    EXPECT_FLOAT_EQ(beam->Opacity, 0.35f);
    EXPECT_FLOAT_EQ(tree->Opacity, 0.2f);

    // The camera jumps back 3 m within one frame. Both boxes are still in the way, so neither may
    // start its fade anew or change its kind.
    camera->Object().Transform().SetPosition({0, 3.7f, -9.2f});
    Frame();
    EXPECT_FLOAT_EQ(beam->Opacity, 0.35f) << "after a cut";
    EXPECT_FLOAT_EQ(tree->Opacity, 0.2f);
}

// A mill is a house, sails and a foot that was joined with others.
TEST_F(ClearSightTest, ThingsFadeAsAWhole) {
    const auto house = Add({0.5f, 0.5f, 0.5f}, {0, 2, -2}, 7), sails = Add({1, 1, 0.1f}, {5, 2, -2}, 7);
    const auto other = Add({1, 1, 0.1f}, {5, 2, -2}, 8), joined = Add({1, 1, 1}, {});
    // This one mesh holds a foot for thing 7 and one for thing 8. ThingByThing keeps them apart,
    // so that PartOpacities has one value for each, in the order of the pieces.
    const std::vector<Mesh::Piece> pieces = {
        {.Source = joined->Mesh, .Place = Matrix::CreateTranslation(8, 0, 0), .Thing = 7},
        {.Source = joined->Mesh, .Place = Matrix::CreateTranslation(8, 0, 4), .Thing = 8}};
    joined->Mesh = Mesh::Join(pieces, Mesh::Joined::ThingByThing, Mesh::Places::Applied);
    Pass(0.3f);
    EXPECT_LT(house->Opacity, 0.3f);
    // The sails are 5 m to the side and hide nothing. They fade only because the house, which has
    // the same thing, is in the way.
    EXPECT_EQ(sails->Opacity, house->Opacity);
    EXPECT_EQ(joined->PartOpacities, (std::vector{house->Opacity, 1.0f}));
    EXPECT_EQ(other->Opacity, 1);
    // A joined mesh fades by its parts, and the opacity of the whole stays untouched.
    EXPECT_EQ(joined->Opacity, 1);

    // The runner stands on the mill's foot. The house fades, and the foot stays.
    runner->Transform().SetPosition({8, 1, 0});
    // Camera and house keep the offsets from the runner that they had at first, now counted from
    // {8, 1, 0}, so the house hides him as before.
    camera->Object().Transform().SetPosition({8, 4.7f, -6.2f});
    house->Object().Transform().SetPosition({8, 3, -2});
    Pass(1.5f);
    EXPECT_LT(house->Opacity, 0.3f);
    // Once he stands on a part of the thing, it no longer fades as a whole: only the house, which
    // is really in the way, does. The 1.5 s leave the sails time to come back.
    EXPECT_EQ(sails->Opacity, 1);
    EXPECT_EQ(joined->PartOpacities, (std::vector{1.0f, 1.0f}));
}

TEST_F(ClearSightTest, PeopleInHisWayFade) {
    // The third one hides nothing but is only 0.2 m in depth from the camera, and the last stands
    // beyond the runner, seen from there.
    const auto behind = AddFigure({0, 0, -1.2f}), beside = AddFigure({1.4f, 0, -1.2f}),
               close = AddFigure({0.8f, 2.5f, -6}), before = AddFigure({0, 0, 1});
    Pass(0.3f);
    EXPECT_LT(behind->Opacity, 0.3f) << "as in the rows before the start";
    EXPECT_EQ(beside->Opacity, 1);
    EXPECT_LT(close->Opacity, 0.3f) << "nobody wants to see him from the inside";
    EXPECT_EQ(before->Opacity, 1);
    // Written out because Frame leaves the last argument at its default. With 4, even a figure
    // beyond the runner has to fade.
    for (float time = 0; time < 0.3f; time += FrameTime) clearSight->Update(*camera, &*runner, FrameTime, 4);
    EXPECT_LT(before->Opacity, 0.3f) << "he is alone in the picture";
}

}  // namespace
}  // namespace Fight

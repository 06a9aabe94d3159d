/*
 * Loads built places from their bundles, copies them into the scenes of an Application and checks
 * the objects, positions and components at fixed paths. Renaming or moving one of these objects in
 * the art breaks the test as it would break code that finds them by the same path.
 */
#include <gtest/gtest.h>

#include "framework/core/stream/FileStream.h"
#include "framework/core/util/TextOrder.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/physics/Body.h"
#include "platform/engine/view/Camera.h"
#include "platform/engine/view/SceneText.h"

namespace Art {
namespace {

using namespace Engine;

// Tests that places have the objects that code looks for by name.
class PlacesTest : public testing::Test {
protected:
    std::shared_ptr<Bundle> LoadBundle(const std::string& name) {
        const auto bytes = Varnis::IO::ReadAllBytes("build/art/res/" + name + ".ab");
        const auto all = std::as_bytes(std::span(bytes));
        return application.Bundles().Load(ByteSource(std::vector<std::byte>(all.begin(), all.end())));
    }
    Handle<GameObject> Load(const std::string& name) {
        // Only the file name is in lower case; the template is looked up with its capitals.
        const auto bundle = LoadBundle("object/" + Varnis::ToLower(name));
        return application.Scenes().Copy(*bundle->Find<Template>(name)->Root());
    }

    Application application;
};

TEST_F(PlacesTest, TheLobbyLooksAtWhoStandsInIt) {
    const auto lobby = Load("Lobby");
    GameObject* const rig = lobby->Transform().Find("View/CameraRig");
    ASSERT_TRUE(rig);
    // An angle of 352.5 degrees is the same as a tilt of -7.5 degrees about the X axis.
    EXPECT_EQ(rig->Transform().LocalRotation(), Space::Euler({352.5f, 0, 0}));
    const auto camera = rig->FindComponent<Camera>();
    ASSERT_TRUE(camera);
    // The view must contain the feet and the highest hat of a figure in one and a half times its size.
    for (const float height : {0.0f, 3.15f}) {
        // In the viewport, 0.5 is the middle from left to right, so the figure at the origin must
        // stand in the centre. The greater height is 1.5 times 2.1, the tallest mesh that ArtTest
        // permits; a higher hat there needs a new limit here.
        const Vector3 seen = camera->WorldToViewport({0, height, 0});
        EXPECT_NEAR(seen.X, 0.5f, 0.01f);
        EXPECT_TRUE(seen.Y > 0.2f && seen.Y < 0.9f) << seen.Y;
    }
    EXPECT_GT(camera->Object().Transform().Position().Z, 5);
}

TEST_F(PlacesTest, ThePlanetTurnsBelowZero) {
    // The height is that of the root itself, not of an object inside the place.
    EXPECT_NEAR(Load("matchscene")->Transform().LocalPosition().Y, -9.75f, 0.001f);
}

TEST_F(PlacesTest, EverybodyHasAStandThatCanFall) {
    // Held until the end of the test, so that the font stays loaded while the text below is
    // measured.
    const auto font = LoadBundle("font/game");
    const auto place = Load("WeakOutScence");
    const Transform& parts = place->Transform().Find("MoveObj/Map_Move_Interactor")->Transform();
    // The 32 stands are direct children of StandPlane, and the search for bodies from there must
    // find the same number.
    EXPECT_EQ(parts.Find("StandPlane")->Transform().Children().size(), 32u);
    EXPECT_EQ(parts.Find("StandPlane")->FindComponents<Body>().size(), 32u);
    EXPECT_TRUE(parts.Find("RoleCollider")->GetComponent<Body>());
    EXPECT_TRUE(parts.Find("CameraPos"));
    const auto text = parts.Find("ui/countTxt")->GetComponent<SceneText>();
    ASSERT_TRUE(text);
    // The text is set here so that the width does not depend on what the template contains. It
    // exceeds 1 only if the text can really be laid out with its font.
    text->SetText("32/32");
    EXPECT_GT(text->PreferredWidth(), 1);
}

}  // namespace
}  // namespace Art

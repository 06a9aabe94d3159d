/*
 * Checks the clothes of the figures, from their text files to the finished meshes. The tests read
 * the real wardrobe and look at its variety, its weight from far away, the rims where parts meet,
 * and a whole figure joined into one mesh. The last one reads a tiny wardrobe from a temporary
 * folder, with one mistake at a time. Parts are looked up by name, so renaming one in the art
 * files means changing it here.
 */
#include <atomic>
#include <fstream>
#include <gtest/gtest.h>
#include <set>

#include "framework/core/base/Exceptions.h"
#include "framework/core/threading/ForEachAtOnce.h"
#include "platform/engine/Application.h"
#include "platform/engine/animation/Animator.h"
#include "platform/engine/view/Renderers.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tools/art/figures/Figures.h"
#include "tools/art/figures/Wardrobe.h"

namespace {

using namespace Art;

TEST(Wardrobe, EverybodyFindsClothes) {
    const Palette palette("art/palette.txt");
    const Wardrobe wardrobe("art/figures", palette);
    std::map<std::string, int> counts;
    for (const Wardrobe::Part& part : wardrobe.Parts()) ++counts[part.Slot];
    for (const std::string_view slot : {"Hair", "Head", "Body", "Lower"})
        EXPECT_GE(counts[std::string(slot)], 6) << slot;
    // A slot without any parts counts as 0 above, so it fails there like one with too few.
    EXPECT_GE(wardrobe.Outfits().size(), 8u);
}

// A race shows twenty figures, also on slow machines. These are the heaviest clothes for each slot. MakeMesh
// itself limits the details for near figures.
TEST(Wardrobe, WhateverIsWornTogetherIsLightFromFarAway) {
    const Palette palette("art/palette.txt");
    const Wardrobe wardrobe("art/figures", palette);
    // The first set has separate clothes, the second a whole outfit with what can be worn on the
    // head and back.
    for (const std::vector<std::string_view>& names :
         {std::vector<std::string_view>{"OrangePeel", "OwlPaint", "Portholes", "YarnBalls", "CakeDress",
                                        "WafflePants"},
          {"skeleton_SunshineSuit", "RobotBrows", "MarbleSpecs", "DragonFins"}}) {
        // Atomic because the meshes are made on several threads, which all add to this sum.
        std::atomic<std::size_t> far = 0;
        Varnis::ForEachAtOnce(names, [&](std::string_view name) {
            const Wardrobe::Part& part = *std::ranges::find(wardrobe.Parts(), name, &Wardrobe::Part::Name);
            // Three entries in Triangles make one triangle.
            far += wardrobe.MakeMesh(part, Detail::Far)->Triangles.size() / 3;
        });
        EXPECT_LE(far, 3500u) << names[0];
    }
}

// Whole outfits are drawn separately from the head, so bare hands would not get the colour of its skin.
TEST(Wardrobe, WholeOutfitsMoveByThemselvesAndLeaveNothingBare) {
    Engine::Application application{{}};
    const Palette palette("art/palette.txt");
    const Wardrobe wardrobe("art/figures", palette);
    // No controller is given, yet a whole outfit must still get an animator of its own.
    const FigureMaker maker(application.Scenes(), wardrobe, nullptr);
    int count = 0;
    for (const Wardrobe::Part& part : wardrobe.Parts()) {
        if (part.Slot != "Skeleton") continue;
        ++count;
        for (const Skin& skin : part.Shape.Skins) EXPECT_NE(skin.Coat.Look, Engine::Look::Skin) << part.Name;
        // The check of the skins is done for every outfit, but only the first one is made into an
        // object.
        if (count > 1) continue;
        const auto outfit = maker.MakePart(part, wardrobe.MakeMesh(part, Detail::Far));
        ASSERT_TRUE(outfit->GetComponent<Engine::Animator>());
        // An outfit moves by itself only if it has all bones of the skeleton, not just the ones it
        // covers.
        EXPECT_EQ(outfit->GetComponent<Engine::FigureRenderer>()->Bones.size(),
                  wardrobe.Skeleton().Bones().size());
    }
    EXPECT_GT(count, 0);
}

// Parts that end in the same points, and follow the same bones there, have no gap in any pose.
TEST(Wardrobe, PartsMeetInOneRim) {
    const Palette palette("art/palette.txt");
    const Wardrobe wardrobe("art/figures", palette);
    // A point of a rim with all that decides where it goes in a pose. Points are equal only if
    // place, bones and weights are exactly the same, since any difference could open a gap.
    struct Point {
        Vector3 Place;
        std::array<std::uint8_t, 4> Bones;
        std::array<std::uint8_t, 4> Weights;
        bool operator==(const Point&) const = default;
    };
    // Finds the points at exactly this height whose first weight is 128, in the order of the mesh.
    // Each point of the rim has two triangles, which is six entries: a rim of 12 points takes the
    // last 72.
    const auto rimOf = [&](std::string_view name, Detail detail, float height) {
        const auto part = std::ranges::find(wardrobe.Parts(), name, &Wardrobe::Part::Name);
        const auto mesh = wardrobe.MakeMesh(*part, detail);
        std::vector<Point> rim;
        for (const Engine::Vertex& vertex : mesh->Vertices)
            if (vertex.Place.Y == height && vertex.Weights[0] == 128)
                rim.push_back({vertex.Place, vertex.Bones, vertex.Weights});
        // The triangles of the rim, which are the last ones, must face outwards.
        for (std::size_t i = mesh->Triangles.size() - 6 * rim.size(); i < mesh->Triangles.size(); i += 3) {
            const auto at = [&](std::size_t n) { return mesh->Vertices[mesh->Triangles[i + n]]; };
            // The cross product gives the side that the triangle faces. If its corners were in the
            // opposite order, the product with the normal would be negative.
            const Vector3 across = Vector3::Cross(at(1).Place - at(0).Place, at(2).Place - at(0).Place);
            EXPECT_GT(Vector3::Dot(across, at(0).Normal), 0) << name;
        }
        return rim;
    };
    // The neck is at a height of 0.97 and the waist at 0.56. The rims are taken at high detail and
    // compared with those at low or far detail, so figures of different detail must fit as well.
    // The order of the points has to match too.
    const std::vector<Point> neck = rimOf("RoundEyes", Detail::High, 0.97f);
    const std::vector<Point> waist = rimOf("GoHoodie", Detail::High, 0.56f);
    EXPECT_EQ(neck.size(), 12u);
    EXPECT_EQ(waist.size(), 12u);
    for (const char* const body : {"GoHoodie", "RocketVest", "skeleton_FrogSuit"})
        EXPECT_EQ(rimOf(body, Detail::Low, 0.97f), neck) << body;
    for (const char* const lower : {"DenimShorts", "GearSkirt"})
        EXPECT_EQ(rimOf(lower, Detail::Far, 0.56f), waist) << lower;
}

TEST(Wardrobe, FigureIsDrawnAtOnceInItsOwnSkin) {
    Engine::Application application{{}};
    const Palette palette("art/palette.txt");
    const Wardrobe wardrobe("art/figures", palette);
    const auto dark = std::ranges::find(wardrobe.Parts(), "BigGrin", &Wardrobe::Part::Name);
    const auto hands = std::ranges::find(wardrobe.Parts(), "RedStripes", &Wardrobe::Part::Name);
    // Both parts must end up in one mesh, and bare skin in it must be SkinDeep, whichever part it
    // belongs to.
    const auto figure = FigureMaker(application.Scenes(), wardrobe, nullptr)
                            .MakeFigure({"Somebody", {&*hands, &*dark}}, Detail::Low);

    EXPECT_EQ(figure->Name(), "l_Somebody");
    const auto renderers = figure->FindComponents<Engine::FigureRenderer>(Engine::Search::Everything);
    // Stops the test here, since the lines below use the first renderer.
    ASSERT_EQ(renderers.size(), 1u);
    const Engine::Mesh& mesh = *renderers[0]->Mesh;
    mesh.Check();
    EXPECT_EQ(mesh.Parts.size(), 1u);
    EXPECT_EQ(mesh.BindPoses.size(), renderers[0]->Bones.size());
    ASSERT_TRUE(renderers[0]->FarMesh);
    renderers[0]->FarMesh->Check();
    // The far mesh is moved by the same bones, so it needs as many bind poses.
    EXPECT_EQ(renderers[0]->FarMesh->BindPoses.size(), mesh.BindPoses.size());
    std::set<std::string> names;
    figure->Visit(Engine::Search::Everything, [&](const GameObject& object) { names.insert(object.Name()); });
    // The figure has three objects besides its bones. A set keeps equal names once, so with 20
    // bones a repeated name would give 22 instead of 23. Clips find bones by name, so names must
    // be unique.
    EXPECT_EQ(names.size(), renderers[0]->Bones.size() + 3) << "two objects have the same name";

    const Engine::Colour skin = palette["SkinDeep"];
    int bare = 0;
    for (const Engine::Vertex& vertex : mesh.Vertices) {
        // The alpha of the accent holds the kind of look as a number.
        if (vertex.Accent.A != static_cast<int>(Engine::Look::Skin)) continue;
        ++bare;
        EXPECT_EQ(vertex.Colour.R, skin.R);
        EXPECT_EQ(vertex.Colour.B, skin.B);
    }
    // Without enough bare skin, the loop above would prove nothing.
    EXPECT_GT(bare, 100);
}

TEST(Wardrobe, MistakesAreFoundWithFileAndLine) {
    const TempFolder folder;
    std::filesystem::create_directories(folder / "parts");
    const auto write = [&](const char* name, const std::string& text) { folder.Write(name, text); };
    // A minimal wardrobe: one colour, three bones and no outfits. That is why "Moon" and "tail" in
    // the cases below are unknown.
    write("palette.txt", "Sun: FFE27A FFC93C E8920C\n");
    write("skeleton.txt", "chest: 0 0.6 0\n  head: 0 0.4 0\n    face: 1 0 0\n");
    write("outfits.txt", "");
    const Palette palette(folder / "palette.txt");
    const struct {
        const char* Text;  // the lines of a part
        int Line;
        const char* Reason;
    } cases[] = {
        {"  slot: Tail\n", 2, "slot"},
        {"  slot: Hair\n  paint: top\n    ball: head  0 0 0  1 1 1\n", 3, "colour \"top\""},
        {"  slot: Hair\n  colours: top Moon\n  paint: top\n    ball: head  0 0 0  1 1 1\n", 4, "Moon"},
        {"  slot: Hair\n  paint: Sun\n    ball: tail  0 0 0  1 1 1\n", 4, "bone"},
        {"  slot: Hair\n  paint: Sun\n    ball: head  0 0 0  1 1\n", 4, "ends before"},
        {"  slot: Hair\n  paint: Sun\n    ball: head  0 0 0  1 1 0\n", 4, "larger than 0"},
        {"  slot: Hair\n  paint: Sun\n    limb: head  0 0 0 1  0 0.5 0 0.1\n", 4, "within"},
        {"  slot: Hair\n  paint: Sun\n    cube: head  0 0 0  1 1 1\n", 4, "cube"},
        {"  slot: Hair\n  paint: Sun\n    cut ball: head  0 0 0  1 1 1\n", 3, "nothing"},
        {"  slot: Hair\n  use: Wig\n", 1, "uses itself"},
        {"  slot: Hair\n  use: Hat\n", 3, "Hat"},
        {"  slot: Body\n  paint: Sun\n    ball: chest  0 0.7 0  0.2 0.2 0.2\n", 1, "rim of the neck"},
        {"  slot: Body\n  paint: Sun\n    ball: chest  0 0.9 0  0.2 0.2 0.2\n", 1, "rim of the waist"},
    };
    for (const auto& [text, line, reason] : cases) {
        write("parts/hair.txt", std::string("Wig:\n") + text);
        try {
            const Wardrobe wardrobe(folder.Path(), palette);
            ADD_FAILURE() << text;
        } catch (const Varnis::FormatException& error) {
            const std::string what = error.what();
            EXPECT_NE(what.find("hair.txt:" + std::to_string(line) + ":"), std::string::npos) << what;
            EXPECT_NE(what.find(reason), std::string::npos) << what;
        }
    }
}

}  // namespace

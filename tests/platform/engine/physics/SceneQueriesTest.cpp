/*
 * Asks a scene what a ray or a moving box would hit and whether a small box of space is filled.
 * Objects are placed by the helpers of the fixture, a SceneQueries is made over the scenes with a
 * mask of layers, and its hits are turned into a line of names and heights to compare. Colliders
 * with a simple form and meshes with a MeshCollider are both covered. Meshes are hit from the
 * front unless HitsBackFaces is set, which Ask() does and some tests leave out on purpose.
 */
#include <gtest/gtest.h>

#include "platform/engine/Application.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/physics/MeshCollider.h"
#include "platform/engine/physics/SceneQueries.h"
#include "platform/engine/physics/Shapes.h"
#include "platform/engine/view/Renderers.h"

namespace Engine {
namespace {

class SceneQueriesTest : public testing::Test {
protected:
    Collider& Add(const char* name, const Vector3& place, const Vector3& size,
                  Collider::Form form = Collider::Form::Box) {
        const auto object = scenes.Create(name);
        object->Transform().SetPosition(place);
        const auto collider = object->AddComponent<Collider>();
        collider->Size = size;
        collider->Shape = form;
        return *collider;
    }
    // Adds a flat square of 2 × 2 m with texture coordinates.
    GameObject& AddSheet(const Vector3& place) {
        const auto object = scenes.Create("sheet");
        object->Transform().SetPosition(place);
        const auto mesh = std::make_shared<Mesh>();
        // Corners run from 0 to 1 in the texture and from -1 to 1 in space, so the texture
        // coordinate of a point is (place + 1) / 2. The order of the corners makes the sheet face
        // up; reversing it would turn the sheet over.
        for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
            Vertex& vertex = mesh->Vertices.emplace_back();
            vertex.Place = {corner.X * 2 - 1, 0, corner.Y * 2 - 1};
            vertex.Texture = corner;
        }
        mesh->Triangles = {0, 1, 2, 0, 2, 3};
        // The renderer holds the mesh; the collider is given none of its own.
        object->AddComponent<MeshRenderer>()->Mesh = mesh;
        object->AddComponent<MeshCollider>();
        return *object;
    }
    SceneQueries Ask(std::uint32_t layers = Layers::All) {
        SceneQueries queries(scenes, layers);
        queries.HitsBackFaces = true;
        return queries;
    }
    // Returns "name height " for each hit, from the lowest to the highest. Heights are in centimetres.
    static std::string Describe(std::vector<SceneQueries::Hit> hits) {
        // Sorted here, so the tests do not depend on the order in which the queries return their
        // hits.
        std::ranges::sort(hits, {}, [](const auto& hit) { return hit.Place.Y; });
        std::string text;
        for (const auto& hit : hits)
            text += hit.Object->Name() + " " + std::to_string(std::lround(hit.Place.Y * 100)) + " ";
        return text;
    }

    Application application{{.show = [](const std::string&) {}}};
    Scenes& scenes = application.Scenes();
};

TEST_F(SceneQueriesTest, RaysMeetEachObjectOnce) {
    Add("box", {0, 4, 0}, {2, 2, 2});
    Add("ball", {0, 10, 0}, {2, 2, 2}, Collider::Form::Ball);
    // The ray passes through the pond, but triggers are not hit. The object "hidden" fills the
    // same space as a plain collider and is left out by the mask instead.
    Add("pond", {0, 2, 0}, {9, 1, 9}).IsTrigger = true;
    Add("hidden", {0, 2, 0}, {9, 1, 9}).Object().SetLayer(Layers::Find("Ignore Raycast"));
    const GameObject& sheet = AddSheet({0, 1, 0});
    const SceneQueries scene = Ask(~Layers::MaskOf("Ignore Raycast"));
    EXPECT_EQ(Describe(scene.CastRay({0.1F, 50, 0.1F}, -Space::Up)), "sheet 100 box 500 ball 1098 ");
    EXPECT_EQ(Describe(scene.CastRay({0.1F, -50, 0.1F}, Space::Up)), "sheet 100 box 300 ball 902 ");
    // Starts at 7 m, below the ball, so what lies behind the start of the ray is not reported.
    EXPECT_EQ(Describe(scene.CastRay({0.1F, 7, 0.1F}, -Space::Up)), "sheet 100 box 500 ");
    // First on an edge, then just beside it.
    EXPECT_EQ(Describe(scene.CastRay({1, 6, 0}, -Space::Up)), "sheet 100 box 500 ");
    // The box and the sheet both end at X = 1. A ray on that edge still hits them, and one a
    // centimetre further out misses.
    EXPECT_EQ(Describe(scene.CastRay({1.01F, 6, 0}, -Space::Up)), "");
    // The ray starts below the box and meets the sheet alone. X = 0.5 gives (0.5 + 1) / 2 = 0.75
    // and Z = -0.5 gives 0.25.
    for (const SceneQueries::Hit& hit : scene.CastRay({0.5F, 2, -0.5F}, -Space::Up)) {
        EXPECT_EQ(hit.Object, &sheet);
        EXPECT_EQ(hit.Texture, Vector2(0.75F, 0.25F));
    }
}

TEST_F(SceneQueriesTest, MeshesCountWhileTheyHaveACollider) {
    const Handle<GameObject> sheet = AddSheet({0, 1, 0});
    const auto collider = sheet->GetComponent<MeshCollider>();
    // Moved after the mesh and its collider were set up, so the expected height of 200 shows that
    // the object's present position counts.
    sheet->Transform().SetPosition({0, 2, 0});
    // The sheet faces up, so it is not hit from below.
    SceneQueries scene(scenes, Layers::All);
    using Way = SceneQueries::Way;
    EXPECT_EQ(Describe(scene.CastRay({0, 9, 0}, -Space::Up)), "sheet 200 ");
    EXPECT_EQ(Describe(scene.CastRay({0, -9, 0}, Space::Up)), "");
    EXPECT_EQ(Describe(scene.CastBox({0, 9, 0}, Vector3(1), Way::Down)), "sheet 200 ");
    EXPECT_EQ(Describe(scene.CastBox({0, -9, 0}, Vector3(1), Way::Up)), "");
    // The flag may change between two questions to the same object, and it holds for rays and for
    // boxes.
    scene.HitsBackFaces = true;
    EXPECT_EQ(Describe(scene.CastRay({0, -9, 0}, Space::Up)), "sheet 200 ");
    EXPECT_EQ(Describe(scene.CastBox({0, -9, 0}, Vector3(1), Way::Up)), "sheet 200 ");

    collider->Remove();
    EXPECT_FALSE(sheet->GetComponent<MeshCollider>());
    EXPECT_EQ(Describe(Ask().CastRay({0, 9, 0}, -Space::Up)), "");
    // The renderer is the one component left, so a removed collider does not come back in a copy.
    EXPECT_EQ(scenes.Copy(*sheet)->Components().size(), 1U);
}

TEST_F(SceneQueriesTest, ShapesLieInTheirColliders) {
    for (const auto& [mesh, form] : {std::pair(Shapes::MakeCube(), Collider::Form::Box),
                                     std::pair(Shapes::MakeCylinder(), Collider::Form::Capsule)}) {
        mesh->Check();
        const Handle<GameObject> shape = Shapes::Create(scenes, "shape", mesh, form);
        // Taking the upper corner as half the size presumes that the mesh is centred on its
        // origin.
        const Vector3 half = mesh->Bounds.Max;
        EXPECT_EQ(shape->GetComponent<Collider>()->Size, half * 2);
        // With the simple collider off, the rays below can meet the mesh alone.
        shape->GetComponent<Collider>()->SetEnabled(false);
        shape->AddComponent<MeshCollider>();
        // Each side of the shape faces outwards, and its mesh is closed.
        const SceneQueries scene(scenes, Layers::All);
        for (const Vector3& axis : {Space::Right, Space::Up, Space::Forward}) {
            for (const Vector3& out : {axis, -axis}) {
                // The ray starts well outside and is shifted a little off the axis, so that it
                // does not run exactly through a line where triangles join. Back faces do not
                // count here: a side facing inwards would give no hit from outside, and the one
                // opposite may not add a second.
                const auto hits = scene.CastRay(out * 9 + Vector3(0.01F, 0.02F, 0.03F), -out);
                ASSERT_EQ(hits.size(), 1U);
                // The axis is not negated on the right, because half holds positive lengths while
                // the left side measures along the outward direction.
                EXPECT_NEAR(Vector3::Dot(hits[0].Place, out), Vector3::Dot(half, axis), 0.01F);
            }
        }
        // The small box touches no triangle, so it can be found filled just because the mesh
        // around it is closed.
        EXPECT_TRUE(scene.IsFilled({-0.1F, -0.1F, -0.1F, 0.1F, 0.1F, 0.1F}));
        // The next shape stands in the same place and would otherwise share its hits with this
        // one.
        shape->Destroy();
    }
}

TEST_F(SceneQueriesTest, BoxesTouchWhatRaysMiss) {
    Add("box", {2, 4, 0}, {2, 2, 2}).Object().Transform().SetRotation(Space::Euler({0, 0, 45}));
    AddSheet({0, 1, 0});
    const SceneQueries scene = Ask();
    using Way = SceneQueries::Way;
    // The box is turned, so the column first touches its edge at X = 2 - sqrt 2, 4 m high.
    EXPECT_EQ(Describe(scene.CastBox({0.5F, 50, 0}, Vector3(0.25F), Way::Down)), "sheet 100 box 416 ");
    // The column reaches X = 0.75, which is 0.164 past the edge of the turned box. Its faces slope
    // at 45 degrees, so the contact lies 0.164 above or below the middle at 4 m: 416 from above,
    // 384 from below.
    EXPECT_EQ(Describe(scene.CastBox({0.5F, -50, 0}, Vector3(0.25F), Way::Up)), "sheet 100 box 384 ");
    // The column ends exactly at X = -1, where the sheet begins. Unlike a ray on an edge, a box
    // needs a real overlap.
    EXPECT_EQ(Describe(scene.CastBox({-1.25F, 50, 0}, Vector3(0.25F), Way::Down)), "") << "only touches";
    // Starts between the ground and the sheet and moves down, away from the sheet.
    EXPECT_EQ(Describe(scene.CastBox({0, 0.5F, 0}, Vector3(0.25F), Way::Down)), "");
}

TEST_F(SceneQueriesTest, CollidersAndClosedMeshesAreSolid) {
    Add("box", {0, 5, 0}, {8, 8, 8});
    Add("capsule", {20, 5, 0}, {4, 8, 4}, Collider::Form::Capsule);
    AddSheet({40, 5, 0});
    const SceneQueries scene = Ask();
    const auto isFilled = [&](const Vector3& place) {
        // Tests a cube with sides of 0.5 m around the place.
        return scene.IsFilled({place - Vector3(0.25F), place + Vector3(0.25F)});
    };
    EXPECT_TRUE(isFilled({0, 5, 0}));
    EXPECT_TRUE(isFilled({3, 8, -3}));
    // The box ends at X = 4 and so does the cube, 4.25 - 0.25. At 4.2 they overlap by 0.05, which
    // is enough.
    EXPECT_FALSE(isFilled({4.25F, 5, 0})) << "only touches";
    EXPECT_TRUE(isFilled({4.2F, 5, 0}));
    EXPECT_TRUE(isFilled({20, 5, 0}));
    // The upper end of the capsule is a half ball of radius 2 around (20, 7). The cube's nearest
    // corner is 1.45 away in both directions, about 2.05 in all, so it is free although it lies
    // within the capsule's outer measures.
    EXPECT_FALSE(isFilled({21.7F, 8.7F, 0})) << "beside the round end";
    // The cube spans 4.85 to 5.35 and is cut by the sheet at 5. An open mesh fills just the places
    // it passes through.
    EXPECT_TRUE(isFilled({40, 5.1F, 0}));
    EXPECT_FALSE(isFilled({40, 4, 0})) << "nothing is below a sheet";
    // A mask without layers finds nothing, however large the space.
    EXPECT_FALSE(SceneQueries(scenes, 0).IsFilled({-9, -9, -9, 9, 9, 9}));
}

}  // namespace
}  // namespace Engine

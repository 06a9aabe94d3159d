/*
 * Builds small solids, turns them into triangle meshes and checks the meshes by geometry instead
 * of by stored results. A shape grows by chained calls: In begins a skin with its paint, and the
 * solids added after it belong to that skin. MakeMesh then gives vertices and a flat list of
 * indices, three to a triangle. Two helpers judge such a mesh as a whole, one by its volume and
 * one by pairing its edges, while the tests look at single vertices for place, normal, colour and
 * bones.
 */
#include <cmath>
#include <gtest/gtest.h>
#include <map>

#include "tools/art/solids/Mesher.h"

namespace {

using namespace Art;

const Paint Red{Engine::Colour::Of(0xFF0000)};
const Paint Blue{Engine::Colour::Of(0x0000FF), Engine::Colour::Of(0x00FF00), Engine::Look::Hoops};

// The volume of a closed surface whose triangles face outwards.
float VolumeOf(const Engine::Mesh& mesh) {
    // Adds up the tetrahedra between the origin and each triangle, with their signs. Parts that
    // lie outside the surface are counted once with plus and once with minus, so the origin may be
    // anywhere. The corners (1,0,0), (0,1,0), (0,0,1) give 1/6. Triangles that face inwards give a
    // negative volume, so the tests of volume also check the winding.
    float volume = 0;
    for (std::size_t i = 0; i < mesh.Triangles.size(); i += 3) {
        const auto corner = [&](std::size_t n) { return mesh.Vertices[mesh.Triangles[i + n]].Place; };
        volume += Vector3::Dot(corner(0), Vector3::Cross(corner(1), corner(2))) / 6;
    }
    return volume;
}

bool IsClosed(const Engine::Mesh& mesh) {
    // Counts how often an edge is walked from its smaller index to its larger one, minus the walks
    // back. Where two neighbours are wound alike they walk their common edge in opposite ways,
    // which gives 0. Vertices are compared by index and not by place, so a seam of doubled
    // vertices counts as open. A mesh without triangles counts as closed.
    std::map<std::pair<std::uint32_t, std::uint32_t>, int> edges;
    for (std::size_t i = 0; i < mesh.Triangles.size(); i += 3)
        for (std::size_t n = 0; n < 3; ++n) {
            const std::uint32_t from = mesh.Triangles[i + n], to = mesh.Triangles[i + (n + 1) % 3];
            // The triangle 0, 1, 2 adds 1 to the edges 0-1 and 1-2, and takes 1 from 0-2, since it
            // walks that one from 2 to 0.
            edges[std::minmax(from, to)] += from < to ? 1 : -1;
        }
    return std::all_of(edges.begin(), edges.end(), [](const auto& edge) { return edge.second == 0; });
}

TEST(Mesher, EachFormGetsItsClosedSurface) {
    const float pi = 3.14159265f;
    // A new shape for each case, so that the solids of one do not join the next.
    const auto one = [] { return Shape(0.04f).In(Red); };
    // The volumes come from formulas. The ball has 0.3 * 0.4 * 0.5 = 0.06 as the product of its
    // radii. The limb is a cylinder of length sqrt(2) with half a ball at each end. Disc and box
    // take half sizes, so the box has 1 * 0.4 * 0.6 = 0.24. In the last case the box reaches from
    // y = 0 to y = 2 and takes away the upper half of the ball.
    const struct {
        const char* Name;
        Shape Thing;
        float Volume;
    } cases[] = {
        {"ball", one().Ball({1, 2, 3}, {0.3f, 0.4f, 0.5f}, {20, 30, 40}), 4 * pi / 3 * 0.06f},
        {"limb", one().Limb({0, 0, 0}, 0.2f, {1, 1, 0}, 0.2f), pi * 0.04f * (std::sqrt(2.0f) + 0.8f / 3)},
        {"ring", one().Ring({0, 1, 0}, 0.5f, 0.1f, {1, 2, 3}), 2 * pi * pi * 0.5f * 0.01f},
        {"disc", one().Disc({0, 0, 0}, 0.5f, 0.2f, 0.001f, {0, 1, 1}), pi * 0.25f * 0.4f},
        {"box", one().Box({0, 0, 0}, {0.5f, 0.2f, 0.3f}, 0.001f, {0, 45, 0}), 0.24f},
        {"cut", one().Ball({0, 0, 0}, Vector3(0.5f)).Box({0, 1, 0}, {1, 1, 1}, 0.001f).Cut(),
         2 * pi / 3 * 0.125f},
    };
    for (const auto& [name, thing, volume] : cases) {
        SCOPED_TRACE(name);
        const auto mesh = MakeMesh(thing);
        mesh->Check();
        EXPECT_TRUE(IsClosed(*mesh));
        // Flat triangles cut the corners of a round surface, so the volume may be off by 3
        // percent. The vertices themselves must lie on the surface, which the loop below checks
        // more strictly.
        EXPECT_NEAR(VolumeOf(*mesh), volume, 0.03f * volume);
        for (const Engine::Vertex& vertex : mesh->Vertices) {
            EXPECT_LT(std::abs(thing.Skins[0].Distance(vertex.Place)), 0.002f);
            EXPECT_NEAR(vertex.Normal.Length(), 1, 1e-4f);
        }
    }
}

// For example in a star, whose middle is thicker than its points.
TEST(Mesher, SeamsMayGrowOverTheirSolids) {
    Shape star = Shape(0.033f).In(Red, 0.1f).Ball({0, 0, 0}, {0.2f, 0.2f, 0.16f});
    // Five points, a fifth of a full turn (about 1.26) apart. Sine for x and cosine for y let the
    // first one point straight up.
    for (const float angle : {0.0f, 1.26f, 2.51f, 3.77f, 5.03f})
        star.Limb({0, 0, 0}, 0.15f, Vector3(std::sin(angle), std::cos(angle), 0) * 0.45f, 0.05f);
    EXPECT_TRUE(IsClosed(*MakeMesh(star)));
}

TEST(Mesher, SlabHasItsSize) {
    const auto mesh = MakeMesh(Slab{{10, 1, 5}, 0.1f, Blue});
    mesh->Check();
    // The slab takes half sizes around the origin: 20 * 2 * 10 = 400.
    EXPECT_NEAR(VolumeOf(*mesh), 400, 1);
    EXPECT_NEAR(mesh->Bounds.Max.X, 10, 1e-4f);
    EXPECT_NEAR(mesh->Bounds.Min.Y, -1, 1e-4f);
}

TEST(Mesher, VerticesKnowPaintCornersAndBones) {
    Shape arm(0.04f);
    arm.In(Blue).Limb({0, 0, 0}, 0.2f, {0, 1, 0}, 0.2f).Limb({0, 1, 0}, 0.2f, {0, 2, 0}, 0.2f);
    // The two limbs meet at y = 1, and their different bones must blend there. The red ball sits
    // on the side of the lower limb, which makes a corner between two skins.
    arm.Skins[0].Solids[0].Bone = 3;
    arm.Skins[0].Solids[1].Bone = 5;
    arm.In(Red).Ball({0.2f, 0.3f, 0}, Vector3(0.15f));
    const auto mesh = MakeMesh(arm);

    int free = 0, inCorner = 255;
    for (const Engine::Vertex& vertex : mesh->Vertices) {
        // Skips the red ball. Blue has no red in it, so this tells the skins apart.
        if (vertex.Colour.R == 255) continue;
        EXPECT_EQ(vertex.Accent.G, 255);
        EXPECT_EQ(vertex.Accent.A, static_cast<int>(Engine::Look::Hoops));
        EXPECT_EQ(vertex.Weights[0] + vertex.Weights[1], 255);
        // Either slot may hold bone 3, so its weight is looked up. Far from the joint one bone
        // must have nearly all of the weight; between 0.7 and 1.3 the blend is free.
        const int lower = vertex.Bones[0] == 3 ? vertex.Weights[0] : vertex.Weights[1];
        if (vertex.Place.Y < 0.7f) EXPECT_GT(lower, 250);
        if (vertex.Place.Y > 1.3f) EXPECT_LT(lower, 5);
        // The alpha of the colour tells how open a place is: 255 must occur somewhere on the arm,
        // and less than 180 where the ball makes a corner.
        free = std::max<int>(free, vertex.Colour.A);
        inCorner = std::min<int>(inCorner, vertex.Colour.A);
    }
    EXPECT_EQ(free, 255);
    EXPECT_LT(inCorner, 180);
}

TEST(Mesher, LeavesOutWhatNobodySees) {
    Shape thing(0.04f);
    thing.In(Red).Ball({0, 0, 0}, Vector3(0.5f));
    const std::size_t outside = MakeMesh(thing)->Triangles.size();
    // This ball lies wholly inside the first one, so it must not add a single triangle.
    thing.In(Blue).Ball({0, 0, 0}, Vector3(0.3f));
    EXPECT_EQ(MakeMesh(thing)->Triangles.size(), outside);
}

// A triangle that lies on both sides of the line where two skins meet would make that line jagged.
TEST(Mesher, SkinsThatCrossAtAFlatAngleMeetInOneLine) {
    const auto head = [](Shape shape) { return shape.In(Red).Ball({0, 0, 0}, Vector3(0.4f)); };
    const auto cap = [](Shape shape) { return shape.In(Blue).Ball({0, 0.08f, 0}, Vector3(0.36f)); };
    // The cap rises 0.04 above the head, and its lower part is inside the head. The two surfaces
    // cross at y = 0.23.
    const Shape both = cap(head(Shape(0.04f))), below = head(Shape(0.04f));
    // The seam has to be clean in both ways of building it: with both skins in one shape, and with
    // the cap alone, made to fit a head that is passed as another shape.
    for (const auto& mesh : {MakeMesh(both, 0.002f), MakeMesh(cap(Shape(0.04f)), 0.002f, &below)}) {
        int seen = 0, hidden = 0;
        for (std::size_t i = 0; i < mesh->Triangles.size(); i += 3) {
            float lowest = 1, highest = -1;
            for (std::size_t n = 0; n < 3; ++n) {
                const Engine::Vertex& vertex = mesh->Vertices[mesh->Triangles[i + n]];
                // The distance to the other skin, for red vertices to the cap and for blue ones to
                // the head. It is positive outside.
                const float height = both.Skins[vertex.Colour.R ? 1 : 0].Distance(vertex.Place);
                lowest = std::min(lowest, height);
                highest = std::max(highest, height);
            }
            // A triangle must be outside the other skin or under it, give or take a little. One
            // with corners at -0.02 and 0.01 fails both conditions.
            EXPECT_TRUE(lowest > -0.001f || highest < 0.003f) << lowest << " to " << highest;
            ++(lowest > -0.001f ? seen : hidden);
        }
        // Both kinds must occur, or the check above would pass without having seen the seam.
        EXPECT_GT(seen, 50);
        EXPECT_GT(hidden, 10);
    }
}

TEST(Mesher, FlatSidesTakeFewTrianglesButKeepTheirKnobs) {
    Shape board(0.05f);
    board.In(Red).Box({0, 0, 0}, {0.7f, 0.2f, 0.7f}, 0.05f);
    EXPECT_LT(MakeMesh(board)->Triangles.size() / 3, 400u);  // the grid has 2,500
    // The knob rises 0.1 above the flat top at 0.2. Merging the flat triangles must not swallow
    // it.
    board.Ball({0.2f, 0.2f, 0.2f}, Vector3(0.1f));
    EXPECT_NEAR(MakeMesh(board)->Bounds.Max.Y, 0.3f, 0.01f);
}

TEST(Solids, MirroredOneIsAtTheOtherSide) {
    Shape shape(0.04f);
    shape.In(Red)
        .Limb({0.2f, 0, 0}, 0.1f, {0.5f, 1, 0.2f}, 0.05f)
        .Box({0.4f, 0, 0}, {0.3f, 0.1f, 0.2f}, 0.01f, {10, 20, 30});
    // The distance to a mirrored solid at a mirrored point must be the old one. The limb has two
    // different radii and the box is turned about three axes, so swapped ends or a wrongly turned
    // box would show.
    for (const Solid& solid : shape.Skins[0].Solids)
        for (const Vector3& point : {Vector3(0.7f, 0.3f, 0.1f), Vector3(0.1f, -0.4f, 0.6f)})
            EXPECT_NEAR(solid.Mirrored().Distance({-point.X, point.Y, point.Z}), solid.Distance(point),
                        1e-5f);
}

}  // namespace

#include "tools/art/course/Scenery.h"

#include <cmath>
#include <numbers>

#include "platform/engine/scene/Scenes.h"

namespace Art {

namespace {

// Throws the same numbers in every run.
class Dice {
public:
    // From 0 to `most`.
    float Roll(float most) {
        state_ = state_ * 1664525 + 1013904223;
        return static_cast<float>(state_ >> 8) / (1 << 24) * most;
    }

private:
    std::uint32_t state_ = 7;
};

// ---- three meshes for all trees

Shape Trunk(const Props& props) {
    Shape trunk(0.25f);
    trunk.In({props["Wood"]}, 0.1f).Limb({0, -0.3f, 0}, 0.3f, {0, 1.6f, 0}, 0.2f);
    return trunk;
}

Shape RoundTree(const Props& props) {
    Shape tree = Trunk(props);
    tree.In({props["Leaf"]}, 0.12f)
        .Ball({0, 2.6f, 0}, {1.25f, 1.15f, 1.25f})
        .Ball({0.75f, 2.1f, 0.3f}, Vector3(0.8f))
        .Ball({-0.7f, 2.2f, -0.2f}, Vector3(0.85f))
        .Ball({0.1f, 3.4f, 0.1f}, Vector3(0.8f));
    return tree;
}

Shape Fir(const Props& props) {
    Shape tree = Trunk(props);
    tree.In({props["Leaf"]}, 0.08f)
        .Limb({0, 1.5f, 0}, 1.15f, {0, 2.2f, 0}, 0.75f)
        .Limb({0, 2.5f, 0}, 0.9f, {0, 3.2f, 0}, 0.5f)
        .Limb({0, 3.4f, 0}, 0.62f, {0, 4.3f, 0}, 0.16f);
    return tree;
}

Shape Blossom(const Props& props) {
    Shape tree = Trunk(props);
    tree.In({props["Candy"]}, 0.12f)
        .Ball({0, 2.7f, 0}, {1.3f, 1.2f, 1.3f})
        .Ball({-0.7f, 2.2f, 0.3f}, Vector3(0.8f))
        .Ball({0.7f, 3.2f, 0}, Vector3(0.7f));
    return tree;
}

Shape Tree(const Props& props, int number) {
    if (number % 5 == 4) return Blossom(props);
    return number % 3 == 0 ? Fir(props) : RoundTree(props);
}

// ---- islands

Shape Hill(const Props& props) {
    Shape hill(0.8f);
    hill.In({props["LightLeaf"]}, 1).Ball({}, {10, 6, 9}).Ball({8, -1, 2}, {6, 4, 6});
    hill.In({props["Cream"]}, 0.8f)
        .Ball({1.5f, -0.2f, 0}, {13.5f, 1.5f, 11})
        .Ball({9, -0.2f, 2}, {8, 1.4f, 8});
    return hill;
}

// How far a thing of this kind may be from its true surface, in metres: nobody comes near.
constexpr float Slack = 0.03f;

void AddIsland(Props& props, GameObject& islands, const Vector3& place, float size, int number, Dice& dice) {
    props.Show(islands, Hill(props), {place, {0, dice.Roll(360), 0}, size}, Shadow::Falls, Slack);
    for (int i = 0; i < 4; ++i) {
        const float angle = dice.Roll(2 * std::numbers::pi_v<float>), outwards = dice.Roll(0.55f);
        // On the large ball of the hill, with its root in it.
        const Vector3 root(9 * outwards * std::cos(angle), 5.82f * std::sqrt(1 - outwards * outwards),
                           8 * outwards * std::sin(angle));
        const float turn = dice.Roll(360), height = 1.1f + dice.Roll(0.7f);
        props.Show(islands, Tree(props, number + i),
                   {place + root * size - Vector3(0, 0.1f, 0), {0, turn, 0}, height}, Shadow::Falls, Slack);
    }
}

void AddIslands(Props& props, GameObject& islands, const Site& site, std::vector<Vector4>& shores) {
    Dice dice;
    int number = 0;
    const float start = site.Centre().Z - site.Half().Z, end = site.Centre().Z + site.Half().Z;
    for (float z = start + 10; z < end + 60; z += 21)
        for (const float side : {-1.0f, 1.0f}) {
            const float away = site.Half().X + 20 + dice.Roll(26), size = 0.7f + dice.Roll(0.7f);
            const Vector3 place(site.Centre().X + side * away, site.WaterLevel() - 0.2f, z + dice.Roll(12));
            AddIsland(props, islands, place, size, number++, dice);
            shores.emplace_back(place.X, place.Z, -12 * size, 10 * size);
        }
}

// ---- clouds are solids like all else, with a flat bottom

Shape WideCloud(const Props& props) {
    Shape cloud(0.7f);
    cloud.In({props["LightCream"], props["LightCream"], Look::Cloud}, 1.2f)
        .Ball({0, 1, 0}, {4, 2.6f, 2.4f})
        .Ball({3.6f, 0.4f, 0}, {2.8f, 1.8f, 2})
        .Ball({-3.8f, 0.2f, 0}, {2.6f, 1.5f, 1.8f})
        .Box({0, -2.4f, 0}, {20, 2, 9}, 0.2f)
        .Cut();
    return cloud;
}

Shape HighCloud(const Props& props) {
    Shape cloud(0.7f);
    cloud.In({props["LightCream"], props["LightCream"], Look::Cloud}, 1.2f)
        .Ball({0, 1.2f, 0}, {3, 2.8f, 2.4f})
        .Ball({3, 0.8f, 0}, {2.4f, 2, 2})
        .Ball({-2.6f, 0.2f, 0}, {2.4f, 1.5f, 1.8f})
        .Ball({5.6f, 0.1f, 0}, {1.8f, 1.2f, 1.4f})
        .Box({0, -2.4f, 0}, {20, 2, 9}, 0.2f)
        .Cut();
    return cloud;
}

// Behind the end of the course, to which everybody runs.
void AddClouds(Props& props, GameObject& clouds, const Site& site) {
    const Shape wide = WideCloud(props), high = HighCloud(props);
    const Vector3 start(site.Centre().X, 0, site.Centre().Z - site.Half().Z);
    const auto add = [&](const Shape& cloud, const Vector3& place, float size) {
        props.Show(clouds, cloud, {start + place, {}, size}, Shadow::None, Slack);
    };
    add(high, {-150, 30, 230}, 3);
    add(wide, {-62, 62, 250}, 3.8f);
    add(high, {70, 50, 240}, 4.6f);
    add(wide, {165, 34, 270}, 3);
    add(high, {-5, 22, 260}, 3.8f);
    add(wide, {250, 70, 210}, 4.6f);
}

}  // namespace

void AddScenery(Props& props, GameObject& course, const Site& site, std::vector<Vector4>& shores) {
    AddIslands(props, *course.Home().Create("Islands", course), site, shores);
    AddClouds(props, *course.Home().Create("Clouds", course), site);
}

}  // namespace Art

#include "tools/art/course/Scenery.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/engine/scene/Scenes.h"
#include "tools/art/course/Dice.h"
#include "tools/art/course/Nature.h"

namespace Art {

namespace {

// ---- islands

// Metres by which triangles may miss the true surface. Nobody comes near.
constexpr float Slack = 0.03f;

void AddIsland(Props& props, GameObject& islands, const Vector3& place, float size, int number, bool hasSnow,
               Dice& dice) {
    props.Show(islands, Hill(props, hasSnow), {place, {0, dice.Roll(360), 0}, size}, Shadow::Falls, Slack);
    for (int i = 0; i < 4; ++i) {
        const float angle = dice.Roll(2 * std::numbers::pi_v<float>), outwards = dice.Roll(0.55f);
        // The tree stands on the large ball of the hill, with its root in it.
        const Vector3 root(9 * outwards * std::cos(angle), 5.82f * std::sqrt(1 - outwards * outwards),
                           8 * outwards * std::sin(angle));
        const float turn = dice.Roll(360), height = 1.1f + dice.Roll(0.7f);
        props.Show(islands, hasSnow ? SnowyFir(props) : Tree(props, number + i),
                   {place + root * size - Vector3(0, 0.1f, 0), {0, turn, 0}, height}, Shadow::Falls, Slack);
    }
}

void AddIslands(Props& props, GameObject& islands, const Site& site, bool hasSnow,
                std::vector<Vector4>& shores) {
    Dice dice;
    int number = 0;
    const float start = site.Centre().Z - site.Half().Z, end = site.Centre().Z + site.Half().Z;
    for (float z = start + 10; z < end + 60; z += 21)
        for (const float side : {-1.0f, 1.0f}) {
            const float away = 23 + dice.Roll(26), size = 0.7f + dice.Roll(0.7f);
            const Site::Span span = site.SpanAt(z + 6);
            const Vector3 place(side < 0 ? span.Left - away : span.Right + away, site.WaterLevel() - 0.2f,
                                z + dice.Roll(12));
            AddIsland(props, islands, place, size, number++, hasSnow, dice);
            shores.emplace_back(place.X, place.Z, -12 * size, 10 * size);
        }
}

// ---- a sea of clouds

Shape Heap(const Props& props) {
    Shape heap(0.6f);
    heap.In({props["LightCream"], props["LightCream"], Look::Cloud}, 0.6f)
        .Ball({0, 0.6f, 0}, {4.2f, 3.1f, 3.8f})
        .Ball({4, 0, 1}, {3.2f, 2.4f, 3})
        .Ball({-3.8f, 0.2f, -1.2f}, {3.3f, 2.6f, 3})
        .Ball({1.3f, -0.2f, -3.6f}, {3, 2, 2.8f})
        .Ball({-1.5f, -0.2f, 3.7f}, {3, 2.1f, 2.7f})
        .Ball({6.9f, -0.7f, -0.4f}, {2, 1.5f, 2})
        .Ball({-6.8f, -0.6f, 0.8f}, {2.2f, 1.6f, 2});
    return heap;
}

// Clouds in place of the sea, lower than all ground. Players who fall vanish in them.
void AddCloudSea(Props& props, GameObject& clouds, const Site& site) {
    Dice dice;
    const Shape heap = Heap(props);
    const float start = site.Centre().Z - site.Half().Z - 40, end = site.Centre().Z + site.Half().Z + 130;
    float apart = 12;
    for (float away = 0; away < 170; away += apart, apart *= 1.25f)
        for (const float side : {-1.0f, 1.0f}) {
            if (away == 0 && side > 0) continue;
            for (float z = start + dice.Roll(apart); z < end; z += apart * (0.9f + dice.Roll(0.5f))) {
                const float size = apart / 12 * (0.8f + dice.Roll(0.5f));
                Vector3 place(site.Centre().X + side * away + dice.Roll(5), site.WaterLevel() - 1.3f * size,
                              z);
                // Clouds lie below any ground from which somebody could touch them. A ball as wide as the
                // heap, with its top at the same height, stands for the heap here.
                constexpr float wide = 8, high = 3.7f;
                while (site.IsWithinReach(place + Vector3(0, (high - wide) * size, 0), wide * size))
                    place.Y -= 0.25f;
                props.Show(clouds, heap, {place, {0, dice.Roll(360), 0}, size}, Shadow::None, 0.1f);
            }
        }
}

// ---- clouds

// Clouds ahead, on both sides of what stands behind the end of the course.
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
    add(wide, {250, 70, 210}, 4.6f);
}

}  // namespace

void AddScenery(Props& props, GameObject& course, const Site& site, const Scene& scene,
                std::vector<Vector4>& shores) {
    GameObject& islands = *course.Home().Create("Islands", course);
    if (scene.IsInClouds)
        AddCloudSea(props, islands, site);
    else
        AddIslands(props, islands, site, scene.HasSnow, shores);
    AddClouds(props, *course.Home().Create("Clouds", course), site);
}

}  // namespace Art

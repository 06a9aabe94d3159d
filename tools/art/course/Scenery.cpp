#include "tools/art/course/Scenery.h"

#include <cmath>
#include <numbers>

#include "platform/engine/scene/Scenes.h"
#include "tools/art/course/Nature.h"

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

// ---- islands

// How far a thing of this kind may be from its true surface, in metres: nobody comes near.
constexpr float Slack = 0.03f;

void AddIsland(Props& props, GameObject& islands, const Vector3& place, float size, int number, bool hasSnow,
               Dice& dice) {
    props.Show(islands, Hill(props, hasSnow), {place, {0, dice.Roll(360), 0}, size}, Shadow::Falls, Slack);
    for (int i = 0; i < 4; ++i) {
        const float angle = dice.Roll(2 * std::numbers::pi_v<float>), outwards = dice.Roll(0.55f);
        // On the large ball of the hill, with its root in it.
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
            const float away = site.Half().X + 20 + dice.Roll(26), size = 0.7f + dice.Roll(0.7f);
            const Vector3 place(site.Centre().X + side * away, site.WaterLevel() - 0.2f, z + dice.Roll(12));
            AddIsland(props, islands, place, size, number++, hasSnow, dice);
            shores.emplace_back(place.X, place.Z, -12 * size, 10 * size);
        }
}

// ---- clouds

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

void AddScenery(Props& props, GameObject& course, const Site& site, bool hasSnow,
                std::vector<Vector4>& shores) {
    AddIslands(props, *course.Home().Create("Islands", course), site, hasSnow, shores);
    AddClouds(props, *course.Home().Create("Clouds", course), site);
}

}  // namespace Art

/*
 * Builds the castle and the gate from simple solids, grouped by paint, and fixes them to the props
 * at the given stand. Each function fills a main shape first and then a second one for a part with
 * finer detail: the slide, or the chequered squares.
 */
#include "tools/art/places/Castle.h"

#include <cmath>

namespace Art {

namespace {

constexpr float Slack = 0.02f;

}  // namespace

void AddCastle(Props& props, const Stand& place) {
    Shape castle(0.16f);
    // Both towers start half a metre below the stand, so that sloping ground leaves no gap.
    castle.In({props["Candy"]}, 0.1f)
        .Limb({0, -0.5f, 0}, 1.5f, {0, 5.2f, 0}, 1.35f)
        .Limb({2.3f, -0.5f, 1}, 1.1f, {2.3f, 2.9f, 1}, 1);
    castle.In({props["LightCandy"]}, 0.05f)
        .Ring({0, 5.6f, 0}, 1.4f, 0.3f)
        .Ring({2.3f, 3.2f, 1}, 1.05f, 0.24f)
        .Ring({0, 0.3f, 0}, 1.5f, 0.24f);
    castle.In({props["Grape"]}, 0.12f)
        .Limb({0, 6.2f, 0}, 1.75f, {0, 9.2f, 0}, 0.12f)
        .Limb({2.3f, 3.7f, 1}, 1.3f, {2.3f, 5.9f, 1}, 0.1f);
    castle.In({props["Sun"]}).Ball({0, 9.5f, 0}, Vector3(0.3f)).Ball({2.3f, 6.1f, 1}, Vector3(0.22f));
    castle.In({props["DarkCandy"]}, 0.1f)
        .Ball({-0.1f, 3.8f, -1.25f}, {0.42f, 0.6f, 0.3f})
        .Ball({2.2f, 1.9f, 0.05f}, {0.3f, 0.42f, 0.2f});
    castle.In({props["DarkWood"]}, 0.1f).Ball({-0.1f, 0.5f, -1.3f}, {0.62f, 1.2f, 0.35f});
    props.Fix(castle, place, Shadow::Falls, Slack);
    std::vector<Vector3> way;
    for (int i = 0; i <= 12; ++i) {
        // `slow` eases from 0 to 1, so the slide is flat at both ends: its height is 4 at t = 0,
        // 2.05 at 0.5 and 0.1 at 1.
        const float t = static_cast<float>(i) / 12, slow = t * t * (3 - 2 * t);
        way.emplace_back(1.2f + 4.8f * t, 3.9f * (1 - slow) + 0.1f, -1 - 1.6f * std::sin(t * 3.1f));
    }
    Shape slide(0.12f);
    slide.In({props["Sun"]}, 0.1f).Tube(way, 0.5f);
    // The same path, raised by 0.5, cuts a channel that is open at the top. Its floor lies 0.08
    // above the old middle line.
    for (Vector3& point : way) point = point + Vector3(0, 0.5f, 0);
    slide.Tube(way, 0.42f).Cut();
    props.Fix(slide, place, Shadow::Falls, Slack);
}

void AddGate(Props& props, const Stand& place) {
    Shape gate(0.12f);
    gate.In({props["Coral"]}, 0.1f)
        .Limb({-2.2f, -0.6f, 0}, 0.34f, {-2.2f, 3.4f, 0}, 0.3f)
        .Limb({2.2f, -0.6f, 0}, 0.34f, {2.2f, 3.4f, 0}, 0.3f);
    gate.In({props["Sky"]}, 0.1f).Box({0, 3.7f, 0}, {3, 0.85f, 0.34f}, 0.3f);
    gate.In({props["Sun"]}).Ball({-2.95f, 4.8f, 0}, Vector3(0.3f)).Ball({2.95f, 4.8f, 0}, Vector3(0.3f));
    props.Fix(gate, place, Shadow::Falls, Slack);
    Shape squares(0.1f);
    squares.In({props["LightCream"]}, 0.01f);
    for (int row = 0; row < 2; ++row)
        for (int column = 0; column < 5; ++column) {
            // The second row is shifted by one square of 0.5: the first starts at -2.25, the
            // second at -1.75. Gaps are as wide as squares, which makes the chequers.
            const float x = -2.25f + static_cast<float>(2 * column + row) * 0.5f;
            squares.Box({x, 3.45f + 0.5f * static_cast<float>(row), 0}, {0.25f, 0.25f, 0.4f}, 0.03f);
        }
    props.Fix(squares, place, Shadow::None, 0.004f);
}

}  // namespace Art

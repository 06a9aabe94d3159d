#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "framework/uikit/nodes/Node.h"

namespace Quen {

// A finger that moves sideways on `node` calls `turn` with the angle in degrees, to turn a figure for
// example:
//
//     TurnByFinger(Part("btn_rotate"), [this](float degrees) {
//         Figure(Part<Kui::Graph>("role")).RotationModelY(degrees);
//     });
inline void TurnByFinger(const Kui::Ref<Kui::Node>& node, std::function<void(float)> turn) {
    using Event = Kui::Ref<Kui::EventContext>;
    constexpr float kDegreesPerUnit = -0.2f;
    const auto last = std::make_shared<float>(0.0f);
    node->On(Kui::Events::TouchBegin).Add([last](const Event& touch) { *last = touch->Touch().Place.X; });
    node->On(Kui::Events::TouchMove).Add([last, turn = std::move(turn)](const Event& touch) {
        const float place = touch->Touch().Place.X;
        turn((place - std::exchange(*last, place)) * kDegreesPerUnit);
    });
}

}  // namespace Quen

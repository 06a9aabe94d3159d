#pragma once

#include <functional>
#include <map>
#include <memory>
#include <utility>

#include "framework/uikit/nodes/Node.h"

namespace Quen {

// Each finger that moves sideways on `node` calls `turn` with the angle in degrees, to turn a figure for
// example:
//
//     TurnByFinger(Part("btn_rotate"), [this](float degrees) {
//         Figure(Part<Kui::Graph>("role")).RotationModelY(degrees);
//     });
inline void TurnByFinger(const Kui::Ref<Kui::Node>& node, std::function<void(float)> turn) {
    using Event = Kui::Ref<Kui::EventContext>;
    constexpr float kDegreesPerUnit = -0.2f;
    const auto places = std::make_shared<std::map<std::int64_t, float>>();
    node->On(Kui::Events::TouchBegin).Add([places](const Event& event) {
        const Kui::Touch& touch = event->Touch();
        (*places)[touch.Finger] = touch.Place.X;
    });
    node->On(Kui::Events::TouchMove).Add([places, turn = std::move(turn)](const Event& event) {
        const Kui::Touch& touch = event->Touch();
        turn((touch.Place.X - std::exchange((*places)[touch.Finger], touch.Place.X)) * kDegreesPerUnit);
    });
}

}  // namespace Quen

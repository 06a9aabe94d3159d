/*
 * Shows moving obstacles by reading their components at each update; only a new stone is announced
 * by an event. The last sine and the last active state are kept so that a change is acted on once,
 * not in every frame.
 */
#include "app/battle/view/Movers.h"

#include <cmath>

#include "platform/lockstep/numbers/FixedMath.h"

namespace Fight {

using namespace Simulation;

void EntityComponentItemMove::OnUpdate() {
    const ItemMove* const move = Find<ItemMove>();
    // Hum is told false as well when the component is missing.
    Hum(move && move->isPlaying);
}

void ScaleFish::OnUpdate() {
    const ItemMove* const move = Find<ItemMove>();
    if (!move) return;
    const Engine::Vector3 way = Object().Transform().Position() - ToVector(move->startPosition);
    const auto along = [](float axis, float stretched, float otherwise) {
        return axis != 0 ? stretched : otherwise;
    };
    // The scale is worked out afresh from the way, so nothing adds up over the frames. An axis of
    // 0 keeps its first scale; along Z, a way of 6 gives 3.
    Object().Transform().SetLocalScale({along(axis_.X, startScale_.X + way.X * 0.5f, startScale_.X),
                                        along(axis_.Y, way.Y * 0.5f, startScale_.Y),
                                        along(axis_.Z, way.Z * 0.5f, startScale_.Z)});
}

void EntityComponentItemPendulum::OnUpdate() {
    constexpr float end = 0.9f;
    const ItemPendulum* const pendulum = Find<ItemPendulum>();
    if (!pendulum) return;
    const float s = Lockstep::FixedMath::Sin(pendulum->runTime * pendulum->speed).ToFloat();
    const float side = std::copysign(1.0f, s);
    // Multiplying by side makes both ends alike. Up to 0.9 the effect is armed; beyond that it
    // plays at the first value that falls back: after 0.95 and 0.99, 0.98 plays it. Then it waits
    // for the next swing through the middle.
    if (s * side <= end) {
        canPlayAudio_ = true;
    } else if (canPlayAudio_ && s * side < lastSinValue_ * side) {
        PlayEffect(Show().Effect, Object().Transform().Position());
        canPlayAudio_ = false;
    }
    lastSinValue_ = s;
}

void EntityComponentItemRollStone::OnCreated() {
    Listen<&EntityComponentItemRollStone::OnBirth, EventItemRollStoneBirthEvent>(*this);
}

void EntityComponentItemRollStone::OnBirth(EventItemRollStoneBirthEvent& event) {
    if (!IsMe(event.entity)) return;
    PlayEffect(Show().Effect, Object().Transform().Position());
}

void EntityComponentItemParent::OnUpdate() {
    // The verified frame is used so that a wrong prediction does not make the children flicker.
    const Frame* const frame = FightBase::VerifiedFrame();
    const auto* const parent = frame ? frame->TryGet<ItemParent>(Entity()) : nullptr;
    if (!parent || parent->active == lastActive_) return;
    lastActive_ = parent->active;
    for (Engine::GameObject* const child : Object().Transform().Children()) child->SetActive(lastActive_);
}

}  // namespace Fight

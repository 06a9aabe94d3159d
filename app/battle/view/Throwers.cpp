#include "app/battle/view/Throwers.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/scene/Scenes.h"

namespace Fight {

using namespace Simulation;

namespace {

constexpr float SquashSeconds = 0.4f;
constexpr float DeepestSquash = 0.35f;  // the share of its height that the object loses
constexpr float SquashTurns = 12;       // radians of the wobble that follows
constexpr float SameAgain = 0.5f;       // seconds until a throw of the same player is shown again

float FrameSeconds(const Engine::Component& component) {
    return static_cast<float>(component.Object().Home().Loop().FrameSeconds());
}

}  // namespace

void Thrower::OnUpdate() {
    const float seconds = FrameSeconds(*this);
    if (cd > 0) cd -= seconds;
    if (squashLeft_ <= 0) return;
    squashLeft_ = std::max(squashLeft_ - seconds, 0.0f);
    const float share = squashLeft_ / SquashSeconds;
    SetSquash(DeepestSquash * share * std::cos((1 - share) * SquashTurns));
}

void Thrower::Squash() {
    if (squashLeft_ <= 0) squashLeft_ = SquashSeconds;
}

void Thrower::SetSquash(float depth) {
    Object().Transform().SetLocalScale({1 + depth / 3, 1 - depth, 1 + depth / 3});
}

void EntityComponentbounce::OnCreated() {
    Listen<&EntityComponentbounce::OnBounce, EventBounceEvent>(*this);
}

void EntityComponentbounce::OnUpdate() {
    Thrower::OnUpdate();
    if (thrown_.empty()) return;
    const float seconds = FrameSeconds(*this);
    for (Thrown& one : thrown_) one.Left -= seconds;
    std::erase_if(thrown_, [](const Thrown& one) { return one.Left <= 0; });
}

void EntityComponentbounce::OnBounce(EventBounceEvent& event) {
    if (!IsMe(event.entity) || cd > 0 ||
        std::ranges::find(thrown_, event.otherEntity, &Thrown::Entity) != thrown_.end())
        return;
    thrown_.push_back({event.otherEntity, SameAgain});
    cd = cdMax;
    PlayEffect(Show().Effect, ToVector(event.contactPoint));
    Squash();
}

void EntityComponentItemTrampoline::OnCreated() {
    Listen<&EntityComponentItemTrampoline::OnTrampoline, EventTrampolineEvent>(*this);
}

void EntityComponentItemTrampoline::OnTrampoline(EventTrampolineEvent& event) {
    if (!IsMe(event.entity) || cd > 0) return;
    cd = cdMax;
    Squash();
    PlayEffect(Show().Effect, ToVector(event.contactPoint),
               [own = Engine::Handle<Engine::GameObject>(Object())](FightEffect& effect) {
                   if (own) effect.Object().Transform().SetParent(&*own);
               });
}

}  // namespace Fight

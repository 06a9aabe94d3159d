/*
 * Lends out copies of effects and takes them back when they have played. An idle copy of the same
 * name is preferred; otherwise one is copied or loaded, and Welcome makes room for its return.
 * PlayAt gives PlayOnce a callback that brings the copy back; until then the copy is in no list.
 */
#include "app/battle/view/FightEffectCtrl.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/view/FightAudioCtrl.h"
#include "platform/engine/Application.h"

namespace Fight {

using Engine::GameObject;
using Engine::Handle;
using Engine::Vector3;

FightEffectCtrl* FightEffectCtrl::Inst() {
    const auto& all = Engine::Application::Current().Scenes().FindComponents<FightEffectCtrl>();
    return all.empty() ? nullptr : static_cast<FightEffectCtrl*>(all.back());
}

Handle<FightEffect> FightEffectCtrl::TakeIdle(const std::string& name, GameObject& parent) {
    std::vector<Handle<FightEffect>>& idle = effectDic_[name];
    while (!idle.empty()) {
        const Handle<FightEffect> effect = std::move(idle.back());
        idle.pop_back();
        // The handle of a destroyed effect is null; it is dropped, and the next one is tried.
        if (!effect) continue;
        Place(*effect, parent);
        return effect;
    }
    return nullptr;
}

// Places a new effect, and reserves room for its return.
void FightEffectCtrl::Welcome(FightEffect& effect, GameObject& parent) {
    std::vector<Handle<FightEffect>>& idle = effectDic_[effect.GetName()];
    // The capacity grows by at least one for each new effect, so push_back in RecycalEffect needs
    // no new memory when the copies return.
    idle.reserve(idle.capacity() + 1);
    Place(effect, parent);
}

void FightEffectCtrl::Place(FightEffect& effect, GameObject& parent) {
    effect.home_ = *this;
    Engine::Transform& place = effect.Object().Transform();
    place.SetParent(&parent, Engine::Stays::PlaceBelowParent);
    place.SetLocal({}, Engine::Quaternion::Identity, Vector3(1));
}

Handle<FightEffect> FightEffectCtrl::GetCopyEffect(const FightEffect& effect, GameObject& parent) {
    const std::string name = effect.GetName();
    if (name.empty()) return nullptr;
    if (const auto idle = TakeIdle(name, parent)) return idle;
    const auto copy = Object().Home().Copy(*effect.Effect());
    // The name is the key of the pool: RecycalEffect files the copy under it, and TakeIdle looks
    // there.
    copy->SetName(name);
    const auto made = FightEffect::CreatDynamic(copy);
    made->RefreshDelay(effect.delay_);
    Welcome(*made, parent);
    return made;
}

// This component or the parent may be gone when loading ends, so both are held as handles and
// checked first. The callback must not be empty.
void FightEffectCtrl::Load(const SkillEffectSet& set, GameObject& parent,
                           std::function<void(FightEffect&)> callback) {
    FightBase::Inst()->Resource().LoadEffect(
        set.Path, set.Name,
        [self = Handle<FightEffectCtrl>(*this), set, parent = Handle<GameObject>(parent),
         callback = std::move(callback)](const ObjectHandle& loaded) {
            if (!self || !parent || !loaded) return;
            const auto copy = self->Object().Home().Copy(*loaded);
            copy->SetName(set.Name);
            const auto made = FightEffect::CreatDynamic(copy);
            made->RefreshDelay(set.delty);
            self->Welcome(*made, *parent);
            callback(*made);
        });
}

void FightEffectCtrl::PlayAt(FightEffect& effect, const Vector3& position) {
    // This has to follow Place, which puts the effect at the origin of its parent.
    effect.Object().Transform().SetPosition(position);
    effect.PlayOnce([&effect] {
        if (effect.home_) effect.home_->RecycalEffect(effect);
    });
}

Handle<FightEffect> FightEffectCtrl::PlayCopyEffectOnce(const FightEffect& effect, const Vector3& position) {
    const auto copy = GetCopyEffect(effect, Object());
    if (copy) PlayAt(*copy, position);
    return copy;
}

void FightEffectCtrl::PlayCopyEffectOnce(const SkillEffectSet& set, const Vector3& position,
                                         std::function<void(FightEffect&)> callback) {
    // The sound does not wait for the effect to load, and a set without an effect name is only
    // heard.
    if (FightAudioCtrl* const sounds = FightAudioCtrl::Inst()) sounds->PlayAt(set.Sound, position);
    if (set.Name.empty()) return;
    // A plain `this` is enough: an idle copy calls back at once, and Load checks its handle to
    // this component before it calls.
    GetCopyEffect(set, Object(), [this, position, callback = std::move(callback)](FightEffect& effect) {
        PlayAt(effect, position);
        if (callback) callback(effect);
    });
}

// Call this once for each loan: a second entry would lend the same effect to two users.
void FightEffectCtrl::RecycalEffect(FightEffect& effect) {
    effect.Object().Transform().SetParent(&Object());
    effectDic_[effect.GetName()].push_back(effect);
}

}  // namespace Fight

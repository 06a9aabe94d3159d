/*
 * Loads an effect into a graph and starts or stops it together with its sounds and particles.
 * LoadEffect, Play and Stop all record whether the effect should run, and once loading ends
 * ShowWish follows the latest record. A Stop during loading therefore holds even if the load was
 * asked to start the effect.
 */
#include "app/ui/widgets/CommonEffect.h"

#include <memory>

#include "app/core/Log.h"
#include "app/core/figures/ModelManager.h"
#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/sound/AudioSource.h"

namespace Quen {

using Varnis::Task;

void CommonEffect::Constructed() {
    effectGraph_ = Child<Kui::Graph>("effectGraph");
}

Task<CommonEffect::ObjectHandle> CommonEffect::LoadEffect(std::string effectName, bool defaultActive) {
    if (!effectGraph_) co_return nullptr;
    isWished_ = defaultActive;
    if (effectName == effectName_) {
        ShowWish();
        co_return effect_.Shown();
    }
    // Set before the wait, so that a second call with this name starts no second load, and a
    // failed load can tell whether a later call has asked for another effect.
    effectName_ = effectName;
    // The component may be destroyed while the effect loads.
    const std::weak_ptr<Node> self = weak_from_this();
    // "vfx/ui/shop/shine" splits into "vfx/ui/shop/" and "shine". Without a slash, rfind gives
    // npos, and adding 1 wraps to 0: the folder is empty and the whole text is the name.
    const std::size_t name = effectName.rfind('/') + 1;
    try {
        const ObjectHandle object = co_await effect_.Show(
            effectGraph_,
            ModelManager::Instance().LoadEffect(effectName.substr(0, name), effectName.substr(name)));
        // The members may be gone after the wait, so `self` is checked before they are touched.
        if (object && !self.expired()) ShowWish();
        co_return object;
    } catch (const std::exception& error) {
        Log().Error("The effect " + effectName + " is left out", error);
        // So that the next call tries again.
        if (!self.expired() && effectName_ == effectName) effectName_.clear();
    }
    co_return nullptr;
}

void CommonEffect::ShowWish() {
    if (isWished_)
        Play();
    else
        Stop();
}

void CommonEffect::Play() {
    isWished_ = true;
    const ObjectHandle& object = effect_.Shown();
    if (!object) return;
    // Switching off first makes the next line a real change for an effect that is already active.
    object->SetActive(false);
    object->SetActive(true);
    for (const auto& sound : object->FindComponents<Engine::AudioSource>()) {
        sound->Stop();
        sound->Play();
    }
    for (const auto& particles : object->FindComponents<Engine::ParticleSystem>()) {
        particles->Stop(Engine::ParticleSystem::Living::Go);
        particles->Play();
    }
}

void CommonEffect::Stop() {
    isWished_ = false;
    if (effect_.Shown()) effect_.Shown()->SetActive(false);
}

void CommonEffect::Unload() {
    effect_.Stop();
    // With the name kept, LoadEffect would take the removed effect for the current one and not
    // load it again.
    effectName_.clear();
}

void CommonEffect::Disposing() {
    Unload();
    Component::Disposing();
}

}  // namespace Quen

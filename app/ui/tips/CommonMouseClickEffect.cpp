#include "app/ui/tips/CommonMouseClickEffect.h"

#include <algorithm>
#include <memory>

#include "app/core/AudioMixerManager.h"
#include "app/core/Log.h"
#include "app/core/figures/ModelManager.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Engine::ParticleSystem;

namespace {

// The name that decides about the sound. A touch hits a picture inside a button, so the button's name is
// taken. Buttons that stay selected after a tap (ButtonMode::Choice) sound like tabs.
std::string NameOfTouched(const Kui::Ref<Kui::Node>& touched) {
    for (Kui::Ref<Kui::Node> node = touched; node; node = node->Parent())
        if (const auto button = node.As<Kui::Button>())
            return button->Mode() == Kui::ButtonMode::Choice ? "btn_tab" : button->Name();
    return touched->Name();
}

}  // namespace

void CommonMouseClickEffect::Constructed() {
    audio_ = SceneObject()->AddComponent<Engine::AudioSource>();
    static_cast<void>(Load());
}

Varnis::Task<> CommonMouseClickEffect::Load() {
    const std::shared_ptr<Node> self = shared_from_this();
    try {
        const auto object =
            co_await effect_.Show(Child<Kui::Graph>("effectGraph"),
                                  ModelManager::Instance().LoadEffect("vfx/tongyong/点击/", "点击"));
        if (!object) co_return;
        object->Transform().SetLocalPosition({});
        particles_ = object->FindComponents<ParticleSystem>();
        SetEffectActive(false);
    } catch (const std::exception& error) {
        Log().Error("Touches stay without an effect", error);
    }
}

void CommonMouseClickEffect::Play(const Varnis::Geometry::Vector3& place) {
    if (Stage() == nullptr) return;
    Kui::Root& root = *Stage();
    const Kui::Vector2 pixel(place.X, root.ToScreen(root.Size()).Y - place.Y);
    if (const Kui::Ref<Node> touched = root.NodeAt(pixel))
        AudioMixerManager::Instance().SwitchBtnMusic(NameOfTouched(touched), audio_);
    if (!effect_.Shown()) return;
    isPlaying_ = true;
    SetEffectActive(true);
    SetPosition(Parent()->FromScreen(pixel));
    for (const auto& particles : particles_) {
        // Particles of the last touch would move to the new place.
        particles->Stop(ParticleSystem::Living::Go);
        particles->Play();
    }
}

void CommonMouseClickEffect::Stop() {
    if (!effect_.Shown()) return;
    for (const auto& particles : particles_) particles->Stop();
    isPlaying_ = false;
    SetEffectActive(false);
}

void CommonMouseClickEffect::SetEffectActive(bool isActive) const {
    if (effect_.Shown()->IsActive() != isActive) effect_.Shown()->SetActive(isActive);
}

float CommonMouseClickEffect::ParticleSystemLength() const {
    float length = 0;
    for (const auto& particles : particles_) {
        if (!particles->Emits) continue;
        const float lifetime = particles->Lifetime.Most;
        length = std::max(
            length, particles->Delay.Most +
                        (particles->Rate.Most > 0 ? std::max(particles->Duration, lifetime) : lifetime));
    }
    return length;
}

}  // namespace Quen

#include "app/battle/view/FightAudioCtrl.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/sound/AudioListener.h"

namespace Fight {

using Engine::AudioSource;
using Engine::GameObject;

FightAudioCtrl* FightAudioCtrl::Inst() {
    const auto& all = Engine::Application::Current().Scenes().FindComponents<FightAudioCtrl>();
    return all.empty() ? nullptr : static_cast<FightAudioCtrl*>(all.back());
}

void FightAudioCtrl::OnCreated() {
    const FightBase* const fight = FightBase::Inst();
    if (fight && fight->fightConfig) maxDistance = fight->fightConfig->audio3DMaxDistance;
}

bool FightAudioCtrl::IsInEarshot(GameObject& object) {
    // The youngest one hears.
    const auto& listeners = Object().Home().FindComponents<Engine::AudioListener>();
    const auto ears = std::find_if(listeners.rbegin(), listeners.rend(),
                                   [](const Engine::Component* listener) { return listener->IsOn(); });
    return ears != listeners.rend() && Engine::Vector3::Distance((*ears)->Object().Transform().Position(),
                                                                 object.Transform().Position()) < maxDistance;
}

void FightAudioCtrl::PlayAudio_3D(const std::string& audioName, GameObject& parent, bool loop, float volume,
                                  std::function<void(AudioSource&)> callback) {
    FightBase* const fight = FightBase::Inst();
    if (audioName.empty() || !fight || fight->Audio().Silence()) return;
    if (!loop && !IsInEarshot(parent)) return;
    const auto known = audioClipDic_.find(audioName);
    if (known != audioClipDic_.end()) return Play(known->second, parent, loop, volume, callback);
    fight->Resource().LoadAudioClip(
        "Level", audioName,
        [self = Engine::Handle<FightAudioCtrl>(*this), audioName, place = Engine::Handle<GameObject>(parent),
         loop, volume, callback = std::move(callback)](const Clip& clip) {
            if (!self || !clip) return;
            self->audioClipDic_.emplace(audioName, clip);
            if (place) self->Play(clip, *place, loop, volume, callback);
        });
}

void FightAudioCtrl::Play(const Clip& clip, GameObject& parent, bool loop, float volume,
                          const std::function<void(AudioSource&)>& callback) {
    AudioSource& source = FindSource();
    source.Object().Transform().SetParent(&parent, Engine::Stays::PlaceBelowParent);
    source.Object().Transform().SetLocalPosition({});
    source.Loops = loop;
    const float loudness = FightBase::Inst()->Audio().Volume * volume;
    if (loop) {
        source.Clip = clip;
        source.Volume = loudness;
        source.Play();
    } else {
        source.PlayOnce(clip, loudness);
    }
    if (callback) callback(source);
}

AudioSource& FightAudioCtrl::FindSource() {
    // Some went with the things that they were on.
    std::erase(audioSources_3d_, nullptr);
    for (const auto& source : audioSources_3d_)
        if (source->IsOn() && !source->IsPlaying() && !source->Loops) return *source;
    const auto made = Object().Home().Create("AudioSource", Object())->AddComponent<AudioSource>();
    made->Group = Sound::Group::Effects;
    made->IsPlaced = true;
    made->SilentDistance = maxDistance;
    audioSources_3d_.push_back(made);
    return *made;
}

void FightAudioCtrl::ResetAudioSource(AudioSource& source) {
    source.Stop();
    source.Clip = nullptr;
    source.Volume = 1;
    source.Loops = false;
    source.Object().Transform().SetParent(&Object());
}

}  // namespace Fight

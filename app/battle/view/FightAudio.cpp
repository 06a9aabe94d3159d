/*
 * Plays one sound from its object through FightAudioCtrl: a single sound is handed over and
 * forgotten, while a loop borrows a source and holds its handle.
 */
#include "app/battle/view/FightAudio.h"

#include "app/battle/view/FightAudioCtrl.h"

namespace Fight {

Engine::Handle<FightAudio> FightAudio::AddLoop(Engine::GameObject& object, const SoundSet& sound) {
    const auto made = object.AddComponent<FightAudio>();
    made->audioName = sound.audioName;
    made->volume = sound.volume;
    made->loop = true;
    return made;
}

void FightAudio::OnStart() {
    if (isAutoPlay) Play();
}

void FightAudio::Play() {
    FightAudioCtrl* const sounds = FightAudioCtrl::Inst();
    if (!sounds) return;
    if (!loop) return void(sounds->PlayAudio_3D(audioName, Object(), false, volume));
    // Far from the listener the loop gives its source back for other sounds. A later call within
    // earshot borrows one again.
    if (!sounds->IsInEarshot(Object())) return GiveBack();
    if (!audioSource_)
        audioSource_ = sounds->PlayAudio_3D(audioName, Object(), true, volume);
    else if (!audioSource_->IsPlaying())
        audioSource_->Play();
}

void FightAudio::Stop() {
    if (audioSource_ && audioSource_->IsPlaying()) audioSource_->Stop();
}

void FightAudio::GiveBack() {
    FightAudioCtrl* const sounds = FightAudioCtrl::Inst();
    // When the object is destroyed the controller may already be gone; then only the handle is
    // dropped.
    if (audioSource_ && sounds) sounds->ResetAudioSource(*audioSource_);
    audioSource_ = nullptr;
}

}  // namespace Fight

#include "app/battle/view/FightAudio.h"

#include "app/battle/view/FightAudioCtrl.h"

namespace Fight {

void FightAudio::OnStart() {
    if (isAutoPlay) Play();
}

void FightAudio::Play() {
    FightAudioCtrl* const sounds = FightAudioCtrl::Inst();
    if (!sounds) return;
    if (!loop) return sounds->PlayAudio_3D(audioName, Object(), false, volume);
    isPlaying_ = true;
    if (!sounds->IsInEarshot(Object())) return GiveBack();
    if (audioSource_) {
        if (!audioSource_->IsPlaying()) audioSource_->Play();
        return;
    }
    if (isLoadingSource_) return;
    isLoadingSource_ = true;
    sounds->PlayAudio_3D(audioName, Object(), true, volume,
                         [self = Engine::Handle<FightAudio>(*this)](Engine::AudioSource& source) {
                             if (!self) return FightAudioCtrl::Inst()->ResetAudioSource(source);
                             self->isLoadingSource_ = false;
                             self->audioSource_ = source;
                             if (!self->isPlaying_) source.Stop();
                         });
}

void FightAudio::Stop() {
    isPlaying_ = false;
    if (audioSource_ && audioSource_->IsPlaying()) audioSource_->Stop();
}

void FightAudio::GiveBack() {
    FightAudioCtrl* const sounds = FightAudioCtrl::Inst();
    if (audioSource_ && sounds) sounds->ResetAudioSource(*audioSource_);
    audioSource_ = nullptr;
}

void FightAudioPrototype::Initialize(Engine::GameObject& object) {
    if (audioName.empty()) return;
    fightAudio = object.AddComponent<FightAudio>();
    fightAudio->audioName = audioName;
    fightAudio->loop = loop;
    fightAudio->volume = volume;
}

void FightAudioPrototype::Play() {
    if (fightAudio) fightAudio->Play();
}

void FightAudioPrototype::Stop() {
    if (fightAudio) fightAudio->Stop();
}

}  // namespace Fight

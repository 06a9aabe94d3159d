#include "app/core/AudioMixerManager.h"

#include <algorithm>
#include <array>
#include <utility>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/figures/ModelManager.h"
#include "framework/core/await/Awaiter.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::SettingTypeEnum;
using Sound::Group;
using Sound::Mixer;

namespace {

// Values of AudioConfig::AudioType; all others are effects.
constexpr std::int32_t kMusic = 1;
constexpr std::int32_t kSpeech = 3;
// The value of AudioConfig::Type for the sound of a result.
constexpr std::int32_t kResult = 1;

AudioMixerManager::AudioConfig RowOf(std::string_view name) {
    return GameDataManager::Instance().UIAudioTemplateDic.Get(std::string(name));
}

}  // namespace

void AudioMixerManager::OnCreated() {
    for (Source* const source : {&bgmAudio_, &effectAudio_, &speechAudio_})
        *source = Object().AddComponent<Engine::AudioSource>();
    Engine::Application::Current().Sounds().Mixer().SetVolume(Group::Master, 0);
    SetBGMVolume(GameGlobal::SettingOf(SettingTypeEnum::BackgroundMusic));
    SetEffectVolume(GameGlobal::SettingOf(SettingTypeEnum::SoundEffect));
}

// Lowers the music by 6 dB while a result sounds, and raises it again, each within a fifth of a second.
void AudioMixerManager::OnUpdate() {
    constexpr float kLow = 0.5F, kSpeed = (1 - kLow) / 0.2F;
    const float wanted = isResult_ && effectAudio_->IsPlaying() ? kLow : 1;
    const float step = kSpeed * static_cast<float>(Object().Home().Loop().FrameSeconds());
    bgmAudio_->Volume += std::clamp(wanted - bgmAudio_->Volume, -step, step);
}

void AudioMixerManager::SetVolume(Group group, float value) {
    Engine::Application::Current().Sounds().Mixer().SetVolume(
        group, Mixer::kSilence * (1 - std::clamp(value, 0.0f, 1.0f)));
}

void AudioMixerManager::SwitchBGM(std::string_view uiTag) {
    const AudioConfig row = RowOf(uiTag);
    if (row == nullptr || row->AudioName.IsNullOrEmpty() || row->AudioName == nowMusicName_) return;
    if (row->AudioType != kMusic) return BindAudioConfig(row);
    nowMusicName_ = std::string(row->AudioName);
    formerMusic_ = std::exchange(music_, row);
    BindAudioConfig(row);
}

void AudioMixerManager::LeaveBGM(std::string_view uiTag) {
    if (music_ != nullptr && music_->UIName == uiTag && formerMusic_ != nullptr)
        SwitchBGM(std::string(formerMusic_->UIName));
}

void AudioMixerManager::SwitchBtnMusic(std::string_view btnName, const Source& audioSource) {
    if (!audioSource) return;
    const AudioConfig own = RowOf(btnName);
    BindAudioConfig(own != nullptr ? own : RowOf("btn_common"), audioSource);
}

void AudioMixerManager::PlayActiveEffectAudio(std::string_view audioName) {
    PlayAudio(RowOf(audioName));
}

void AudioMixerManager::Prepare(std::string_view audioName) {
    if (const AudioConfig row = RowOf(audioName)) static_cast<void>(Load(row));
}

Varnis::Task<> AudioMixerManager::Load(AudioConfig audioConfig) {
    try {
        co_await ModelManager::Instance().LoadAudio(std::string(audioConfig->AudioPath),
                                                    std::string(audioConfig->AudioName));
    } catch (const std::exception& error) {
        Log().Error("A sound cannot be prepared", error);
    }
}

void AudioMixerManager::PlayAudio(std::int32_t audioConfigID) {
    PlayAudio(GameDataManager::Instance().AudioConfigTemplate.Get(audioConfigID));
}

void AudioMixerManager::PlayAudio(const AudioConfig& audioConfig) {
    BindAudioConfig(audioConfig);
}

void AudioMixerManager::StopAndClearEffectAudio() {
    effectAudio_->Stop();
    effectAudio_->Clip = nullptr;
}

void AudioMixerManager::BindAudioConfig(const AudioConfig& audioConfig, const Source& audioSource) {
    if (audioConfig == nullptr) return;
    const std::int32_t type = audioConfig->AudioType;
    static_cast<void>(Play(audioConfig, audioSource       ? audioSource
                                        : type == kMusic  ? bgmAudio_
                                        : type == kSpeech ? speechAudio_
                                                          : effectAudio_));
}

Varnis::Task<> AudioMixerManager::Play(AudioConfig audioConfig, Source source) {
    constexpr std::array groups = {Group::Master, Group::Music, Group::Effects};
    const Engine::Handle<AudioMixerManager> self = *this;
    const int music = source == bgmAudio_ ? ++lastMusic_ : 0;
    source->Group = groups[static_cast<std::size_t>(std::clamp(audioConfig->AudioType, 0, 2))];
    source->Loops = audioConfig->isLoop == 1;
    try {
        const std::string path(audioConfig->AudioPath), name(audioConfig->AudioName);
        const auto clip = co_await (music != 0 ? ModelManager::LoadMusic(path, name)
                                               : ModelManager::Instance().LoadAudio(path, name));
        if (audioConfig->Delay > 0) {
            using namespace Global::Common::CoroutineAwaiter;
            co_await Awaiter::RealtimeDelay(static_cast<float>(audioConfig->Delay));
        }
        if (!self || !source || (music != 0 && music != lastMusic_)) co_return;
        if (source == effectAudio_) {
            const bool isResult = audioConfig->Type == kResult;
            // Other effects, such as coins, sound beside a result and do not cut it off.
            if (!isResult && isResult_ && source->IsPlaying()) co_return source->PlayOnce(clip);
            isResult_ = isResult;
        }
        source->Clip = clip;
        source->Play();
    } catch (const std::exception& error) {
        Log().Error("A sound is left out", error);
    }
}

}  // namespace Quen

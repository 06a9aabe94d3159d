#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "client/modules/LocalRecords.schema.h"
#include "framework/core/threading/Task.h"
#include "platform/engine/scene/SceneSingleton.h"
#include "platform/engine/sound/AudioSource.h"
#include "tables/sheets/SettingRows.schema.h"

namespace Quen {

// The sounds of windows: music, the clicks of buttons, effects and voices, from the rows of the table
// AudioConfig. For a sound that is missing, the log gets an error and nothing is played.
//
//     AudioMixerManager::Instance().SwitchBGM("HUD");
class AudioMixerManager final : public Global::Common::SceneSingleton<AudioMixerManager> {
public:
    static constexpr std::string_view kFullTypeName = "Quen.Common.AudioMixerManager";
    using SceneSingleton::SceneSingleton;

    using AudioConfig = Varnis::Ref<Kavra::Data::Table::Data::AudioConfig>;
    using Source = Engine::Handle<Engine::AudioSource>;

    // From 0 to 1.
    void SetBGMVolume(float volume) { SetVolume(Sound::Group::Music, volume); }
    void SetEffectVolume(float volume) { SetVolume(Sound::Group::Effects, volume); }

    // Plays the music of a window by its tag, or the sound that it makes when it opens. The present music
    // goes on if the window has no music, or the same.
    void SwitchBGM(std::string_view uiTag);
    // Call it when a display closes that is no window, such as the loading display. The music before it comes
    // back, unless another one plays by now.
    void LeaveBGM(std::string_view uiTag);
    // Plays the click of a button. Most buttons share one.
    void SwitchBtnMusic(std::string_view btnName, const Source& audioSource);
    // Plays a sound by the name of its row. While a result sounds, the music is quieter.
    void PlayActiveEffectAudio(std::string_view audioName);
    // Loads a sound, so that it can be played at once later.
    void Prepare(std::string_view audioName);
    void PlayAudio(std::int32_t audioConfigID);
    void PlayAudio(const AudioConfig& audioConfig);
    void StopAndClearEffectAudio();

    // Plays the sound of a row, by `audioSource` or else by the source for its type. If several pieces of
    // music are loading, only the last one is played.
    void BindAudioConfig(const AudioConfig& audioConfig, const Source& audioSource = nullptr);

private:
    void OnCreated() override;
    void OnUpdate() override;

    static void SetVolume(Sound::Group group, float value);
    Varnis::Task<> Play(AudioConfig audioConfig, Source source);
    static Varnis::Task<> Load(AudioConfig audioConfig);

    Source bgmAudio_;
    Source effectAudio_;
    Source speechAudio_;
    std::string nowMusicName_;
    AudioConfig music_;
    AudioConfig formerMusic_;
    int lastMusic_ = 0;
    bool isResult_ = false;  // whether effectAudio_ plays the sound of a result
};

}  // namespace Quen

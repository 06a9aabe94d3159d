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

// The sounds of windows: music, the clicks of buttons, effects and voices, as the rows of AudioConfig tell
// them. One that is missing is an error in the log, and everything goes on without it.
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

    // The music of a window, by its tag, or what sounds once when it shows. A window without music keeps that
    // of the one before, and the same music goes on.
    void SwitchBGM(std::string_view uiTag);
    // What has no window below it is over, as a loading display: the music before it comes back, unless there
    // is another one by now.
    void LeaveBGM(std::string_view uiTag);
    // The click of a button; most share one.
    void SwitchBtnMusic(std::string_view btnName, const Source& audioSource);
    // By the name of its row. While a result sounds, the music gives way.
    void PlayActiveEffectAudio(std::string_view audioName);
    // Loads it, so that it sounds at once when it is wanted.
    void Prepare(std::string_view audioName);
    void PlayAudio(std::int32_t audioConfigID);
    void PlayAudio(const AudioConfig& audioConfig);
    void StopAndClearEffectAudio();

    // Plays what the row says, by the source for its type unless there is another one. Of several that load
    // for the music, the last one plays.
    void BindAudioConfig(const AudioConfig& audioConfig, const Source& audioSource = nullptr);

private:
    // Also of one that a scene brings along.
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
    bool isResult_ = false;  // what the source for effects plays
};

}  // namespace Quen

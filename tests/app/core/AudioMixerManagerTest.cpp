#include <gtest/gtest.h>

#include "app/core/AudioMixerManager.h"
#include "tests/app/core/RunningClient.h"

namespace Quen {
namespace {

using Kavra::Data::SettingTypeEnum;

class AudioMixerManagerTest : public RunningClient {
protected:
    AudioMixerManagerTest() { Start(); }

    // What plays on the n-th source: music, effects, voices.
    std::string Playing(std::size_t n) {
        const auto source = audio->Object().FindComponents<Engine::AudioSource>()[n];
        return source->IsPlaying() ? source->Clip->Name() : "";
    }
    float Volume(Sound::Group group) { return application.Sounds().Mixer().Volume(group); }

    Engine::Handle<AudioMixerManager> audio = AudioMixerManager::Instance();
};

TEST_F(AudioMixerManagerTest, VolumesFollowTheSettings) {
    struct Case {
        float Value, Decibels;
    };
    for (const Case& one : {Case{1, 0}, Case{0.5f, -40}, Case{0, -80}, Case{1.5f, 0}, Case{-0.2f, -80}}) {
        audio->SetBGMVolume(one.Value);
        EXPECT_FLOAT_EQ(Volume(Sound::Group::Music), one.Decibels);
    }
    EXPECT_EQ(Volume(Sound::Group::Effects), 0);
}

TEST_F(AudioMixerManagerTest, TheLastMusicPlaysAndGoesOn) {
    audio->SwitchBGM("HUD");
    audio->SwitchBGM("Login");
    Until([&] { return Playing(0) == "login"; });
    for (int i = 0; i < 20; ++i) Frame();
    EXPECT_EQ(Playing(0), "login");
    // These windows have the same music, or none.
    audio->SwitchBGM("CreateCharacter");
    audio->SwitchBGM("Shop");
    EXPECT_EQ(Playing(0), "login");
    const std::weak_ptr<const Engine::AudioClip> login =
        audio->Object().FindComponents<Engine::AudioSource>()[0]->Clip;
    audio->SwitchBGM("HUD");
    Until([&] { return Playing(0) == "lobby"; });
    // Music takes much memory, so the former piece goes.
    Until([&] { return login.expired(); });
    audio->SwitchBGM("Loading");
    Until([&] { return Playing(0) == "waiting"; });
    audio->LeaveBGM("Loading");
    audio->LeaveBGM("Loading");
    Until([&] { return Playing(0) == "lobby"; });
}

TEST_F(AudioMixerManagerTest, MusicGivesWayToAResultAndGoesOn) {
    const auto music = audio->Object().FindComponents<Engine::AudioSource>()[0];
    audio->SwitchBGM("HUD");
    Until([&] { return Playing(0) == "lobby"; });
    // The display of a race plays its music like this.
    audio->SwitchBGM("RoundWin");
    Until([&] { return Playing(1) == "passed" && music->Volume == 0.5f; });
    EXPECT_EQ(Playing(0), "lobby");
    Until([&] { return Playing(1).empty() && music->Volume == 1; });
    audio->PlayActiveEffectAudio("Coin");
    Until([&] { return Playing(1) == "coin"; });
    Frame();
    EXPECT_EQ(music->Volume, 1);
}

TEST_F(AudioMixerManagerTest, ButtonsClickAndWhatIsMissingIsLeftOut) {
    const Engine::Handle<Engine::AudioSource> button =
        application.Scenes().Create("button")->AddComponent<Engine::AudioSource>();
    audio->SwitchBtnMusic("nobody's", button);
    Until([&] { return button->IsPlaying(); });
    EXPECT_EQ(button->Clip->Name(), "button");
    audio->SwitchBtnMusic("closeBtn", button);
    Until([&] { return button->Clip->Name() == "back"; });
    audio->SwitchBtnMusic("btn_tab", button);
    Until([&] { return button->Clip->Name() == "tab"; });

    const auto missing = Varnis::MakeRef<Kavra::Data::Table::Data::AudioConfig>();
    missing->AudioName = "nobody";
    missing->AudioType = 2;
    audio->PlayAudio(missing);
    audio->PlayActiveEffectAudio("Effect_Stamp");
    Until([&] { return Playing(1) == "stamp"; });
    audio->StopAndClearEffectAudio();
    EXPECT_EQ(Playing(1), "");
}

}  // namespace
}  // namespace Quen

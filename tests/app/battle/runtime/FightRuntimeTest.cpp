#include "app/battle/session/FightRuntime.h"
#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/scene/Layers.h"
#include "platform/engine/sound/AudioSource.h"
#include "tests/app/core/RunningClient.h"

namespace Fight {
namespace {

using Simulation::SpeechType;

class FightRuntimeTest : public Quen::RunningClient {
protected:
    FightRuntimeTest() { Start(); }
    FightBase& fight = FightBase::Creat<FightRuntime>();
};

TEST_F(FightRuntimeTest, LoadsWhatBattlesShowAndPlay) {
    std::vector<ObjectHandle> effects;
    const auto keep = [&](const ObjectHandle& effect) { effects.push_back(effect); };
    fight.Resource().LoadEffect("Character", "Nothing", [](const auto&) { FAIL() << "there is none"; });
    fight.Resource().LoadEffect("Character", "Rebirth", keep);
    Until([&] { return !effects.empty(); });
    EXPECT_EQ(effects[0]->Layer(), Engine::Layers::Find("3D"));
    fight.Resource().LoadEffect("character", "Rebirth", keep);
    ASSERT_EQ(effects.size(), 2u) << "it is there already";
    EXPECT_EQ(effects[0], effects[1]);

    std::shared_ptr<Engine::AudioClip> clip;
    fight.Resource().LoadAudioClip("Level", "jump", [&](const auto& loaded) { clip = loaded; });
    ObjectHandle apple;
    fight.Resource().LoadObject("Apple", [&](const auto& loaded) { apple = loaded; });
    Until([&] { return clip && apple; });
}

TEST_F(FightRuntimeTest, SpeaksWithTheVoiceOfThePlayer) {
    EXPECT_EQ(GetSpeechDesc(SpeechType::RandomScene2), "语音：第二轮加载地图");
    EXPECT_EQ(GetSpeechDesc(SpeechType::None), "语音：");
    const auto speaks = [&] {
        for (const Engine::Component* const source :
             application.Scenes().FindComponents<Engine::AudioSource>())
            if (static_cast<const Engine::AudioSource*>(source)->IsPlaying()) return true;
        return false;
    };
    ASSERT_FALSE(speaks());
    fight.Audio().PlaySpeech(SpeechType::None);
    fight.Audio().PlaySpeech(SpeechType::BeSkill);
    Until(speaks);
    fight.Audio().SetSilence(true);
    EXPECT_TRUE(application.Sounds().IsPaused());
    fight.Audio().SetSilence(false);
    EXPECT_FALSE(application.Sounds().IsPaused());
}

}  // namespace
}  // namespace Fight

/*
 * Checks how effects and sounds are started, shared and ended on a bare course. The fixture puts
 * the effect control, the sound control and the listener on one object at the origin, so a sound's
 * distance is simply its place. Time moves only through Frame, and the fake speakers write down
 * what was heard. Most tests count the effects or sources that exist afterwards, as reuse is what
 * keeps a long round cheap.
 */
#include <gtest/gtest.h>

#include "app/battle/view/FightAudio.h"
#include "platform/engine/view/SceneText.h"
#include "tests/app/battle/view/Stage.h"

namespace Fight {
namespace {

using namespace Engine;

using Names = std::vector<std::string>;

class EffectsTest : public testing::Test {
protected:
    // The speakers are set before the fight is created. The static pointer does not own them; the
    // fixture does.
    EffectsTest() {
        StageFight::ears = speakers.get();
        FightBase::Creat<StageFight>();
        const auto place = application.Scenes().Create("course");
        effects = place->AddComponent<FightEffectCtrl>();
        sounds = place->AddComponent<FightAudioCtrl>();
        place->AddComponent<AudioListener>();
    }
    // Makes one single step, however long. Where a test needs something to happen between two
    // moments, it calls this twice.
    void Frame(double seconds) {
        application.Loop().Step(std::chrono::nanoseconds(static_cast<std::int64_t>(seconds * 1e9)));
    }
    // An effect that plays for a second.
    Handle<FightEffect> Make(const std::string& name = "puff") {
        const auto object = application.Scenes().Create(name);
        object->AddComponent<ParticleSystem>();
        return FightEffect::CreatDynamic(object);
    }
    std::size_t CountSources() { return application.Scenes().FindComponents<AudioSource>().size(); }

    const StagePaths paths;
    // Declared before the application, which takes it in its constructor.
    const std::shared_ptr<Ears> speakers = std::make_shared<Ears>();
    Application application{{.speakers = speakers}};
    Handle<FightEffectCtrl> effects;
    Handle<FightAudioCtrl> sounds;
};

TEST_F(EffectsTest, LastUntilTheirLastParticleIsGone) {
    const auto effect = Make();
    const auto system = effect->Effect()->FindComponent<ParticleSystem>(Search::Everything);
    system->Delay = {0.5f, 0.5f};
    system->Duration = 2;
    system->Rate = {10, 10};
    // With a rate the length is the delay and the duration: 0.5 + 2.
    EXPECT_FLOAT_EQ(effect->ParticleSystemLength(), 2.5f);
    system->Rate = {};
    // Without a rate the duration no longer counts, and 1 s remains after the delay.
    EXPECT_FLOAT_EQ(effect->ParticleSystemLength(), 1.5f);
    system->Emits = false;
    EXPECT_FLOAT_EQ(effect->ParticleSystemLength(), 0);
}

TEST_F(EffectsTest, BeginAnewWithOnlyTheNewCallback) {
    const auto effect = Make();
    EXPECT_FALSE(effect->Effect()->IsActive());
    std::string ends;
    // The delay has to hold for each start. The effect is unseen at 0.1 s and plays at 0.25 s.
    effect->RefreshDelay(0.2f);
    effect->PlayOnce([&] { ends += "a"; });
    Frame(0.1);
    EXPECT_FALSE(effect->IsPlaying());
    Frame(0.15);
    EXPECT_TRUE(effect->IsPlaying());
    // Starts over while the first run is still playing, which must drop its callback for good.
    effect->PlayOnce([&] { ends += "b"; });
    Frame(0.3);
    Frame(0.9);
    // 1.2 s after the second start nothing has ended, as the delay of 0.2 s came first again. At
    // 1.4 s only the new callback has run.
    EXPECT_EQ(ends, "");
    Frame(0.2);
    EXPECT_EQ(ends, "b");
    EXPECT_FALSE(effect->Effect()->IsActive());
}

TEST_F(EffectsTest, AreUsedAgainUnlessTheyWentWithWhoPlayedThem) {
    const auto effect = Make();
    const auto first = effects->PlayCopyEffectOnce(*effect, {1, 2, 3});
    EXPECT_EQ(first->Object().Transform().Position(), Vector3(1, 2, 3));
    // The first copy is still playing, so a second one is needed.
    EXPECT_NE(effects->PlayCopyEffectOnce(*effect, {}), first);
    // After 1.1 s both copies have ended and are free again.
    Frame(0.5);
    Frame(0.6);
    const auto pad = application.Scenes().Create("pad");
    const auto second = effects->GetCopyEffect(*effect, *pad);
    // The original and two copies: the one on the pad was taken from those that had ended.
    EXPECT_EQ(application.Scenes().FindComponents<FightEffect>().size(), 3u);
    // The copy hangs on the pad and goes with it, so its handle turns empty. The plays that follow
    // must not stumble over the lost copy, and the second of them needs a new one.
    pad->Destroy();
    EXPECT_FALSE(second);
    EXPECT_TRUE(effects->PlayCopyEffectOnce(*effect, {}));
    EXPECT_TRUE(effects->PlayCopyEffectOnce(*effect, {}));
}

TEST_F(EffectsTest, ShortSoundsShareSources) {
    const auto runner = application.Scenes().Create("runner");
    const auto step = [&] { sounds->PlayAudio_3D("step_wood", *runner, false, 1); };
    for (int i = 0; i < 50; ++i) {
        step();
        Frame(0.01);
        // Long enough for the step to end, so that its source is free for the next.
        Frame(0.5);
    }
    EXPECT_EQ(CountSources(), 1u);
    EXPECT_EQ(speakers->takes.size(), 50u);
    // Looks for two equal neighbours: a take may come again, but not twice in a row.
    EXPECT_EQ(std::ranges::adjacent_find(speakers->takes), speakers->takes.end()) << "twice alike";
    // One metre too far to be heard. Fifty steps at once then must not add a source.
    runner->Transform().SetPosition({0, 0, sounds->maxDistance + 1});
    for (int i = 0; i < 50; ++i) step();
    EXPECT_EQ(CountSources(), 1u);
}

TEST_F(EffectsTest, OfManyCopiesOfASoundOneHearsTheLoudest) {
    // Returns how many sounds were heard and empties the list for the next call. Only a
    // millisecond passes, so calls in a row count as simultaneous.
    const auto jump = [&](float distance) {
        sounds->PlayAt({"trampoline"}, {0, 0, distance});
        Frame(0.001);
        return std::exchange(speakers->heard, {}).size();
    };
    EXPECT_EQ(jump(25), 1u);
    EXPECT_EQ(jump(25), 0u) << "at the same time";
    EXPECT_EQ(jump(0), 1u) << "far louder";
    EXPECT_EQ(jump(25), 0u);
    std::size_t crowd = 0;
    // Twenty jumps about 0.06 s apart, all equally loud: fewer than 15 may be heard, yet a near
    // one right after them has to come through.
    for (int i = 0; i < 20; ++i) {
        Frame(0.06);
        crowd += jump(20);
    }
    EXPECT_LT(crowd, 15u);
    EXPECT_EQ(jump(0), 1u) << "whatever the crowd does";
    // After a quiet second even a distant jump is heard again.
    Frame(1);
    EXPECT_EQ(jump(25), 1u);
}

TEST_F(EffectsTest, AHumHasASourceWhileSomebodyHearsIt) {
    const auto ferry = application.Scenes().Create("ferry");
    const auto hum = FightAudio::AddLoop(*ferry, {"mover"});
    // Asks for the hum anew each time. The ferry may have no source at all or one that is silent,
    // and both count as not heard.
    const auto hears = [&] {
        hum->Play();
        Frame(0.01);
        return ferry->FindComponent<AudioSource>() && ferry->FindComponent<AudioSource>()->IsPlaying();
    };
    EXPECT_TRUE(hears());
    EXPECT_TRUE(hears());
    // Calling Play on a hum that already plays must not add a source.
    EXPECT_EQ(CountSources(), 1u);
    ferry->Transform().SetPosition({0, 0, sounds->maxDistance + 1});
    EXPECT_FALSE(hears());
    ferry->Transform().SetPosition({});
    EXPECT_TRUE(hears());
    EXPECT_EQ(CountSources(), 1u);
    hum->Stop();
    // No frame lies between, so Stop has to take effect at once.
    EXPECT_FALSE(ferry->FindComponent<AudioSource>()->IsPlaying());
}

TEST_F(EffectsTest, RingsOnTheWaterFollowAndComeBack) {
    const auto water = application.Scenes().Create("Water");
    const auto trigger = water->AddComponent<Collider>();
    trigger->IsTrigger = true;
    // Reaches 10 m to each side, so swimmers at 2, 3 and 5 are in the water and one at 50 is out
    // of it.
    trigger->Size = {20, 2, 20};
    water->AddComponent<FightTriggerStayEffect>(SkillEffectSet{.Path = "obstacles", .Name = "WaterRing"},
                                                1.0f);
    // The rounded x of each effect that plays. Effects that wait for their next use are left out,
    // so an empty list does not mean that none exist.
    const auto rings = [&] {
        Names places;
        for (const auto* const one : application.Scenes().FindComponents<FightEffect>())
            if (static_cast<const FightEffect*>(one)->IsPlaying())
                places.push_back(std::to_string(std::lround(one->Object().Transform().Position().X)));
        return places;
    };
    const auto swim = [&](float x) {
        const auto swimmer = application.Scenes().Create("swimmer");
        AddSwimmer(*swimmer, {}, 1, 1);
        swimmer->Transform().SetPosition({x, 0, 0});
        Frame(0.01);
        return swimmer;
    };
    const auto first = swim(2);
    EXPECT_EQ(rings(), Names{"2"});
    first->Transform().SetPosition({5, 0, 0});
    Frame(0.01);
    EXPECT_EQ(rings(), Names{"5"});
    first->Destroy();
    Frame(0.01);
    EXPECT_EQ(rings(), Names());
    const auto second = swim(3);
    EXPECT_EQ(rings(), Names{"3"});
    // The swimmer has not moved for two seconds, and his ring has to end although he is still in
    // the water.
    Frame(2);
    EXPECT_EQ(rings(), Names()) << "who stays has sunk";
    second->Transform().SetPosition({50, 0, 0});
    Frame(0.01);
    EXPECT_EQ(rings(), Names());
    // One effect has served both swimmers.
    EXPECT_EQ(application.Scenes().FindComponents<FightEffect>().size(), 1u);
}

}  // namespace
}  // namespace Fight

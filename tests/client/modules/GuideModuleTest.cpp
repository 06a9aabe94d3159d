#include "client/modules/CharacterModule.h"
#include "client/modules/FightAudioModule.h"
#include "client/modules/GuideModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

using Modules::GuideModule;

class GuideModuleThreads : public LobbyFixture {
protected:
    static std::vector<std::int32_t> Place(const GuideModule& guide) {
        return {guide.CurrentGuideStepId, guide.CurrentGuideBlockId, guide.CurrentGuideId};
    }
};

TEST_F(GuideModuleThreads, TheServerKeepsThePlace) {
    KavraClient& ann = Join("ann");
    GuideModule& guide = *ann.GuideModule;
    EXPECT_TRUE(Result(guide.InitGuide()));
    EXPECT_EQ(Place(guide), std::vector({1001, 1, 1}));
    for (const std::int32_t step : {1002, 1003, 1099}) {
        EXPECT_TRUE(Result(guide.FinishGuide()));
        EXPECT_EQ(guide.CurrentGuideStepId, step);
    }
    EXPECT_TRUE(guide.IsFightGuide());
    guide.CurrentGuideStepId = 1204;
    EXPECT_FALSE(Result(guide.FinishGuide())) << "nobody skips steps";
    EXPECT_TRUE(Result(guide.InitGuide()));
    for (int i = 0; i < 6; ++i) {
        EXPECT_FALSE(Result(guide.IsGuideComplete()));
        EXPECT_TRUE(Result(guide.FinishGuide()));
    }
    EXPECT_TRUE(Result(guide.IsGuideComplete()));
    EXPECT_EQ(Place(guide), std::vector({0, 0, 0}));
    EXPECT_FALSE(Result(guide.FinishGuide()));

    Enter(ann, "ann");
    EXPECT_TRUE(Result(guide.IsGuideComplete()));
}

TEST_F(GuideModuleThreads, OnlyWhoHasJustBegunOwesHisFirstSteps) {
    clients_.push_back(manager_->CreateClient());
    KavraClient& ann = *clients_.back();
    ann.LoginModule->AccountID = "ann";
    ASSERT_TRUE(Result(ann.LoginModule->Connect()));
    const auto wishes = MakeRef<Data::Info::QuenRoleInfo>();
    ASSERT_TRUE(Result(ann.CharacterModule->C2S_CreateCharacterRequest("ann", wishes)).IsSuccess());
    GuideModule& guide = *ann.GuideModule;
    for (int visit = 0; visit < 2; ++visit) {
        Enter(ann, "ann");
        EXPECT_TRUE(Result(guide.IsFightGuider())) << "whoever was cut off in the middle begins anew";
    }
    const auto place = Place(guide);
    EXPECT_TRUE(Result(guide.FinishFightGuide()));
    EXPECT_FALSE(guide.HasToTellFightGuide());
    EXPECT_EQ(Place(guide), place) << "what the hub shows begins behind them";
    Enter(ann, "ann");
    EXPECT_FALSE(Result(guide.IsFightGuider()));

    // Roles that are older than the lesson, or were given to a player like bob's, need no lesson.
    EXPECT_FALSE(Result(Join("bob").GuideModule->IsFightGuider()));
}

TEST_F(GuideModuleThreads, WithoutARoleTheClientGoesOnAlone) {
    const auto client = manager_->CreateClient();
    const auto step = client->GuideModule->FinishGuide();
    ASSERT_TRUE(step.IsCompleted());
    EXPECT_EQ(Place(*client->GuideModule), std::vector({1002, 1, 1}));
    client->Dispose();
}

TEST_F(GuideModuleThreads, VoicesAreChosenFromTheTable) {
    KavraClient& ann = Join("ann");
    Modules::FightAudioModule& voice = *ann.FightAudioModule;
    EXPECT_TRUE(Result(voice.RefreshAudioData()));
    EXPECT_TRUE(Result(voice.RefreshAudioData()));
    EXPECT_EQ(static_cast<int>(voice.FightAudioData.size()), Tables()->SpeechFightTemplate.Count());
    EXPECT_EQ(voice.FightUseAudioId, 10002);
    EXPECT_FALSE(Result(voice.ModifyFightAudio(7)));
    EXPECT_EQ(voice.FightUseAudioId, 10002);
    EXPECT_TRUE(Result(voice.ModifyFightAudio(10001)));
    voice.FightUseAudioId = 0;
    EXPECT_TRUE(Result(voice.RefreshAudioData()));
    EXPECT_EQ(voice.FightUseAudioId, 10001);
}

INSTANTIATE_TEST_SUITE_P(
    Guide, EveryCallThreads,
    testing::Values(Calls{
        {"InitGuide", [](KavraClient& client) { return client.GuideModule->InitGuide(); }},
        {"FinishGuide", [](KavraClient& client) { return client.GuideModule->FinishGuide(); }},
        {"FinishFightGuide", [](KavraClient& client) { return client.GuideModule->FinishFightGuide(); }},
        {"IsGuideComplete", [](KavraClient& client) { return client.GuideModule->IsGuideComplete(); }},
        {"IsFightGuider", [](KavraClient& client) { return client.GuideModule->IsFightGuider(); }},
        {"RefreshAudioData", [](KavraClient& client) { return client.FightAudioModule->RefreshAudioData(); }},
        {"ModifyFightAudio",
         [](KavraClient& client) { return client.FightAudioModule->ModifyFightAudio(10001); }},
    }));

}  // namespace
}  // namespace Kavra::Client

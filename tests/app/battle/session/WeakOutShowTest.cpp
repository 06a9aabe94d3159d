/*
 * Fills a match room with the player and bots and checks the figures made for them, as well as the
 * show for those who are out. Members and their clothes go in first, then Dress lets frames pass
 * until the models are loaded, and only then are figures asked for or shows played. The room and
 * the model store share the same map of clothes for each bot.
 */
#include "app/core/AudioMixerManager.h"
#include "platform/engine/physics/Body.h"
#include "protocol/messages/team/GameTeamProto.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "tables/sheets/GameDataManager.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

using ObjectHandle = BattleModels::ObjectHandle;

// A match room of the player and some bots, without a battle.
class WeakOutShowTest : public BattleEvening {
protected:
    // The room has to exist before AddOwn, which takes the player from its first member.
    WeakOutShowTest() {
        match.InitConfig();
        const auto maps = Varnis::MakeRef<Varnis::Array<std::int32_t>>(1);
        Data().CreateSingleGameMatchRoom(maps);
        AddOwn();
    }

    void AddOwn() {
        const auto& own = (*Data().GameMatchRoom->GameMembers)[0]->Role;
        match.Models.AddAvatar(own->Avatar->avatar);
        ownId = std::stoi(own->digitID.Str());
    }
    void AddBot(int id, const Varnis::Ref<PartMap>& worn) {
        // The member and the model store get the same reference, so a later change to the map
        // reaches both. The test of heads relies on this when it puts in new heads after adding
        // the bot.
        const auto bot = Kavra::Data::Info::GameTeamProto::CreateGameMemberAI(
            Kavra::Data::GameDataManager::Instance(), std::to_string(id));
        bot->Role->Avatar->avatar = worn;
        Data().GameMatchRoom->GameMembers->Add(bot);
        match.Models.AddAvatar(worn);
    }
    void Dress() {
        const auto dressed = match.Models.PreLoadModel();
        PassUntil([&] { return dressed.IsCompleted(); });
    }
    std::size_t CountComponents() {
        // A frame passes before the count, so that objects whose removal waits for the loop are
        // not counted.
        Pass();
        return application.Scenes().FindComponents<Engine::Component>().size();
    }

    int ownId = 0;
};

TEST_F(WeakOutShowTest, OneFigureThatCannotBeMadeHidesNoOther) {
    // Bots 101 and 102 wear equal pieces in separate maps and must still get two different
    // figures. Bot 100 wears nothing, so no figure can be made for it, and 777 is in no room.
    const auto worn = Varnis::MakeRef<PartMap>(*SinglePieces(100001, 101001, 114001, 115001));
    AddBot(100, Varnis::MakeRef<PartMap>());
    AddBot(101, worn);
    AddBot(102, Varnis::MakeRef<PartMap>(*worn));
    Dress();

    std::vector<ObjectHandle> figures;
    for (const int id : {100, 101, 102, 777})
        match.Models.OnModelRequest(id, 0, [&](const ObjectHandle& figure) { figures.push_back(figure); });
    // Four answers are expected without another frame, so a request that fails must also call back
    // at once, with an empty handle.
    ASSERT_EQ(figures.size(), 4);
    EXPECT_FALSE(figures[0]);
    EXPECT_FALSE(figures[3]);
    ASSERT_TRUE(figures[1] && figures[2]);
    EXPECT_TRUE(figures[1]->IsActiveInScene());
    EXPECT_FALSE(figures[1] == figures[2]);

    match.Models.DisposeModelCache();
    match.Models.OnModelRequest(101, 0, [&](const ObjectHandle& figure) { EXPECT_FALSE(figure); });
}

TEST_F(WeakOutShowTest, AHeadTellsWhetherItIsAMan) {
    const auto worn = Varnis::MakeRef<PartMap>();
    AddBot(100, worn);
    // The pairs lie on both sides of a step: 10000 and 110000 give 1, the numbers just below them
    // give 2. An unknown member gives 2 as well.
    for (const auto& [head, gender] : {std::pair{10000u, 1}, {9999u, 2}, {110000u, 1}, {109999u, 2}}) {
        worn->Put(AvatarPart::Head, head);
        EXPECT_EQ(match.Models.CalcModelGender(100), gender) << head;
    }
    EXPECT_EQ(match.Models.CalcModelGender(777), 2);
}

// In these shows, everybody is out.
TEST_F(WeakOutShowTest, TenShowsLeaveNothingBehind) {
    for (int id = 100; id < 103; ++id)
        AddBot(id, Varnis::MakeRef<PartMap>(*SinglePieces(100001, 101001, 114001, 115001)));
    Dress();
    GameManager::Instance().Reset();
    WeakOutShow show;
    // Taken by its position among the mixer's sources, so this depends on the order in which they
    // are added.
    const auto effects = AudioMixerManager::Instance().Object().FindComponents<Engine::AudioSource>()[1];
    std::size_t after = 0;
    for (int i = 0; i < 10; ++i) {
        show.PreLoad();
        // Three bots and the player make four stands.
        PassUntil([&] { return show.RolePlane().size() == 4; });
        ASSERT_TRUE(show.IsReady());
        const WeakOutShow::Stand own = show.RolePlane().at(ownId);
        const float height = own.Plane->Transform().Position().Y;
        show.Start();
        // The show's time is what Update is given: about 2.4 seconds here for the landing, then 30
        // steps of 0.1, or 3 seconds, for the fall.
        for (float seconds = 0; seconds < 2.4f; seconds += 0.1f) {
            Pass();
            show.Update(0.1);
        }
        // The player's figure has come down on its stand.
        EXPECT_NEAR(own.Model->Transform().Position().Y, height + 0.85f, 0.1f);
        EXPECT_EQ(own.Plane->Transform().Position().Y, height);
        for (int step = 0; step < 30; ++step) {
            Pass();
            show.Update(0.1);
        }
        EXPECT_TRUE(effects->Clip && effects->Clip->Name() == "count_up");
        EXPECT_LT(own.Plane->Transform().Position().Y, height - 5);
        EXPECT_LT(own.Model->Transform().Position().Y, height - 5);
        show.Clear(true);
        EXPECT_TRUE(show.RolePlane().empty());
        show.Clear(false);
        const std::size_t count = CountComponents();
        // The first round sets the measure, since it may load things that stay. From the second
        // on, each component more counts as left behind.
        if (i == 0) after = count;
        EXPECT_EQ(count, after);
    }
}

}  // namespace
}  // namespace Quen

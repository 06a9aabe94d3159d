#include "app/core/UITag.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RankModule.h"
#include "framework/uikit/lists/List.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

using Kavra::Data::Info::QuenRoleSnap;
using Kavra::Data::Info::RankPersonInfo;
using Varnis::MakeRef;
using Varnis::Ref;

constexpr std::int32_t kWindmillLane = 1006;

// A player who may run against the clock.
class TimingRaceTest : public BattleEvening {
protected:
    TimingRaceTest() : BattleEvening("") {
        home.GiveRole("Ann");
        home.Server().WithPlayers([](Gate::Server::Players& players) {
            for (Gate::Server::Player* const player : players.All()) player->Role->exp = 10'000;
        });
        LogIn("Ann");
    }

    void OpenTimingRace() {
        TapTo("btn_battle", UITag::RaceMode);
        TapTo("RacingBtn", UITag::TimingRace);
    }
    std::string TextOf(const std::string& path) const { return player->Find(path)->Text(); }
    Kui::Ref<Kui::List> Board() const { return player->Find("RankingPlayerList").As<Kui::List>(); }
};

TEST_F(TimingRaceTest, WhoLeavesWhileTheCourseLoadsDoesNotRun) {
    OpenTimingRace();
    Tap("StartBtn");
    Tap("StartBtn");
    TapTo("BackBtn", UITag::RaceMode);
    for (int i = 0; i < 40; ++i) Pass();
    EXPECT_TRUE(IsOnTop(UITag::RaceMode));
    EXPECT_FALSE(Fight::FightBase::FightCtrl());
    EXPECT_EQ(exits, 1);
}

// ---- The board

class TimeBoardTest : public TimingRaceTest {
protected:
    static Ref<RankPersonInfo> RowOf(const std::string& name, std::int64_t time) {
        const auto snap = MakeRef<QuenRoleSnap>();
        snap->uuid = name == "Ann" ? GameGlobal::CharacterModule()->GetRoleId().Str() : name;
        snap->name = name;
        const auto row = MakeRef<RankPersonInfo>();
        row->roleSnap = snap;
        row->score = time;
        return row;
    }
    // Fills the board, as if the server had sent these rows.
    static void Tell(const std::vector<Ref<RankPersonInfo>>& rows, bool ofFriends = false) {
        auto& ranks = *GameGlobal::Client()->RankModule;
        ranks.TimeRank->Put(ofFriends ? kWindmillLane + ranks.FriendMapKey : kWindmillLane,
                            Varnis::ArrayOf(rows));
    }
    void Open() {
        GameGlobal::RaceModule()->RaceInfo->TimeTrial->selectedMapId = kWindmillLane;
        // The server answers nothing else.
        home.Server().Change([](Gate::Server::LobbyServer::Rules& rules) { rules.Faults.NoAnswers = true; });
        UIManager::Instance().OpenUI(UITag::TimingRace);
        Until([&] { return IsOnTop(UITag::TimingRace); });
    }
};

TEST_F(TimeBoardTest, TellsHowMuchFasterSheHasToBe) {
    struct Case {
        const char* What;
        std::vector<std::pair<const char*, std::int64_t>> Board;
        std::int64_t Best;
        const char *Place, *Need;
    };
    const Case cases[] = {
        {"an empty board", {}, 0, "Run it, and get on the list!", ""},
        {"no time of her own", {{"Bob", 9'000}}, 0, "Run it, and get on the list!", ""},
        {"too slow for it", {{"Bob", 9'000}, {"Cyd", 10'000}}, 12'340, "To get on the list", "00:02.34"},
        {"behind somebody", {{"Bob", 9'000}, {"Ann", 10'500}}, 10'500, "To the next place", "00:01.50"},
        {"the best", {{"Ann", 8'000}, {"Bob", 9'000}}, 8'000, "Fastest on this course!", ""},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.What);
        std::vector<Ref<RankPersonInfo>> rows;
        for (const auto& [name, time] : one.Board) rows.push_back(RowOf(name, time));
        Tell(rows);
        GameGlobal::RaceModule()->RaceInfo->TimeTrial->TimeTrialResult->Put(kWindmillLane, one.Best);
        Open();
        EXPECT_EQ(TextOf("TimingRaceMain/mkTxt"), one.Place);
        EXPECT_EQ(TextOf("TimingRaceMain/NeedTimeTxt"), one.Need);
        UIManager::Instance().CloseAll(true);
    }
}

TEST_F(TimeBoardTest, ShowsWhatOthersCallThemselvesInOneLine) {
    const auto stranger = MakeRef<RankPersonInfo>();
    Tell({nullptr, stranger, RowOf("[color=#ff0000]Red[/color]\n[img]x[/img]", 1),
          RowOf(std::string(10'000, 'x'), 2)});
    Tell({RowOf("Ann", 5)}, true);
    Open();
    EXPECT_EQ(TextOf("TimingRaceMain/PlayerNameTxt"), "[color=#ff0000]Red[/color] [img]");
    Tap("RankExpandBtn");
    ASSERT_EQ(Board()->Count(), 2);
    EXPECT_EQ(Board()->RowAt(0)->Child("PlayerNameTxt")->Text(), "[color=#ff0000]Red[/color] [img]");
    EXPECT_LE(Board()->RowAt(1)->Child("PlayerNameTxt")->Text().size(), 32U);
    Until([&] { return player->Find("TimeingRanking")->Position().X == 0; });
    Tap("FriendBtn");
    ASSERT_EQ(Board()->Count(), 1);
    EXPECT_EQ(Board()->RowAt(0)->Child("PlayerNameTxt")->Text(), "Ann");
    EXPECT_EQ(TextOf("RankingSortTxt"), "1");
}

TEST_F(TimeBoardTest, GoesWhereTheLastTapSends) {
    Open();
    Tap("RankExpandBtn");
    for (int i = 0; i < 10; ++i) Frame();
    Tap("RankPackUpBtn");
    for (int i = 0; i < 5; ++i) Frame();
    Tap("RankPackUpBtn");
    Until([&] { return CanTap("RankExpandBtn"); });
    Tap("RankExpandBtn");
    for (int i = 0; i < 30; ++i) Frame();
    EXPECT_EQ(player->Find("TimeingRanking")->Position().X, 0);
}

TEST_F(TimeBoardTest, MakesRoomWhileSheChoosesACourse) {
    Open();
    Tap("RankExpandBtn");
    Tap("FriendBtn");
    Tap("MapSelectBtn");
    EXPECT_FALSE(CanTap("FriendBtn"));
    Tap("TimeingRaceMapSelectWnd/BackBtn");
    EXPECT_TRUE(CanTap("FriendBtn"));
}

// This course was once the choice of all who never made one.
TEST_F(TimingRaceTest, ACourseThatIsNoLongerOnOfferIsNotHers) {
    GameGlobal::RaceModule()->RaceInfo->TimeTrial->selectedMapId = 1002;
    OpenTimingRace();
    EXPECT_EQ(TextOf("MapNameTxt"), "Windmill Lane");
}

TEST_F(TimeBoardTest, OpensWithTheFirstCourseWhenNobodyKnowsHers) {
    GameGlobal::RaceModule()->RaceInfo = nullptr;
    home.Server().Change([](Gate::Server::LobbyServer::Rules& rules) { rules.Faults.NoAnswers = true; });
    UIManager::Instance().OpenUI(UITag::TimingRace);
    Until([&] { return IsOnTop(UITag::TimingRace); });
    EXPECT_EQ(TextOf("MapNameTxt"), "Windmill Lane");
    Tap("MapSelectBtn");
    Tap("MapList/1");
    EXPECT_EQ(TextOf("TimingRaceMain/MapNameTxt"), "Rainbow Slide");
}

}  // namespace
}  // namespace Quen

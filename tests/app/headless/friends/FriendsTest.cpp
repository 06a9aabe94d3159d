#include "app/battle/view/FightController.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/content/PlayerNames.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/RaceModule.h"
#include "client/rounds/Rounds.h"
#include "tests/app/headless/Finger.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

Varnis::Ref<Kavra::Data::Info::GameTeamData> Team() {
    return GameGlobal::Client()->GameTeamModule->GameTeam();
}
bool IsInRoom() {
    return UIManager::Instance().IsOnTop(UITag::OrganizeRoom) && Team() &&
           Team()->GameTeamMembers->Count() == 2;
}

// The taps from the choice of modes to a room for friends.
struct Road {
    const char* Name;
    std::vector<std::string> Taps;
};
const Road kRoads[] = {
    {"Casual", {"RestBtn", "GroupBtn"}},
    {"Ranked", {"RankingBtn", "teamRaceBtn"}},
    {"Training", {"MatchBtn", "btn_onclick", "Btn_EnterGroup"}},
};

// Expects the points for the player's own place, and not for that of a friend.
void ExpectOwnPoints() {
    const auto& race = *GameGlobal::RaceModule();
    const std::int32_t place = race.last_CLSubmitGameEndDataReq->raceItem->rank;
    const auto row = Kavra::Data::GameDataManager::Instance().GetSegmentRankReward(place);
    EXPECT_EQ(race.RaceInfo->segmentScore, std::max(0, row->SegmentReward)) << "for place " << place;
}

// Of eight, four win together, and the others follow behind them.
void ExpectPlaceAmongEight() {
    const auto& race = *(*GameGlobal::RaceModule()->RaceInfo->RaceList)[0];
    EXPECT_TRUE(race.isWin ? race.rank == 1 : race.rank >= 5 && race.rank <= 8) << race.rank;
}

// `look` is called once in the race.
void MeetAndRace(
    ClientProcess& process, const Road& road,
    const std::function<void(ClientProcess&)>& look = [](auto&) {}) {
    process.Until([&] { return process.Client.IsAtHome(); });
    GameGlobal::CharacterModule()->RoleInfo->exp = 10'000'000;  // which opens all modes
    Finger finger(process);
    finger.Tap("btn_battle");
    if (process.Name == "ann") {
        for (const std::string& tap : road.Taps) finger.Tap(tap);
        process.Until([] { return Team() != nullptr; });
        Board::Write(process.Facts.Room, Team()->Teamid.View());
        process.Facts.HasRoom = true;
        process.Until([] { return IsInRoom() && Team()->IsAllReady(); });
        finger.Tap("startMatchBtn");
    } else {
        process.Until([&] { return process.Facts.HasRoom.load(); });
        finger.Tap("SearchRoomBtn");
        process.Pass();
        finger.Write("roomid", process.Facts.Room.data());
        finger.Tap("SearchBtn");
        process.Until(IsInRoom);
        finger.Tap("prepareBtn");
    }
    process.Until([] { return Fight::FightBase::FightState() == Simulation::EGameplayState::InProgress; });
    look(process);
    process.Until([&] { return process.Client.IsOver(); });
    process.Until([&] {
        for (const char* const button : {"fullscreen_bgBackBtn", "accounts/closeBtn", "MainContent/backBtn"})
            if (!IsInRoom()) finger.TryTap(button);
        return IsInRoom();
    });
    EXPECT_EQ(Team()->Teamid, process.Facts.Room.data());
    using Kavra::Data::Info::GameMode;
    const GameMode mode = GameGlobal::GameDataModule()->GameMode;
    if (mode == GameMode::RANK) ExpectOwnPoints();
    if (mode == GameMode::CURLING) ExpectPlaceAmongEight();
    // The other player may still look at his results.
    ++process.Facts.AtHome;
    process.Until([&] { return process.Facts.AtHome == 2; });
    if (testing::Test::HasFailure()) throw Varnis::Exception("They have lost each other");
}

class Friends : public testing::TestWithParam<Road> {};

TEST_P(Friends, MeetByANumberAndAreBackInTheirRoomAfterTheRace) {
    Together together;
    together.RacesShortly = true;
    ASSERT_NO_FATAL_FAILURE(
        together.Play({"ann", "bob"}, [](ClientProcess& process) { MeetAndRace(process, GetParam()); }));
    together.ExpectSameRankings("ann", "bob", 1);
    together.ExpectAllRan({"ann", "bob"});
}

INSTANTIATE_TEST_SUITE_P(Roads, Friends, testing::ValuesIn(kRoads),
                         [](const auto& road) { return std::string(road.param.Name); });

// The page of each runner's name on the screen, from which it has its colour.
std::map<std::string, std::string> ColoursOfNames() {
    std::map<std::string, std::string> colours;
    for (const auto& part : UIManager::Instance().GetUI(UITag::HUD)->View()->Children()) {
        const auto component = part.As<Kui::Component>();
        if (!component || !component->TryChild("fullscreen_bg/name0/name0")) continue;
        for (const auto& label : component->Child<Kui::Component>("fullscreen_bg")->Children())
            colours[label.As<Kui::Component>()->Child("name0")->Text()] =
                label.As<Kui::Component>()->Controller("type")->SelectedPage();
    }
    return colours;
}

void SeeSides(ClientProcess& process) {
    const auto& standings = Fight::FightBase::FightCtrl()->Standings;
    const auto colours = ColoursOfNames();
    std::map<int, int> runners, friends;  // by side
    for (const auto& member : *GameGlobal::GameDataModule()->GameMatchRoom->GameMembers) {
        const int side = standings.GetTeamIndex(Kavra::Rounds::UserIdOf(*member));
        ++runners[side];
        if (!member->IsAI) ++friends[side];
        const std::string own = member->Role->name == process.Name.c_str() ? "own_" : "";
        EXPECT_EQ(colours.at(PlayerNames::Of(*member)), own + (side == 1 ? "blue" : "red"));
    }
    EXPECT_EQ(runners, (std::map<int, int>{{1, 16}, {2, 16}}));
    EXPECT_EQ(friends.size(), 1U) << "they play against each other";
}

TEST(FriendsWithABall, PlayOnOneSideUnderItsColour) {
    Together together;
    together.RacesShortly = true;
    together.ShortCourse = 2002;  // Big Ball Brawl
    ASSERT_NO_FATAL_FAILURE(together.Play(
        {"ann", "bob"}, [](ClientProcess& process) { MeetAndRace(process, kRoads[0], SeeSides); }));
    together.ExpectSameRankings("ann", "bob", 1);
    together.ExpectAllRan({"ann", "bob"});
}

}  // namespace
}  // namespace Quen

#include <filesystem>
#include <fstream>

#include "app/battle/runtime/InputBase.h"
#include "app/battle/session/DigitId.h"
#include "app/core/UITag.h"
#include "app/screens/hud/HUDWnd.h"
#include "client/modules/BagModule.h"
#include "client/modules/LoginModule.h"
#include "client/modules/RaceModule.h"
#include "client/rounds/Rounds.h"
#include "framework/engine/resource/bundles/ABSystemImpl.h"
#include "gate/server/MatchRooms.h"
#include "gate/server/News.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "tables/sheets/RaceReward.h"
#include "tests/app/battle/session/BattleEvening.h"
#include "tests/tables/sheets/Changed.h"

namespace Quen {
namespace {

// Another client in the room, which computes the match with everybody else.
class Onlooker {
public:
    Onlooker(Varnis::Rooms::LocalRooms& rooms, const std::string& room) : client_(rooms) {
        client_.Connect({.ApplicationId = "1", .Server = "here"}, "bob",
                        [this, room] { client_.JoinRoom(room, true); });
    }
    void Update(std::chrono::nanoseconds elapsed) {
        if (client_.IsConnected()) client_.Service();
        if (client_.CurrentRoom() != nullptr && runs_.Default() == nullptr)
            runs_.Start("bob", {.RuntimeConfig = std::make_shared<Simulation::RuntimeConfig>(),
                                .GameMode = Lockstep::RunMode::Spectating,
                                .NetworkClient = client_.Match()});
        runs_.Update(elapsed);
    }
    // Whether somebody has written this into the room.
    bool Reads(const char* property) const {
        return client_.CurrentRoom() != nullptr && client_.CurrentRoom()->Properties.contains(property);
    }
    bool HasMatch() const { return runs_.Default() != nullptr && runs_.Default()->Game() != nullptr; }

private:
    Varnis::Rooms::RoomClient client_;
    const Simulation::RulesDefinition definition_{"."};
    const Lockstep::LogSink log_ = [](Lockstep::LogLevel, std::string_view) {};
    Lockstep::Runners runs_{definition_, Fight::BattleRuns::Instance().Assets(), log_};
};

// Rooms that never answer.
struct Silence final : Varnis::Rooms::Network {
    struct Line final : Varnis::Rooms::ClientLine {
        void Send(std::span<const std::uint8_t>) override {}
        void SendDatagram(std::span<const std::uint8_t>) override {}
        void Close() override {}
        void Poll(Varnis::Rooms::LineListener&) override {}
    };
    std::unique_ptr<Varnis::Rooms::ClientLine> Open(const std::string&, std::uint16_t) override {
        return std::make_unique<Line>();
    }
    std::chrono::nanoseconds Now() const override { return {}; }
};

class MatchManagerTest : public BattleEvening {
protected:
    // Without figures, time passes faster.
    MatchManagerTest() { Fight::FightStatus::Instance().IsShown = false; }

    static const Simulation::Frame& VerifiedFrame() { return *Fight::FightBase::VerifiedFrame(); }
    template <class Condition>
    void PassWith(Onlooker& other, Condition condition) {
        Varnis::StepUntil(condition, [&] {
            Pass();
            other.Update(kStep);
        });
    }
    // Makes the runner go ahead, over the edge of a floor. It has to be called before each frame.
    static void RunAhead() {
        Fight::InputBase& input = Fight::FightBase::Inst()->Input();
        input.usePCInput = false;
        input.Joystickt = Engine::Space::Forward;
    }
    bool IsRacing(int round) const {
        return GameManager::Instance().CurGroundCount() == round && State() == EGameplayState::InProgress;
    }
    // It comes after the next login. Whoever followed the former one would be on his way within two seconds.
    void WaitForTheNextCall() {
        for (int i = 0; i < 12; ++i) Pass();
        EXPECT_EQ(BattleWay::Instance().Phase(), BattlePhase::Home);
        ComeBack();
        PassUntil([] { return BattleWay::Instance().Phase() == BattlePhase::Entering; });
    }
};

TEST_F(MatchManagerTest, ThreeRoundsLeadToTheChampion) {
    LookForMatch();
    for (int round = 0; round < 3; ++round) {
        SCOPED_TRACE(round);
        PassUntil([&] { return IsRacing(round); });
        EXPECT_TRUE(Fight::FightBase::FightCtrl());
        EXPECT_EQ(exits, 0);
    }
    PassUntil([&] { return exits == 1; });
    EXPECT_TRUE(IsOnTop(UITag::GameChampion));
    const auto& [second, third] = GameManager::Instance().RunnersUp;
    EXPECT_TRUE(GameManager::Instance().ChampionRuntimePlayer && second && third);
    EXPECT_NE(GameManager::Instance().ChampionRuntimePlayer, second);
    EXPECT_NE(second, third);
    // The player stood still. In some rounds that is enough to pass.
    const auto& report = *GameGlobal::RaceModule()->last_CLSubmitGameEndDataReq->raceItem;
    EXPECT_LE(report.isWin, match.Results.isSuccess);
    EXPECT_LE(report.isChampion, report.isWin);
}

// The player may look at any of these windows when the race begins.
TEST_F(MatchManagerTest, TheRaceLiesAloneOnTheScreen) {
    const std::vector<std::string> ways[] = {
        {"btn_store"},
        {"btn_wardrobe"},
        {"btn_chat"},
        {"btn_lucky", "oneBtn"},                                    // asks whether to buy the missing ticket
        {"character_info", "leftTab/sortList/4", "select_season"},  // a drop-down list
    };
    GameGlobal::CharacterModule()->RoleInfo->exp = 10'000'000;  // opens everything
    for (const auto& way : ways) {
        SCOPED_TRACE(way.back());
        LookForMatch();
        MakeSmall({kShort});
        for (const std::string& tap : way) Tap(tap);
        EXPECT_GT(UIManager::Instance().OpenWindows().size(), 1U);
        PassUntil([&] { return IsRacing(0) && CanTap("jumpBtn"); });
        EXPECT_EQ(UIManager::Instance().OpenWindows().size(), 1U);
        GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
        PassUntil([&] { return CanTap("btn_battle"); });
    }
}

TEST_F(MatchManagerTest, WhoIsThrownOutIsBehindAllWhoPass) {
    constexpr std::int32_t fruitMarket = 3001;
    LookForMatch();
    MakeSmall({fruitMarket});
    const auto& report = GameGlobal::RaceModule()->last_CLSubmitGameEndDataReq->raceItem;
    PassUntil([&] {
        RunAhead();
        return report != nullptr;
    });
    EXPECT_FALSE(match.Results.isSuccess);
    EXPECT_GT(report->rank, match.RuntimeConfig().MaxPassCount);
    EXPECT_LE(report->rank, match.RuntimeConfig().PlayerCount);
}

TEST_F(MatchManagerTest, ForgetsTheResultsOfTheMatchBefore) {
    GameManager::Instance().ChampionRuntimePlayer = Varnis::MakeRef<Kavra::Data::Info::GameMember>();
    GameManager::Instance().CompletedRound = 2;
    Data().CurrentRoundData.SeasonRaceItem = Varnis::MakeRef<Kavra::Data::Proto::SeasonRaceItem>();
    LookForMatch();
    PassUntil([&] { return match.Room.ClientState() == Client_State::InGame; });
    EXPECT_FALSE(GameManager::Instance().ChampionRuntimePlayer);
    EXPECT_EQ(GameManager::Instance().CompletedRound, 0);
    EXPECT_FALSE(Data().CurrentRoundData.SeasonRaceItem);
}

TEST_F(MatchManagerTest, OnTheIceThereIsOneRoundForEight) {
    constexpr std::int32_t curling = 2, coins = 2;
    const auto purse = [] { return GameGlobal::BagModule()->GetItemAmountByTemplateID(coins); };
    LookForMatch(GameMode::CURLING, curling);
    PassUntil([&] { return IsRacing(0); });
    EXPECT_GT(Fight::FightBase::Inst()->FightInfo.RuntimePlayer.teamID, 0);
    const std::int64_t before = purse();
    PassUntil([] { return State() == EGameplayState::Finished; });
    std::vector<int> places;
    for (const auto& member : *Data().GameMatchRoom->GameMembers) {
        const int id = Kavra::Rounds::UserIdOf(*member);
        const auto& results = VerifiedFrame().Global();
        places.push_back(Kavra::Rounds::PlaceOf(match.RuntimeConfig(),
                                                results.GetPlayerRank(VerifiedFrame(), id),
                                                results.IsPassCurGround(VerifiedFrame(), id)));
    }
    std::ranges::sort(places);
    EXPECT_EQ(places, (std::vector{1, 1, 1, 1, 5, 6, 7, 8})) << "a team wins together";

    PassUntil([&] { return exits == 1; });
    EXPECT_TRUE(IsOnTop(UITag::GameChampion));
    const auto& report = *GameGlobal::RaceModule()->last_CLSubmitGameEndDataReq->raceItem;
    EXPECT_EQ(report.isWin, report.rank == 1);
    EXPECT_EQ(report.isWin, report.isChampion);
    const auto& tables = Kavra::Data::GameDataManager::Instance();
    const auto prize = Kavra::Data::RaceReward(tables, GameMode::CURLING, curling, report.isWin ? 1 : 5);
    const auto item = std::ranges::find(*prize->items_id, coins) - prize->items_id->begin();
    PassUntil([&] { return purse() > before; });
    EXPECT_EQ(purse() - before, (*prize->items_num)[static_cast<std::int32_t>(item)]);
    for (int i = 0; i < 100; ++i) Pass();
    EXPECT_EQ(State(), EGameplayState::None);
    EXPECT_EQ(exits, 1);
}

TEST_F(MatchManagerTest, NobodyWaitsForeverForSomebodyWhoDoesNotCome) {
    LookForMatch();
    (*Data().GameMatchRoom->GameMembers)[5]->IsAI = false;
    PassUntil([&] { return match.Room.Client && match.Room.Client->CurrentRoom(); });
    const double began = application.Loop().GameSeconds();
    PassUntil([&] { return match.Room.ClientState() == Client_State::InGame; });
    EXPECT_NEAR(application.Loop().GameSeconds() - began, 3, 0.5);
    PassUntil([&] { return IsRacing(0); });
}

TEST_F(MatchManagerTest, NobodyWaitsForeverForARoomThatNobodyMakes) {
    Data().CreateSingleGameMatchRoom(Varnis::MakeRef<Varnis::Array<std::int32_t>>(1));
    Data().GameMatchRoom->RoomId = "nowhere";
    UIManager::Instance().OpenUI(UITag::Match);
    match.Room.OpConnect([&] { match.Room.OpJoinRoom(); }, "1");
    ASSERT_TRUE(match.Room.Client);
    PassUntil([&] { return !match.Room.Client; });
    PassUntil([] { return !IsOpen(UITag::Match); });
}

// The room of a team stays open until its match begins, so one can leave it and look for another.
TEST_F(MatchManagerTest, WhoLooksForAnotherMatchOnHisWayComesIntoThatOne) {
    LookForMatch();
    PassUntil([&] { return match.Room.Client != nullptr; });
    const auto asked = GameGlobal::Client()->GameMatchModule->StartSingleMatch(1);
    PassUntil([&] { return asked.IsCompleted() && match.Room.Client == nullptr; });
    EXPECT_FALSE(IsOpen(UITag::GameChampion));
    PassUntil([&] { return match.Room.Client != nullptr; });
    MakeSmall({kShort});
    PassUntil([&] { return IsRacing(0); });
}

// Before the race has begun, a team leaves together.
TEST_F(MatchManagerTest, WhoseTeamHasLeftIsHomeAtOnce) {
    LookForMatch();
    PassUntil([] { return BattleWay::Instance().Phase() == BattlePhase::Entering; });
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        const auto id = players.All().front()->Id();
        ASSERT_TRUE(players.Lobby().Get<Gate::Server::MatchRooms>().LeaveQueue(id));
    });
    const std::string failure = Kavra::Data::GameDataManager::Lang("加入房间失败");
    PassUntil([&] { return BattleWay::Instance().Phase() == BattlePhase::Home || ShowsTip(failure); });
    EXPECT_FALSE(ShowsTip(failure));
    EXPECT_EQ(match.Room.Client, nullptr);
}

// The lobby asks a few times for the battle, and then gives up the match.
TEST_F(MatchManagerTest, WhoCannotEnterHisMatchIsHomeOnceItIsGivenUp) {
    Silence silence;
    match.Room.Network = &silence;
    const auto phase = [] { return BattleWay::Instance().Phase(); };
    for (const bool isCutOff : {false, true}) {
        SCOPED_TRACE(isCutOff);
        LookForMatch();
        PassUntil([&] {
            if (isCutOff && phase() == BattlePhase::Entering) match.Room.Client->Disconnect();
            home.Server().Advance(Varnis::TimeSpan::FromSeconds(2));
            return !Data().GameMatchRoom;
        });
        EXPECT_EQ(phase(), BattlePhase::Home);
        EXPECT_EQ(match.Room.Client, nullptr);
        EXPECT_TRUE(ShowsTip(Kavra::Data::GameDataManager::Lang("加入房间失败")));
    }
}

TEST_F(MatchManagerTest, WhoHasOtherFilesThanTheOthersIsTold) {
    LookForMatch();
    PassUntil([&] { return match.Room.Client && match.Room.Client->CurrentRoom(); });
    auto& own = const_cast<Lockstep::AssetDatabase&>(Fight::BattleRuns::Instance().Assets());
    const Changed digest(own.Digest, own.Digest + 1);
    Onlooker bob(rooms, Data().GameMatchRoom->RoomId.Str());
    PassWith(bob, [&] { return exits == 1; });
    EXPECT_EQ(match.Room.Client, nullptr);
    EXPECT_FALSE(IsOpen(UITag::MapRandom));
    EXPECT_EQ(player->Find("infoTxt")->Text(), Kavra::Data::GameDataManager::Lang("match_other_data"));
    Tap("onlyConfBtn");
    PassWith(bob, [&] { return bob.Reads("match_other_data"); });
}

TEST_F(MatchManagerTest, WhoRacesWithoutAFriendOfAnotherVersionIsTold) {
    LookForMatch();
    MakeSmall({kShort});
    PassUntil([&] { return IsRacing(0); });
    // Two others have left word, and one of them has come with the player.
    std::vector<std::int32_t> refused;
    for (const auto& member : *Data().GameMatchRoom->GameMembers) {
        const std::int32_t id = Kavra::Rounds::UserIdOf(*member);
        if (id != OwnDigitId()) refused.push_back(id);
        if (id == OwnDigitId() || refused.size() == 1) member->GameTeamId = "ours";
    }
    match.Room.SetCustomProperties("match_other_program", refused.front());
    match.Room.SetCustomProperties("match_other_data", refused.back());
    GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
    EXPECT_EQ(player->Find("infoTxt")->Text(), Kavra::Data::GameDataManager::Lang("match_other_program"));
    Tap("onlyConfBtn");
}

TEST_F(MatchManagerTest, WhoseCourseIsDamagedIsTold) {
    // The folder has all bundles as they are, but for one that is damaged.
    namespace fs = std::filesystem;
    std::string& root = Code::System::AB::ABSystemImpl::RootPath;
    const fs::path bundles = folder.Path() / "bundles", scenes = bundles / "res/scene";
    fs::create_directories(scenes);
    for (const auto& kind : fs::directory_iterator(fs::absolute(root) / "res"))
        if (kind.path().filename() != scenes.filename())
            fs::create_directory_symlink(kind, bundles / "res" / kind.path().filename());
    std::ofstream(scenes / "course.ab") << "damaged";
    root = bundles.string();

    LookForMatch();
    MakeSmall({kShort});
    PassUntil([&] { return exits == 1; });
    EXPECT_EQ(match.Room.Client, nullptr);
    EXPECT_FALSE(IsOpen(UITag::MapRandom));
    EXPECT_EQ(player->Find("infoTxt")->Text(), Kavra::Data::GameDataManager::Lang("match_no_course"));
    Tap("onlyConfBtn");
}

TEST_F(MatchManagerTest, WhoHasAnotherVersionThanTheServerIsTold) {
    LookForMatch();
    PassUntil([&] { return match.Room.Client != nullptr; });
    const auto answer = match.Room.Client->OnRequestFailed;
    answer(Varnis::Rooms::RoomError::OtherVersion);
    EXPECT_EQ(match.Room.Client, nullptr);
    EXPECT_FALSE(IsOpen(UITag::Match));
    EXPECT_EQ(player->Find("infoTxt")->Text(), Kavra::Data::GameDataManager::Lang("match_other_program"));
    Tap("onlyConfBtn");
}

// Between a log-out and the next login there is no client.
TEST_F(MatchManagerTest, ARoomCanRefuseWhoHasLoggedOut) {
    LookForMatch();
    PassUntil([&] { return match.Room.Client != nullptr; });
    const auto answer = match.Room.Client->OnRequestFailed;
    GameGlobal::Instance().OnReturnLoginWnd();
    ASSERT_EQ(GameGlobal::Client(), nullptr);
    EXPECT_NO_THROW(answer(Varnis::Rooms::RoomError::NoSuchRoom));
    EXPECT_EQ(match.Room.Client, nullptr);
}

TEST_F(MatchManagerTest, WhoComesBackBehindHisFinishLooksOn) {
    constexpr std::int32_t fruitMarket = 3001;
    LookForMatch();
    MakeSmall({fruitMarket});
    // Without these, the round goes on until all have fallen.
    Data().GameMatchRoom->MatchRandomTemplate = nullptr;
    Data().GameMatchRoom->MatchInfoTemplate = nullptr;
    PassUntil([&] { return match.Room.ClientState() == Client_State::InGame; });
    Onlooker bob(rooms, Data().GameMatchRoom->RoomId.Str());
    const auto pass = [&](auto condition) { PassWith(bob, condition); };
    const auto hub = [] { return UIManager::Instance().GetUI(UITag::HUD).Cast<HUDWnd>()->showType; };
    pass([&] {
        RunAhead();
        return hub() == HUDType::GameWeedOut || hub() == HUDType::GameSuccess;
    });
    match.Room.Client->Disconnect();
    pass([&] { return exits == 1; });
    pass([&] { return hub() == HUDType::Gameoperate || hub() == HUDType::GameWatch; });
    ASSERT_EQ(State(), EGameplayState::InProgress);
    EXPECT_EQ(hub(), HUDType::GameWatch);
    const Fight::FightController& course = *Fight::FightBase::FightCtrl();
    EXPECT_TRUE(course.IsJoin());
    EXPECT_NE(course.curLookPlayerIndex, course.localPlayerIndex);
}

// All others are bots, so nobody else knows how the match stands.
TEST_F(MatchManagerTest, WhoIsLostComesBackFromEverywhere) {
    LookForMatch();
    MakeSmall({kShort, kShort, kShort});
    const auto pass = [&](auto condition) { PassUntil(condition); };

    struct Moment {
        const char* Name;
        int Round;
        EGameplayState State;
        bool HasCourse;
        int ComesBackTo;
        bool IsLostAgain = false;  // before the course is there
    };
    constexpr auto none = EGameplayState::None;
    for (const Moment& moment : {Moment{"before the first race", 0, EGameplayState::Waiting, true, 0},
                                 {"in a race", 0, EGameplayState::InProgress, true, 0, true},
                                 {"between two rounds", 0, none, true, 1},
                                 {"while the course loads", 2, none, false, 2},
                                 {"in the last race", 2, EGameplayState::InProgress, true, 2}}) {
        SCOPED_TRACE(moment.Name);
        const auto hasCourse = [] { return Fight::FightBase::FightCtrl() != nullptr; };
        pass([&] {
            return GameManager::Instance().CurGroundCount() == moment.Round && State() == moment.State &&
                   Fight::FightBase::Game() && hasCourse() == moment.HasCourse;
        });
        // Everybody in the room can write these, also to throw out whoever comes back.
        match.Room.SetCustomProperties("CurGroundCount", 99);
        match.Room.SetCustomProperties("AiPlayer", std::vector<std::int32_t>{1, 2, 3});
        match.Room.Client->Disconnect();
        pass([&] { return exits == 1 && !hasCourse(); });
        if (moment.IsLostAgain) {
            pass(
                [&] { return match.Room.IsReconnect() && match.Room.ClientState() == Client_State::InGame; });
            match.Room.Client->Disconnect();
            pass([&] { return exits == 2 && !hasCourse(); });
        }
        exits = 0;
        pass([&] { return IsRacing(moment.ComesBackTo) && hasCourse(); });
        EXPECT_EQ(match.RuntimeConfig().RoundCount, moment.ComesBackTo);
        EXPECT_EQ(match.RuntimeConfig().Map.Id, VerifiedFrame().MapRef().Id);
        EXPECT_FALSE(match.Room.IsReconnect());
    }
    pass([&] { return exits == 1; });
    EXPECT_TRUE(IsOnTop(UITag::GameChampion));
}

// The game server calls whoever was cut off before his first frame, while his client finds back by itself.
TEST_F(MatchManagerTest, ACallDoesNotEndTheReturnToTheSameMatch) {
    LookForMatch();
    MakeSmall({kShort});
    PassUntil([&] { return IsRacing(0) && Fight::FightBase::FightCtrl(); });
    match.Room.Client->Disconnect();
    PassUntil([&] { return exits == 1; });
    PassUntil([&] { return match.Room.IsReconnect() && match.Room.ClientState() == Client_State::InGame; });
    const auto* const client = match.Room.Client.get();
    match.Room.OpConnect([&] { match.Room.OpJoinRoom(); }, "1");
    EXPECT_EQ(match.Room.Client.get(), client);
    PassUntil([&] { return IsRacing(0); });
}

// When both connections fail, the client needs eleven seconds to notice that the lobby is silent.
TEST_F(MatchManagerTest, TheNextLoginLeadsBack) {
    LookForMatch();
    MakeSmall({kShort});
    PassUntil([&] { return IsRacing(0) && Fight::FightBase::FightCtrl(); });
    const double lost = application.Loop().GameSeconds();
    PassUntil([&] {
        if (match.Room.Client && match.Room.Client->IsConnected()) match.Room.Client->Disconnect();
        return application.Loop().GameSeconds() > lost + 13;
    });
    home.Server().Cut();
    ComeBack();
    PassUntil([&] { return IsRacing(0) && Fight::FightBase::FightCtrl(); });
}

// The rooms refuse everybody who is not in the lobby, and the match would be lost.
TEST_F(MatchManagerTest, WhoIsCutOffRightAfterTheCallGoesWithTheNextOne) {
    LookForMatch();
    home.Server().Cut();
    WaitForTheNextCall();
}

TEST_F(MatchManagerTest, WhoIsConnectedAgainButNotInTheLobbyGoesWithTheNextCall) {
    LookForMatch();
    home.Server().Cut();
    const auto& client = GameGlobal::Client();
    Until([&] { return client->IsGameDisconnected(); });
    const auto connected = client->LoginModule->Connect();
    Until([&] { return connected.IsCompleted(); });
    WaitForTheNextCall();
}

TEST_F(MatchManagerTest, WhoIsLostBeforeThereIsARoomGoesWithTheNextCall) {
    LookForMatch();
    MakeSmall({kShort});
    PassUntil([&] { return match.Room.Client != nullptr; });
    match.Room.Client->Disconnect();
    PassUntil([] { return BattleWay::Instance().Phase() == BattlePhase::CutOff; });
    const auto answer = match.Room.Client->OnRequestFailed;
    answer(Varnis::Rooms::RoomError::NoSuchRoom);
    ASSERT_NE(match.Room.Client, nullptr);
    PassUntil([&] { return IsRacing(0); });
}

TEST_F(MatchManagerTest, WhoIsLostOnTheWayHasNoResultsOfTheRaceBefore) {
    LookForMatch();
    MakeSmall({kShort});
    PassUntil([&] { return exits == 1; });
    GameManager::Instance().CompletedRound = 1;
    LookForMatch();
    MakeSmall({kShort});
    PassUntil([] { return BattleWay::Instance().Phase() == BattlePhase::Entering; });
    for (int i = 0; i < 2; ++i) Pass();
    home.Server().Cut();
    ComeBack();
    PassUntil([&] { return IsRacing(0); });
    EXPECT_EQ(GameManager::Instance().CompletedRound, 0);
}

TEST_F(MatchManagerTest, WhoIsLostHasFallenAllTheSame) {
    LookForMatch();
    MakeSmall({kShort});
    const auto race = [&] { PassUntil([&] { return IsRacing(0) && Fight::FightBase::FightCtrl(); }); };
    race();
    Simulation::EventMatchDataNotice fall;
    fall.UUID = OwnDigitId();
    fall.type = Simulation::MatchDataNoticeType::Rebirth;
    match.Results.OnMatchDataNotice(fall);
    match.Room.Client->Disconnect();
    PassUntil([&] { return exits == 1; });
    race();
    match.Results.OnMultiResult({}, false);
    EXPECT_EQ(GameGlobal::RaceModule()->last_CLSubmitGameEndDataReq->speedReborn, 1);
}

TEST_F(MatchManagerTest, WhoHasComeBackBeginsHisNextGameFromItsStart) {
    LookForMatch();
    MakeSmall({kShort});
    const auto race = [&] { PassUntil([&] { return IsRacing(0) && Fight::FightBase::FightCtrl(); }); };
    race();
    match.Room.Client->Disconnect();
    PassUntil([&] { return exits == 1; });
    race();
    match.StartTimeTrial(kShort);
    PassUntil([] { return State() != EGameplayState::None; });
    EXPECT_EQ(State(), EGameplayState::Waiting);
}

// Either the game server does not hear the result, or the client does not hear the answer.
class ResultsTest : public MatchManagerTest, public testing::WithParamInterface<bool> {
protected:
    std::int32_t CountRounds() {
        std::int32_t rounds = 0;
        home.Server().WithPlayers([&](Gate::Server::Players& players) {
            const Gate::Server::Player& ann =
                *players.Find(GameGlobal::Client()->CharacterModule->GetRoleId());
            rounds = ann.Share<Kavra::Data::Proto::QuenRaceInfo>()->TotalGround;
        });
        return rounds;
    }
    // Tells the lobby that the player is out, so that it waits for the report.
    void IsOut() {
        home.Server().WithPlayers([](const Gate::Server::Players& players) {
            players.Lobby().On<Gate::Server::RoundPlayed>()(
                *players.Find(GameGlobal::Client()->CharacterModule->GetRoleId()), {0, 20, false});
        });
    }
    void SetAnswers(bool areThere) {
        home.Server().Change([&](auto& rules) { rules.Faults.NoAnswers = !areThere; });
    }
};

TEST_P(ResultsTest, FollowWhenTheConnectionIsBack) {
    const bool isHeard = GetParam();
    LookForMatch();
    PassUntil([&] { return IsRacing(0); });
    // The server's clock stands still, and a round cannot end before it has begun.
    home.Server().Advance(Varnis::TimeSpan::FromMinutes(5));
    IsOut();
    if (isHeard)
        SetAnswers(false);
    else
        home.Server().Cut();
    match.Results.OnMultiResult({}, false);
    if (isHeard) {
        PassUntil([&] { return CountRounds() == 1; });
        home.Server().Cut();
        SetAnswers(true);
    }
    PassUntil([&] { return exits == 1 && CanTap("onlyConfBtn"); });
    EXPECT_EQ(CountRounds(), isHeard);
    Tap("onlyConfBtn");
    PassUntil([&] { return IsRacing(0) && Fight::FightBase::FightCtrl(); });
    PassUntil([&] { return CountRounds() >= 1; });
    EXPECT_EQ(CountRounds(), 1);
}

INSTANTIATE_TEST_SUITE_P(Of, ResultsTest, testing::Bool());

}  // namespace
}  // namespace Quen

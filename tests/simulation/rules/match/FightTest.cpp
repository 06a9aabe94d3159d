#include "platform/lockstep/entities/BuiltInComponents.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "tests/simulation/rules/match/MatchFrame.h"

namespace Simulation::Testing {
namespace {

using Lockstep::EntityRef;
using Lockstep::Fixed;

TEST(Fight, GoesThroughItsStatesAndRounds) {
    MatchFrame match;
    match.Config().WaitingTime = 1;
    match.Config().StartTime = 2;
    match.Config().MaxTime = 3;
    match.Config().AIPlayers = {match.Runner, {}, match.Runner};  // the second one has no data
    match.Config().AIPlayers[0].UserID = 501;
    match.Config().AIPlayers[2].UserID = 502;
    match.Tick(100);
    EXPECT_EQ(match.Fight().State, EGameplayState::None) << "nobody is there";
    match.Join(0, 101);
    match->Add<Lockstep::MapEntityLink>(match->Create());
    EXPECT_EQ(match->Count<Bot>(), 2);
    EXPECT_EQ(match->Count<Role>(), 3);

    // A tick is a little shorter than a thirtieth of a second.
    std::string ticks;
    for (int tick = 1; tick < 400; ++tick) {
        const EGameplayState before = match.Fight().State;
        match.Tick();
        EXPECT_EQ(match.Global().State, match.Fight().State);
        if (match.Fight().State != before) ticks += std::to_string(tick) + ' ';
    }
    EXPECT_EQ(ticks, "30 91 182 303 ");
    EXPECT_EQ(match->Count<Role>(), 0) << "the course is empty";
    EXPECT_EQ(match->Count<Lockstep::MapEntityLink>(), 0);
    EXPECT_TRUE(match->HasSingleton<Fight>());
    EXPECT_EQ(match.Global().GetPassPlayer(*match), (std::vector{501, 502, 101}));

    match.Config().RoundCount = 1;
    match.Join(0, 101);
    EXPECT_EQ(match.Fight().State, EGameplayState::Waiting);
    EXPECT_EQ(match.Fight().PassCount, 0);
    EXPECT_EQ(match->Count<Role>(), 3);
    EXPECT_FALSE(match.Join(1, 999)) << "was not in the first round";

    for (const auto [entity, fight] : match->Walk<Fight>()) match->Destroy(entity);
    match.Tick();
    EXPECT_TRUE(match->HasSingleton<Fight>()) << "somebody destroyed it, and the next tick needs one";
}

TEST(Fight, ATestBeginsWithItsFirstPlayer) {
    MatchFrame match;
    match.Config().isNormal = false;
    match.Config().WaitingTime = 100;
    match.Tick(5);
    EXPECT_EQ(match.Fight().State, EGameplayState::None);
    const EntityRef first = match.Join(0, 101);
    EXPECT_EQ(match.Fight().State, EGameplayState::InProgress);
    match.Join(1, 101);
    std::string bots;
    for (const auto [entity, bot] : match->Walk<Bot>()) bots += std::to_string(bot->AiIndex) + ' ';
    EXPECT_EQ(bots, "-1 0 ");
    EXPECT_NE(match.Role(first).PlayerType, EPlayerType::AI);
}

TEST(Fight, NobodyComesTwice) {
    MatchFrame match;
    match.Config().PlayerCount = 3;
    const EntityRef first = match.Join(0, 101);
    EXPECT_EQ(match.Join(0, 101), first);
    EXPECT_EQ(match.Join(1, 101), first);
    EXPECT_FALSE(match.Join(0, 102)) << "one player, two characters";
    match.Join(1, 102);
    match.Join(2, 103);
    EXPECT_EQ(match->Count<Role>(), 3);
    EXPECT_FALSE(match.Join(3, 104)) << "all places are taken";
}

TEST(Fight, TheMiddleSeatIsKeptForTheGuestOfHonour) {
    for (const GameMode mode : {GameMode::CommonMatch, GameMode::PersonalChallenge}) {
        MatchFrame match;
        match.Config().GameMode = mode;
        match.Config().vipId = 105;
        for (int i = 0; i < 3; ++i) EXPECT_NE(match.Role(match.Join(i + 1, 101 + i)).startPositionIndex, 2);
        EXPECT_EQ(match.Role(match.Join(4, 104)).startPositionIndex, 2) << "no other one is left";
        EXPECT_EQ(match.Role(match.Join(5, 105)).startPositionIndex, 2);
        EXPECT_EQ(match.Role(match.Join(6, 106)).startPositionIndex, 0);
    }
}

TEST(Fight, ALevelSetPlacesPlayers) {
    MatchFrame match;
    auto level = std::make_shared<LevelConfig>();
    level->levelSets.resize(2);
    level->levelSets[1].playerCount = 3;
    // The second and the third seat are not on this course.
    level->levelSets[1].fixedSeat = {{1, 3, {7, 0, 0}}, {1, 9, {8, 0, 0}}, {4, 1, {8, 0, 0}}, {1, 3, {}}};
    match.Course->levelConfig.Id = match.Assets.Add(level, "level");
    match.Config().levelSetId = 2;
    const EntityRef first = match.Join(0, 101);
    EXPECT_EQ(match.Role(first).startPositionIndex, 2);
    EXPECT_EQ(match->Get<Lockstep::Transform3D>(first).Position.X, 7);
    EXPECT_EQ(match.Config().PlayerCount, 3);
    EXPECT_NE(match.Role(match.Join(1, 102)).startPositionIndex, 2)
        << "a seat that is none leaves the choice";
    match.Config().levelSetId = 3;
    FightRules::InitLevelConfig(*match, match.Fight());
    EXPECT_EQ(match.Config().levelSetId, 0);
}

TEST(Fight, WithoutAPlaceToStartFromSomebodyStillPlays) {
    MatchFrame match;
    match.Course->startGrounps.clear();
    match.Config().WaitingTime = 1;
    match.Join(0, 101);
    const EntityRef second = match.Join(1, 102);
    EXPECT_EQ(match.Role(second).PlayerRef, 1);
    EXPECT_EQ(match.Lines.back(), "玩家102没有找到出生点,-1");
}

TEST(Fight, ACharacterOfTheMapTakesNoPart) {
    MatchFrame match;
    match.Config().PlayerCount = 2;
    match.Config().MaxTime = 1;
    const EntityRef dummy = match->Create(match.Runner.PlayerPrototype);
    match.Role(dummy).PlayerRef = RoleRules::NoPlayer;  // as RoleSystem does
    const auto characters = match.Race(2);
    EXPECT_EQ(match->Count<Role>(), 3);
    match.Tick(40);
    EXPECT_EQ(match.Results(), "2 passed, 1 passed");
    EXPECT_EQ(match.Role(dummy).task.rank, 0);
}

TEST(Fight, NobodyIsEliminatedBeforeTheRace) {
    MatchFrame match;
    match.Config().LevelType = LevelType::Eliminate;
    match.Config().PlayerCount = 10;
    match.Config().MaxPassCount = 5;
    match.Config().WaitingTime = 1;
    FightRules::CheckPlayerFinish_Eliminate(*match, match.Fight(), match.Join(0, 101));
    EXPECT_EQ(match.Fight().LossCount, 0);

    const auto characters = match.Race(2);
    match.Tick(10);
    EXPECT_EQ(match.Fight().State, EGameplayState::InProgress);
    FightRules::CheckPlayerFinish_Eliminate(*match, match.Fight(), characters[0]);
    match.Tick();
    EXPECT_EQ(match.Fight().State, EGameplayState::Finished) << "eight never came, and one is left";
    EXPECT_EQ(match.Results(), "5, 1 passed");
}

// Where a fall is the end, a character that is out must not be seen again, not even in predicted frames.
TEST(Fight, WhoeverIsOutStaysOut) {
    for (const bool isGuess : {false, true}) {
        MatchFrame match;
        match.Config().LevelType = LevelType::Eliminate;
        match.Config().PlayerCount = 5;
        match.Config().MaxPassCount = 1;
        const EntityRef character = match.Race(5)[0];
        match->SetPredicted(isGuess);
        RoleRules::Die(*match, match.Role(character));
        for (int tick = 0; tick < 100; ++tick) {
            match.Tick();
            RoleRules::Update(*match, match.Role(character));
            EXPECT_FALSE(RoleRules::Is(match.Role(character), RoleRules::IsEnable));
        }
    }
}

// How a round of this type ends, and the results that are kept of five characters.
struct End {
    const char* Name;
    Simulation::LevelType LevelType;
    int MaxPassCount;
    void (*Play)(MatchFrame& match, const std::vector<EntityRef>& characters);
    const char* Results;
    bool IsChallenge = false;
};

class Ends : public testing::TestWithParam<End> {};

TEST_P(Ends, RankEverybody) {
    const End& end = GetParam();
    MatchFrame match;
    match.Config().LevelType = end.LevelType;
    match.Config().MaxPassCount = static_cast<std::uint8_t>(end.MaxPassCount);
    match.Config().PlayerCount = 5;
    match.Config().MaxTime = 5;
    if (end.IsChallenge) match.Config().GameMode = GameMode::PersonalChallenge;
    if (end.LevelType == LevelType::Oppose)
        match.Course->startGrounps.push_back(match.Course->startGrounps[0]);
    const std::vector<EntityRef> characters = match.Race(5);
    end.Play(match, characters);
    for (int tick = 0; tick < 200 && match.Fight().State == EGameplayState::InProgress; ++tick) match.Tick();
    EXPECT_EQ(match.Fight().State, EGameplayState::Finished);
    EXPECT_EQ(match.Results(), end.Results);
    for (const EntityRef character : characters)
        EXPECT_TRUE(RoleRules::Is(match.Role(character), RoleRules::IsFinished));
}

const End AllEnds[] = {
    {"Speed", LevelType::Speed, 3,
     [](MatchFrame& match, const std::vector<EntityRef>& characters) {
         for (const int index : {2, 0, 2, 1})
             FightRules::CheckPlayerFinish_Speed(*match, match.Fight(), characters[index]);
     },
     "2 passed, 3 passed, 1 passed, 5, 4"},
    {"SpeedWithoutLimit", LevelType::Speed, 0,
     [](MatchFrame& match, const std::vector<EntityRef>& characters) {
         FightRules::CheckPlayerFinish_Speed(*match, match.Fight(), characters[0]);
     },
     "1 passed, 5 passed, 4 passed, 3 passed, 2 passed"},
    {"SpeedAsAChallenge", LevelType::Speed, 5, [](MatchFrame&, const std::vector<EntityRef>&) {},
     "1, 2, 3, 4, 5", true},
    {"Eliminate", LevelType::Eliminate, 3,
     [](MatchFrame& match, const std::vector<EntityRef>& characters) {
         for (const int index : {4, 1}) {
             FightRules::CheckPlayerFinish_Eliminate(*match, match.Fight(), characters[index]);
             EXPECT_FALSE(RoleRules::Is(match.Role(characters[index]), RoleRules::IsEnable));
         }
     },
     "1 passed, 2, 2 passed, 3 passed, 3"},
    {"EliminateAllAtOnce", LevelType::Eliminate, 1,
     [](MatchFrame& match, const std::vector<EntityRef>& characters) {
         for (const int index : {4, 1, 0, 3, 2})
             FightRules::CheckPlayerFinish_Eliminate(*match, match.Fight(), characters[index]);
     },
     "-1, 0, 1 passed, -2, 1"},
    {"Integral", LevelType::Integral, 2,
     [](MatchFrame& match, const std::vector<EntityRef>& characters) {
         RoleRules::TaskScoreChange(*match, match.Role(characters[3]), 79);
         RoleRules::TaskScoreChange(*match, match.Role(characters[1]), 80);
         RoleRules::TaskScoreChange(*match, match.Role(characters[2]), 5);
         RoleRules::TaskScoreChange(*match, match.Role(characters[4]), 5);
         EXPECT_TRUE(RoleRules::Is(match.Role(characters[1]), RoleRules::IsEnable)) << "he cheers";
     },
     "5, 1 passed, 3, 2 passed, 4"},
    {"Oppose", LevelType::Oppose, 3,
     [](MatchFrame& match, const std::vector<EntityRef>& characters) {
         for (int i = 0; i < 5; ++i) match.Role(characters[i])._teamIndex = i % 2 + 1;
         match.Tick(200);
         EXPECT_EQ(match.Fight().State, EGameplayState::InProgress) << "no team is ahead";
         for (const char* const goal : {"goal2", "goal3", "goal0", "goal", ""})
             FightRules::AddIceBallScore(*match, match.Fight(), 2, goal, characters[3]);
         FightRules::AddIceBallScore(*match, match.Fight(), 1, "goal1", characters[0]);
     },
     "1, 2 passed, 3, 1 passed, 2"},
};
INSTANTIATE_TEST_SUITE_P(Fight, Ends, testing::ValuesIn(AllEnds),
                         [](const auto& end) { return std::string(end.param.Name); });

// The goal of the first team is at 10, that of the second one at -10.
TEST(Fight, ADrawIsDecidedByWhereTheBallsLie) {
    const std::string first = "1 passed, 2", second = "2, 1 passed";
    const std::pair<std::vector<int>, std::set<std::string>> games[] = {
        {{3}, {first}}, {{-1}, {second}}, {{1, -9, -8}, {second}}, {{0}, {first, second}}};
    for (const auto& [places, results] : games) {
        MatchFrame match;
        match.Config().LevelType = LevelType::Oppose;
        match.Config().MaxPassCount = 2;
        match.Config().MaxTime = 5;
        match.Course->startGrounps.push_back(match.Course->startGrounps[0]);
        const auto characters = match.Race(2);
        for (int team = 1; team <= 2; ++team) {
            match.Role(characters[team - 1])._teamIndex = team;
            const EntityRef goal = match->Create();
            match->Add<GoalArea>(goal).id = team;
            match->Add<Lockstep::Transform3D>(goal).Position = {0, 0, team == 1 ? 10 : -10};
        }
        for (const int place : places) {
            const EntityRef ball = match->Create();
            match->Add<ItemIceBall>(ball);
            match->Add<Lockstep::Transform3D>(ball).Position = {2, 0, place};
        }
        match.Tick(34 * 30);
        EXPECT_EQ(match.Fight().State, EGameplayState::InProgress);
        match.Tick(2 * 30);
        EXPECT_EQ(match.Fight().State, EGameplayState::Finished);
        EXPECT_TRUE(results.contains(match.Results())) << match.Results() << " with a ball at " << places[0];
    }
}

TEST(Fight, GoalsReleaseGoldNearTheEnd) {
    static std::vector<IceBallEnum> balls;
    MatchFrame match;
    match.Game.Hooks.GenerateIceBall = [](Frame&, IceBallEnum kind) { balls.push_back(kind); };
    match.Config().LevelType = LevelType::Oppose;
    match.Config().MaxTime = 100;
    match.Race(1);
    const auto score = [&](Fixed time) {
        match.Fight().StateTime = time;
        FightRules::AddIceBallScore(*match, match.Fight(), 1, "goal1", {});
    };
    score(10);
    score(11);
    match->Add<ItemIceBall>(match->Create()).type = IceBallEnum::Gold;
    score(12);
    EXPECT_EQ(balls, (std::vector{IceBallEnum::Common, IceBallEnum::Gold, IceBallEnum::Common}));
}

}  // namespace
}  // namespace Simulation::Testing

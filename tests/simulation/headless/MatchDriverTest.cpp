#include <filesystem>
#include <set>

#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/ReplaceFile.h"
#include "platform/lockstep/run/Runner.h"
#include "simulation/headless/CoursePlayer.h"
#include "simulation/headless/MatchDriver.h"
#include "simulation/headless/MatchSetup.h"
#include "simulation/headless/ReplayFile.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "tests/framework/core/base/ErrorOf.h"

namespace Simulation {
namespace {

constexpr auto Tick = Lockstep::TickLength(30);
constexpr int Participants = 6;

const Lockstep::AssetDatabase& Data() {
    static const Lockstep::AssetDatabase& assets =
        *new Lockstep::AssetDatabase(LoadBattleData("data/battle"));
    return assets;
}

// A match as one client plays it. People have the user ids from 1 on, and bots the next ones.
class Match {
public:
    explicit Match(std::vector<Course> courses, int seed = 1, int people = 1, int user = 1)
        : courses_(std::move(courses)), seed_(seed), people_(people), user_(user) {
        runs_.Callbacks().GameStarted.Add([this](auto& game) {
            game_ = &game;
            Driver.Join(*game_);
        });
        runs_.Callbacks().GameDestroyed.Add([this](auto&) { game_ = nullptr; });
        runs_.Callbacks().PollInput.Add([this](auto& poll) {
            loaded_ = TheFrame().IsRoundOver() ? loaded_ + 1 : 0;
            if (loaded_ == 0 || loaded_ > TicksToLoad) Driver.Update(*game_);
            poll.Set(player_.Play(TheFrame(), poll.Player));
        });
    }
    void Start() {
        Lockstep::StartParameters parameters;
        parameters.RuntimeConfig = std::make_shared<RuntimeConfig>(*ConfigOf(0));
        parameters.RecordingFlags = 1;
        run_ = &runs_.Start("match", std::move(parameters));
    }
    void StartIn(Lockstep::Relay& room) {
        Lockstep::StartParameters parameters;
        parameters.RuntimeConfig = std::make_shared<RuntimeConfig>(*ConfigOf(0));
        parameters.GameMode = Lockstep::RunMode::Multiplayer;
        parameters.NetworkClient = room.Connect();
        run_ = &runs_.Start("client " + std::to_string(user_), std::move(parameters));
    }
    void Replay(std::vector<std::uint8_t> recording) {
        Lockstep::StartParameters parameters;
        parameters.GameMode = Lockstep::RunMode::Replay;
        parameters.ReplayProvider = std::make_shared<std::vector<std::uint8_t>>(std::move(recording));
        run_ = &runs_.Start("replay", std::move(parameters));
    }
    void PlayTick() { runs_.Update(Tick); }
    // Returns false if the match takes longer than any match should.
    bool PlayToTheEnd() {
        for (int tick = 0; tick < 30 * MatchDriver::LongestRound; ++tick) {
            PlayTick();
            if (Driver.IsOver()) return true;
        }
        return false;
    }
    bool IsRunning() const { return game_ != nullptr; }
    const Frame& TheFrame() const { return static_cast<const Frame&>(*game_->VerifiedFrame()); }
    std::vector<std::uint8_t> Recording() const {
        return {run_->Recording().begin(), run_->Recording().end()};
    }

    std::string Lines;  // warnings and errors
    int TicksToLoad =
        0;  // ticks between the end of a round and the moment at which this client is ready for the next one
    MatchDriver Driver{[this](int round) { return ConfigOf(round); },
                       [this](int) { return MakePlayer(Data(), EPlayerType::Player, user_, "Player"); }};

private:
    std::optional<RuntimeConfig> ConfigOf(int round) const {
        if (round >= static_cast<int>(courses_.size())) return {};
        const Course& course = courses_[static_cast<std::size_t>(round)];
        RuntimeConfig config;
        config.Seed = seed_;
        SetMap(config, Data(), *FindBattleAsset(Data(), course.Map));
        config.LevelType = course.Type;
        config.MaxTime = course.MaxTime;
        config.GameMode = GameMode::CommonMatch;
        config.isNormal = true;
        config.PlayerCount = Participants;
        config.MaxPassCount = static_cast<std::uint8_t>(Participants / 2);
        for (int id = people_ + 1; id <= Participants; ++id)
            config.AIPlayers.push_back(MakePlayer(Data(), EPlayerType::AI, id, "Bot"));
        return config;
    }

    const std::vector<Course> courses_;
    const int seed_;
    const int people_;
    const int user_;
    int loaded_ = 0;
    const RulesDefinition definition_{"."};
    Lockstep::Runners runs_{definition_, Data(), [this](Lockstep::LogLevel level, std::string_view line) {
                                if (level != Lockstep::LogLevel::Debug) Lines.append(line) += '\n';
                            }};
    const Lockstep::Runner* run_ = nullptr;
    Lockstep::Game* game_ = nullptr;
    CoursePlayer player_;
};

const std::vector<Course> TwoRaces(2, {"Map/Promenade/Promenade", LevelType::Speed, 60});

TEST(MatchDriver, WhoeverPassesGoesOn) {
    Match match(TwoRaces);
    match.Start();
    std::vector<std::int32_t> passed;
    while (passed.size() < 3 || match.TheFrame().Global().State != EGameplayState::None) {
        match.PlayTick();
        passed = match.TheFrame().Global().GetPassPlayer(match.TheFrame());
    }
    match.PlayTick();
    const RuntimeConfig& config = match.TheFrame().RuntimeConfig();
    EXPECT_EQ(config.RoundCount, 1);
    EXPECT_EQ(config.PlayerCount, 3);
    std::erase(passed, 1);
    std::vector<std::int32_t> bots;
    for (const RuntimePlayer& bot : config.AIPlayers) bots.push_back(bot.UserID);
    EXPECT_EQ(bots, passed);
    match.PlayTick();
    EXPECT_EQ(match.TheFrame().Count<Role>(), 3);

    ASSERT_TRUE(match.PlayToTheEnd());
    std::vector<int> ranking = MatchDriver::Ranking(match.TheFrame());
    EXPECT_EQ(std::set(ranking.begin(), ranking.begin() + 3).size(), 3u);
    for (const int bot : bots) EXPECT_LT(std::ranges::find(ranking, bot), ranking.begin() + 3);
    std::ranges::sort(ranking);
    EXPECT_EQ(ranking, (std::vector{1, 2, 3, 4, 5, 6}));
    EXPECT_EQ(match.Lines, "");
}

// The round begins for both clients with the data of the quick one. The slow one computes the same ticks as
// soon as it is ready.
TEST(MatchDriver, AClientMayLoadMuchLongerThanOthersWait) {
    Lockstep::Relay room;
    Match quick(TwoRaces, 1, 2, 1), slow(TwoRaces, 1, 2, 2);
    slow.TicksToLoad = 750;
    quick.StartIn(room);
    slow.StartIn(room);
    std::map<int, std::uint64_t> quickOnes, slowOnes;  // checksums of the second round
    int behind = 0;
    for (int tick = 0; tick < 30 * 120 && slowOnes.size() < 300; ++tick) {
        room.Update(Tick);
        for (auto& [match, checksums] : {std::tie(quick, quickOnes), std::tie(slow, slowOnes)}) {
            match.PlayTick();
            const Frame* const frame = match.IsRunning() ? &match.TheFrame() : nullptr;
            if (frame && frame->Config().Round() == 1) checksums[frame->Number()] = frame->Checksum();
        }
        if (quick.IsRunning() && slow.IsRunning())
            behind = std::max(behind, quick.TheFrame().Number() - slow.TheFrame().Number());
    }
    EXPECT_GT(behind, 250);
    EXPECT_EQ(slowOnes.size(), 300u);
    for (const auto& [tick, checksum] : slowOnes)
        if (quickOnes.contains(tick)) ASSERT_EQ(checksum, quickOnes[tick]) << "tick " << tick;
    EXPECT_EQ(quick.Lines, "");
    EXPECT_EQ(slow.Lines, "");
}

TEST(Replay, ComesOutTheSameOrNamesTheTick) {
    Match match(TwoRaces);
    match.Start();
    ASSERT_TRUE(match.PlayToTheEnd());
    const std::uint64_t checksum = match.TheFrame().Checksum();
    const int last = match.TheFrame().Number();

    const std::filesystem::path file = testing::TempDir() + "match.replay";
    SaveReplay(file, match.Recording());
    Match replay({});
    replay.Replay(LoadReplay(file));
    for (int tick = 0; tick < last + 10; ++tick) replay.PlayTick();
    ASSERT_TRUE(replay.IsRunning()) << replay.Lines;
    EXPECT_EQ(replay.TheFrame().Number(), last);
    EXPECT_EQ(replay.TheFrame().Checksum(), checksum);

    Match other({});
    other.Replay(LoadReplay(file));
    for (int tick = 0; tick < 200; ++tick) other.PlayTick();
    ++const_cast<Frame&>(other.TheFrame()).Global().Unused;
    const int changed = other.TheFrame().Number();
    other.PlayTick();
    EXPECT_FALSE(other.IsRunning());
    EXPECT_EQ(other.Lines,
              "the run has ended: tick " + std::to_string(changed + 1) + " differs from the recording\n");
    std::filesystem::remove(file);
}

TEST(Replay, RefusesWhatIsNoWholeReplay) {
    Match match(TwoRaces);
    match.Start();
    for (int tick = 0; tick < 10; ++tick) match.PlayTick();
    const std::filesystem::path path = testing::TempDir() + "broken.replay";
    const auto errorOf = [&](const std::vector<std::uint8_t>& bytes) {
        Varnis::IO::ReplaceFile(path, bytes);
        return ErrorOf([&] { LoadReplay(path); });
    };
    std::vector<std::uint8_t> recording = match.Recording();
    SaveReplay(path, recording);
    const std::vector<std::uint8_t> whole = Varnis::IO::ReadAllBytes(path);
    EXPECT_EQ(errorOf(whole), "no error");
    for (const std::size_t size : {std::size_t{20}, whole.size() / 2, whole.size() - 1})
        EXPECT_EQ(errorOf({whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(size)}),
                  path.string() + " is damaged");
    std::vector<std::uint8_t> damaged = whole;
    ++damaged[damaged.size() / 2];
    EXPECT_EQ(errorOf(damaged), path.string() + " is damaged");
    EXPECT_EQ(errorOf({}), path.string() + " is no replay");
    EXPECT_EQ(errorOf(recording), path.string() + " is no replay");
    EXPECT_EQ(ErrorOf([] { LoadReplay("/dev/zero"); }), "/dev/zero is no replay");

    ++recording[0];
    SaveReplay(path, recording);
    EXPECT_EQ(ErrorOf([&] { LoadReplay(path); }),
              path.string() + " was recorded by another version of the game");
    SaveReplay(path, {});
    EXPECT_EQ(ErrorOf([&] { LoadReplay(path); }), path.string() + " is damaged");
    std::filesystem::remove(path);
}

// A round with bots and one player on each course.
class CourseTest : public testing::TestWithParam<Course> {};

TEST_P(CourseTest, ComesToAnEnd) {
    for (const int seed : {1, 2}) {
        Match match({GetParam()}, seed);
        match.Start();
        ASSERT_TRUE(match.PlayToTheEnd());
        EXPECT_EQ(match.TheFrame().Global().GetPassPlayer(match.TheFrame()).size(), Participants / 2u);
        EXPECT_EQ(match.Lines, "");
    }
}

INSTANTIATE_TEST_SUITE_P(Courses, CourseTest, testing::ValuesIn(Courses), [](const auto& test) {
    return std::string(test.param.Map.substr(test.param.Map.rfind('/') + 1));
});

}  // namespace
}  // namespace Simulation

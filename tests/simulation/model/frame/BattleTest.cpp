#include <filesystem>

#include "platform/lockstep/run/Runner.h"
#include "simulation/model/frame/FrameDump.h"
#include "simulation/model/text/BattleData.h"
#include "tests/simulation/model/BattleFrame.h"

namespace Simulation::Testing {
namespace {

using namespace std::chrono_literals;

// A match on this device with two players, on a course of data/battle.
struct Match {
    Match() {
        Runs.Callbacks().GameStarted.Add([this](auto& game) {
            Battle = &static_cast<Frame&>(game.Frame());
            RuntimePlayer player;
            player.Nickname = "Zoe";
            game.SendPlayerData(1, player);
        });
        Runs.Callbacks().PollInput.Add([](auto& poll) {
            Input input;
            input.CameraYaw = poll.Tick;
            input.Rush = poll.Tick % 4 == poll.Player;
            poll.Set(input);
        });
        auto config = std::make_shared<RuntimeConfig>();
        config->Map.Id = Assets.Find("battle/Map/Meadow/Meadow")->Guid;
        Lockstep::StartParameters parameters;
        parameters.RuntimeConfig = config;
        parameters.LocalPlayerCount = 2;
        Runs.Start("test", parameters);
        Runs.Update(500ms);
    }

    std::vector<std::string> Lines;
    BareBattle Game{std::filesystem::temp_directory_path().string()};
    Lockstep::AssetDatabase Assets = LoadBattleData("data/battle");
    Lockstep::Runners Runs{Game, Assets,
                           [this](Lockstep::LogLevel, std::string_view line) { Lines.emplace_back(line); }};
    Frame* Battle = nullptr;
};

TEST(Battle, RunsOnACourseAndGoesOnFromASnapshot) {
    Match match;
    ASSERT_TRUE(match.Battle);
    EXPECT_EQ(match.Lines, std::vector<std::string>());
    Frame& frame = *match.Battle;
    EXPECT_GT(frame.Number(), 10);
    EXPECT_GT(frame.EntityCount(), 0);
    EXPECT_EQ(frame.GetPlayerInput(0).CameraYaw, frame.Number());
    EXPECT_EQ(frame.GetPlayerData(1)->Nickname, "Zoe");
    EXPECT_EQ(frame.Global().vipPos, -1);

    std::vector<std::uint8_t> snapshot;
    frame.Snapshot(snapshot);
    Match other;
    other.Runs.Update(300ms);
    EXPECT_NE(other.Battle->Checksum(), frame.Checksum());
    other.Battle->Load(snapshot);
    EXPECT_EQ(other.Battle->Checksum(), frame.Checksum());
    EXPECT_EQ(DumpFrame(*other.Battle), DumpFrame(frame));
    ++snapshot[0];
    EXPECT_THROW(other.Battle->Load(snapshot), std::invalid_argument) << "another schema";
}

TEST(Battle, ADumpNamesTheFieldThatDiffers) {
    const Match match;
    Frame& frame = *match.Battle;
    const Lockstep::EntityRef entity = frame.Create();
    Role& role = frame.Add<Role>(entity);
    role.roleCheckPoints = frame.Heap().AllocateList<RoleCheckPoint>();
    frame.Heap().Resolve(role.roleCheckPoints).Add({.level = 3});
    const std::string before = DumpFrame(frame);
    EXPECT_EQ(FirstDifference(before, DumpFrame(frame)), "");

    frame.Heap().Resolve(role.roleCheckPoints)[0].level = 4;
    EXPECT_EQ(FirstDifference(before, DumpFrame(frame)),
              "Role / " + std::to_string(entity.Index) + ".1 / roleCheckPoints / 0 / level: 3 | level: 4");
    frame.RuntimeConfig().LevelType = LevelType::Oppose;
    EXPECT_EQ(FirstDifference(before, DumpFrame(frame)), "RuntimeConfig / LevelType: 0 | LevelType: Oppose");

    RuntimeConfig other = frame.RuntimeConfig();
    other.PlayerCount = 9;
    EXPECT_EQ(match.Game.DifferenceOf(other, frame.RuntimeConfig()),
              "RuntimeConfig / PlayerCount: 9 | PlayerCount: 0");

    const std::string own = DumpFrame(frame);
    frame.AnnounceRound(std::make_unique<RuntimeConfig>());
    EXPECT_EQ(DumpFrame(frame), own) << "what only the view reads is no part of the frame";
    frame.Destroy(frame.Create());
    EXPECT_TRUE(FirstDifference(own, DumpFrame(frame)).starts_with("checksum"));
}

TEST(Battle, ADumpOfOneListInManyPlacesEnds) {
    const Match match;
    auto& heap = match.Battle->Heap();
    const auto numbers = heap.AllocateList<std::int32_t>();
    for (int i = 0; i < 100000; ++i) heap.Resolve(numbers).Add(i);
    TeamFightSetting& teams = match.Battle->Add<TeamFightSetting>(match.Battle->Create());
    teams.indexPos = heap.AllocateList<IntLists>();
    for (int i = 0; i < 100000; ++i) heap.Resolve(teams.indexPos).Add({numbers});
    EXPECT_LT(DumpFrame(*match.Battle).size(), 20'000'000u);
}

TEST(Battle, WritesADumpWhenAnotherClientComputesADifferentFrame) {
    const Match match;
    match.Game.OnChecksumsDiffer(*match.Battle, 7, "../other");
    const std::string name = "/frame" + std::to_string(match.Battle->Number()) + ".txt";
    const auto path = std::filesystem::temp_directory_path().string() + name;
    EXPECT_EQ(std::filesystem::file_size(path), DumpFrame(*match.Battle).size());
    std::filesystem::remove(path);

    const BattleFrame frame;
    BareBattle("/dev/null/dumps").OnChecksumsDiffer(*frame, 7, "other");
    EXPECT_EQ(frame.Lines, (std::vector<std::string>{"cannot write /dev/null/dumps/frame0.txt"}));
}

}  // namespace
}  // namespace Simulation::Testing

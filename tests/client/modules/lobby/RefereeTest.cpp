#include <future>

#include "framework/rooms/wire/Snapshots.h"
#include "gate/server/Flags.h"
#include "gate/server/MatchRooms.h"
#include "platform/lockstep/run/Runner.h"
#include "simulation/model/frame/RuntimeConfig.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "tests/client/modules/MatchFixture.h"

namespace Kavra::Client {
namespace {

using Lockstep::PlayerData;
using Simulation::RuntimeConfig;
using Simulation::RuntimePlayer;

class RefereeTest : public MatchFixture {
protected:
    using Referee = std::shared_ptr<Varnis::Rooms::Referee>;
    std::future<Referee> Ask(const KavraClient& client, const Varnis::Text& room) {
        const auto referee = std::make_shared<std::promise<Referee>>();
        WithPlayer(client, [&](Gate::Server::Player& player) {
            player.Lobby().Get<Gate::Server::MatchRooms>().SendReferee(
                room, [referee](auto sent) { referee->set_value(sent); });
        });
        return referee->get_future();
    }
    Referee Call(const KavraClient& client, const Varnis::Text& room) { return Ask(client, room).get(); }
};

TEST_F(RefereeTest, PutsRightWhatClientsSay) {
    KavraClient& ann = Join("ann");
    WithPlayer(ann, [](Gate::Server::Player& player) {
        constexpr int push = 13, shorterWait = 11;  // eight seconds, less one
        for (const int skill : {push, shorterWait})
            Gate::Server::Flags::Set(player, Data::GameDataManager::GetSkillFlagKey(skill), 1);
    });
    BeginRace({&ann});
    const auto referee = Call(ann, RoomOf(ann)->RoomId);
    ASSERT_NE(referee, nullptr);
    const RuntimeConfig first = RuntimeConfig::FromByteArray(referee->Start().Config);
    EXPECT_EQ(referee->Start().TicksPerSecond, 30);
    EXPECT_EQ(first.PlayerCount, 32);
    EXPECT_EQ(first.AIPlayers.size(), 31u);
    EXPECT_EQ(first.Seed, RoomOf(ann)->RandomSeed);

    const std::string number = ann.CharacterModule->GetDigitId().Str();
    const auto say = [&](const std::string& who, RuntimePlayer self, RuntimeConfig round) {
        PlayerData data{0, RuntimePlayer::ToByteArray(self), RuntimeConfig::ToByteArray(round)};
        return referee->Correct(who, data) ? std::optional(data) : std::nullopt;
    };
    RuntimePlayer liar;
    liar.skill.type = Simulation::SkillType::Hit;
    RuntimeConfig rules = first;
    rules.MaxTime = 2;
    rules.Seed = 0;
    const auto said = say(number, liar, rules);
    ASSERT_TRUE(said);
    const RuntimePlayer self = RuntimePlayer::FromByteArray(said->Data);
    EXPECT_EQ(std::to_string(self.UserID), number);
    EXPECT_EQ(self.skill.type, Simulation::SkillType::Push);
    EXPECT_EQ(self.skill.maxCD, 7);
    EXPECT_TRUE(self.PlayerPrototype);
    const RuntimeConfig heard = RuntimeConfig::FromByteArray(said->Config);
    EXPECT_EQ(heard.Seed, first.Seed);
    EXPECT_EQ(heard.MaxTime, Tables()->GetMapTemplate((*RoomOf(ann)->FixedMap)[0])->TimeLim);

    EXPECT_FALSE(say("7", liar, first)) << "somebody else";
    rules.RoundCount = 1;
    EXPECT_FALSE(say(number, liar, rules)) << "the first round is not over";
    rules.RoundCount = 3;
    EXPECT_FALSE(say(number, liar, rules)) << "there are three rounds";
    PlayerData broken{0, {}, {1, 2, 3}};
    EXPECT_FALSE(referee->Correct(number, broken));

    EXPECT_EQ(Call(ann, "no such room"), nullptr);
}

// All races wait for the same thread, and each referee takes its time.
TEST_F(RefereeTest, DoesNotComeWithoutEnd) {
    KavraClient& ann = Join("ann");
    ASSERT_TRUE(Result(ann.GameMatchModule->StartSingleMatch(Race)));
    Until([&] { return MembersOf(ann) == 1; });
    const Varnis::Text room = RoomOf(ann)->RoomId;
    std::vector<std::future<Referee>> asked;
    const auto ask = [&] {
        for (int i = 0; i < 120; ++i) asked.push_back(Ask(ann, room));
    };
    const auto count = [&] {
        EXPECT_NE(asked.back().get(), nullptr) << "the last match has none";
        asked.pop_back();
        return std::ranges::count_if(std::exchange(asked, {}),
                                     [](auto& one) { return one.get() != nullptr; });
    };
    ask();
    Wait(10);
    Until([&] { return MembersOf(ann) == 32; });
    ASSERT_TRUE(Result(ann.GameMatchModule->CreateDetsimRoomSuccess()));
    EXPECT_EQ(count(), 0);
    ask();
    Wait(1);
    EXPECT_EQ(count(), 0);
}

TEST_F(RefereeTest, WaitsForNobodyWhoHasLeftTheRace) {
    KavraClient &ann = Join("ann"), &bob = Join("bob");
    BeginRace({&ann, &bob});
    WithPlayer(bob, [](Gate::Server::Player& player) {
        player.Lobby().Get<Gate::Server::MatchRooms>().LeaveRace(player.Id());
    });
    const auto referee = Call(ann, RoomOf(ann)->RoomId);
    ASSERT_NE(referee, nullptr);
    EXPECT_EQ(referee->PeopleCount(), 1);
    EXPECT_FALSE(referee->Knows(bob.CharacterModule->GetDigitId().Str()));
}

// Whoever comes late goes on from the referee's frame, so it has to be the one that all clients compute.
TEST_F(RefereeTest, HasTheFrameOfTheMatch) {
    KavraClient& ann = Join("ann");
    BeginRace({&ann});
    const auto referee = Call(ann, RoomOf(ann)->RoomId);
    ASSERT_NE(referee, nullptr);
    const Lockstep::StartData& start = referee->Start();

    // What a client passes on to the referee in place of the room.
    struct Ears : Lockstep::TransportListener {
        explicit Ears(Varnis::Rooms::Referee& referee) : Referee(referee) {}
        void OnStarted(std::uint32_t, const Lockstep::StartData&) override {}
        void OnTick(const Lockstep::ConfirmedTick& tick) override { Referee.OnTick(tick); }
        void OnClosed(std::string_view) override {}
        Varnis::Rooms::Referee& Referee;
    } ears(*referee);
    const Simulation::RulesDefinition definition{"."};
    const Lockstep::AssetDatabase assets = Simulation::LoadBattleData("data/battle");
    const Lockstep::LogSink log = [](Lockstep::LogLevel, std::string_view) {};
    const auto config = std::make_shared<RuntimeConfig>(RuntimeConfig::FromByteArray(start.Config));
    Lockstep::Relay relay;
    Lockstep::Runners client(definition, assets, log);
    client.Start("ann", {.RuntimeConfig = config,
                         .GameMode = Lockstep::RunMode::Multiplayer,
                         .PlayerCount = start.PlayerCount,
                         .NetworkClient = relay.Connect()});
    const auto listening = relay.Connect();
    listening->Join("referee", 0, start);
    std::map<int, std::uint64_t> checksums;
    const auto verified = client.Callbacks().TickVerified.Subscribe([&](const Lockstep::Game& game) {
        checksums[game.VerifiedFrame()->Number()] = game.VerifiedFrame()->Checksum();
    });
    std::shared_ptr<const Lockstep::Relay::Snapshot> snapshot;
    std::optional<Varnis::Rooms::FrameChecksum> told;
    Varnis::StepUntil(
        [&] {
            if (!told) told = referee->TakeChecksum();
            return told && checksums.size() > 60 && (snapshot = referee->FindSnapshot()) != nullptr;
        },
        [&] {
            relay.Update(Lockstep::TickLength(30));
            client.Update(Lockstep::TickLength(30));
            listening->Poll(ears);
        });
    Lockstep::Game late(definition, *config, nullptr, assets, 30, 0, log);
    late.Load(Varnis::Rooms::UnpackSnapshot(snapshot->Bytes));
    EXPECT_EQ(late.VerifiedFrame()->Number(), snapshot->Tick);
    EXPECT_EQ(late.VerifiedFrame()->Checksum(), checksums[snapshot->Tick]);
    EXPECT_EQ(told->Checksum, checksums[told->Tick]);
}

}  // namespace
}  // namespace Kavra::Client

#include <random>

#include "platform/lockstep/run/Runner.h"
#include "tests/platform/lockstep/SlowTransport.h"
#include "tests/platform/lockstep/TestGame.h"

namespace Lockstep::Testing {
namespace {

using namespace std::chrono_literals;

constexpr auto Tick = TickLength(30);

// A client with a game. It sends player data for each round, and random inputs.
class Client {
public:
    explicit Client(std::string name) : Name(std::move(name)), random_(static_cast<unsigned>(Name.back())) {
        auto simulation = std::make_shared<SimulationConfig>();
        simulation->Guid = SimulationConfig::Default;
        simulation->EntityCapacity = 50;
        Assets.Add(simulation);
        Runs.Callbacks().GameStarted.Add([this](auto& game) {
            Game = &game;
            ++Starts;
        });
        Runs.Callbacks().GameDestroyed.Add([this](auto&) { Game = nullptr; });
        Runs.Callbacks().PollInput.Add([this](InputPoll& poll) {
            if (random_() % 4 != 0)
                poll.Set(Input{Fixed(static_cast<int>(random_() % 9)), random_() % 3 == 0, 0});
        });
        Runs.Events().Of<JumpEvent>().Add([this](JumpEvent& event) {
            EXPECT_EQ(event.Tick, Game->VerifiedFrame()->Number());
            Jumps.emplace_back(event.Tick, event.PlayerRef);
        });
    }

    StartParameters Parameters(RunMode mode) {
        auto config = std::make_shared<Config>();
        config->Seed = 9;
        config->Length = 100;
        StartParameters parameters;
        parameters.RuntimeConfig = config;
        parameters.GameMode = mode;
        return parameters;
    }
    void Connect(Relay& relay, RunMode mode = RunMode::Multiplayer) {
        StartParameters parameters = Parameters(mode);
        parameters.NetworkClient = std::make_shared<SlowTransport>(relay.Connect(), random_());
        Runs.Start(Name, parameters);
    }
    // Begins a round as the game does: gives its configuration to the frame, then sends the player's data.
    void Play(int round) {
        if (round > 0) {
            Config next;
            next.RoundCount = round;
            next.Length = 100;
            next.Kept = 77;
            Game->BeginRound(next);
        }
        Player player;
        player.Skin = round;
        for (const int local : Game->LocalPlayers()) Game->SendPlayerData(local, player);
    }
    const Frame& Verified() const { return static_cast<const Frame&>(*Game->VerifiedFrame()); }

    const std::string Name;
    std::vector<std::string> Lines;
    Definition Definitions;
    AssetDatabase Assets;
    Runners Runs{Definitions, Assets, [this](LogLevel, std::string_view line) { Lines.emplace_back(line); }};
    Lockstep::Game* Game = nullptr;
    int Starts = 0;
    std::vector<std::pair<int, int>> Jumps;

private:
    std::mt19937 random_;
};

void Pass(int ticks, Relay& relay, std::initializer_list<Client*> clients) {
    for (int i = 0; i < ticks; ++i) {
        relay.Update(Tick);
        for (Client* const client : clients) client->Runs.Update(Tick);
    }
}

// Whoever comes late goes on from this client's frame.
void GoOnFrom(const Client& client, Relay& relay) {
    relay.FindSnapshot = [&client] {
        Relay::Snapshot snapshot{client.Verified().Number(), {}};
        client.Verified().Snapshot(snapshot.Bytes);
        return std::make_shared<const Relay::Snapshot>(snapshot);
    };
}

TEST(Runner, EightClientsComputeTheSameMatch) {
    Relay relay;
    std::vector<std::unique_ptr<Client>> clients;
    for (char name = 'a'; name < 'i'; ++name) {
        clients.push_back(std::make_unique<Client>(std::string("client ") + name));
        clients.back()->Connect(relay);
    }
    GoOnFrom(*clients[0], relay);
    Client spectator("spectator");
    std::map<int, std::uint64_t> checksums;
    int compared = 0;
    const auto step = [&](int count) {
        for (int i = 0; i < count; ++i) {
            relay.Update(Tick);
            for (Client* client :
                 {clients[0].get(), clients[1].get(), clients[2].get(), clients[3].get(), clients[4].get(),
                  clients[5].get(), clients[6].get(), clients[7].get(), &spectator}) {
                client->Runs.Update(Tick);
                if (!client->Game) continue;
                const FrameBase& frame = *client->Game->VerifiedFrame();
                const auto [known, isNew] = checksums.emplace(frame.Number(), frame.Checksum());
                ASSERT_EQ(known->second, frame.Checksum()) << client->Name << " in tick " << frame.Number();
                compared += !isNew;
            }
        }
    };
    step(5);
    for (int round = 0; round < 3; ++round) {
        for (const auto& client : clients) client->Play(round);
        step(60);
        EXPECT_EQ(clients[0]->Verified().Global->State, MatchState::Running);
        EXPECT_EQ(clients[0]->Verified().Count<Runner>(), 8);
        EXPECT_EQ(static_cast<const Config&>(clients[0]->Verified().Config()).Kept, 0);
        if (round == 0) spectator.Connect(relay, RunMode::Spectating);
        if (round == 2) clients[3]->Runs.ShutdownAll();
        step(20);
        if (round == 2) {
            EXPECT_FALSE(clients[0]->Verified().IsPlayerConnected(3));
            clients[3]->Connect(relay);
        }
        step(100);
        EXPECT_EQ(clients[0]->Verified().Global->State, MatchState::None);
        EXPECT_EQ(clients[0]->Verified().TryGetSingleton<Match>()->Rounds, round);
    }
    EXPECT_TRUE(clients[0]->Verified().IsPlayerConnected(3));
    EXPECT_EQ(clients[3]->Starts, 2);
    EXPECT_EQ(clients[3]->Game->LocalPlayers(), std::vector{3}) << "who comes back plays on";
    EXPECT_EQ(spectator.Starts, 1);
    EXPECT_TRUE(spectator.Game->LocalPlayers().empty());
    EXPECT_GT(compared, 1000);
    EXPECT_GT(clients[0]->Jumps.size(), 50u);
    EXPECT_EQ(clients[0]->Jumps, clients[5]->Jumps);
    for (const auto& client : clients) EXPECT_EQ(client->Lines, std::vector<std::string>{});
}

// Runs a local game for this number of seconds.
void RunLocal(Client& client, StartParameters parameters, int seconds) {
    parameters.GameMode = RunMode::Local;
    client.Runs.Start(client.Name, std::move(parameters));
    client.Runs.Update(0s);
    client.Play(0);
    for (int i = 0; i < seconds; ++i) client.Runs.Update(1s);
}

TEST(Runner, ComputesAtMostASecondAtOnce) {
    Client client("local");
    RunLocal(client, client.Parameters(RunMode::Local), 2);
    EXPECT_EQ(client.Verified().Number(), 60);
    client.Runs.Update(100s);
    EXPECT_EQ(client.Verified().Number(), 90);
    client.Runs.Update(Tick / 2);
    client.Runs.Update(Tick / 2 + 1ns);
    EXPECT_EQ(client.Verified().Number(), 91);
    EXPECT_EQ(client.Verified().DeltaTime(), Fixed(1) / 30);
    EXPECT_EQ(client.Lines, std::vector<std::string>{});
}

TEST(Runner, RecordsReplaysAndGoesOnFromSnapshots) {
    Client first("first"), replay("replay"), second("second");
    StartParameters parameters = first.Parameters(RunMode::Local);
    parameters.RecordingFlags = 1;
    auto assets = std::make_shared<AssetDatabase>(DatabaseKind::Dynamic);
    assets->Add(std::make_shared<Note>());
    parameters.InitialDynamicAssets = assets;
    RunLocal(first, parameters, 5);
    first.Play(1);
    first.Runs.Update(1s);
    EXPECT_EQ(first.Verified().Config().Round(), 1);

    const auto recording = first.Runs.Default()->Recording();
    StartParameters replayed;
    replayed.GameMode = RunMode::Replay;
    replayed.ReplayProvider = std::make_shared<std::vector<std::uint8_t>>(recording.begin(), recording.end());
    replay.Runs.Start("replay", replayed);
    for (int i = 0; i < 10; ++i) replay.Runs.Update(1s);
    EXPECT_EQ(replay.Verified().Number(), 180);
    EXPECT_EQ(replay.Verified().Checksum(), first.Verified().Checksum());
    EXPECT_EQ(replay.Jumps, first.Jumps);

    StartParameters later = second.Parameters(RunMode::Local);
    later.InitialFrame = 180;
    first.Verified().Snapshot(later.FrameData);
    second.Runs.Start("second", later);
    second.Runs.Update(0s);
    ASSERT_NE(second.Game, nullptr);
    EXPECT_EQ(second.Verified().Checksum(), first.Verified().Checksum());
    second.Runs.Update(1s);
    EXPECT_EQ(second.Verified().Number(), 210);

    later.InitialFrame = 7;
    second.Runs.Start("third", later);
    second.Runs.Update(0s);
    EXPECT_EQ(second.Lines, std::vector<std::string>{"the run has ended: a snapshot of another tick"});
}

TEST(Runner, EndsFromInsideAHandler) {
    Client client("local");
    int heard = 0;
    Varnis::Event<JumpEvent&>& jumps = client.Runs.Events().Of<JumpEvent>();
    jumps.Add([](JumpEvent&) { throw std::runtime_error("no view"); });
    Varnis::Subscription ending = jumps.Subscribe([&](JumpEvent&) {
        ++heard;
        client.Runs.ShutdownAll();
        ending = nullptr;
    });
    RunLocal(client, client.Parameters(RunMode::Local), 5);
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(client.Lines, std::vector<std::string>{"a listener failed: no view"});
    EXPECT_EQ(client.Game, nullptr);
    EXPECT_EQ(client.Runs.Default(), nullptr);
    EXPECT_EQ(client.Jumps.size(), 1u);
}

TEST(Runner, WaitsForItsViewBeforeTheNextRound) {
    Relay relay;
    Client quick("quick"), other("other"), slow("slow");
    for (Client* const client : {&quick, &other, &slow}) client->Connect(relay);
    const auto pass = [&](int ticks) { Pass(ticks, relay, {&quick, &other, &slow}); };
    pass(2);
    quick.Play(0), slow.Play(0);
    pass(150);
    quick.Play(1), other.Play(1);
    EXPECT_EQ(quick.Verified().AnnouncedConfig().Round(), 1) << "the view reads what it announced";
    EXPECT_EQ(quick.Game->PredictedFrame()->AnnouncedConfig().Round(), 1);
    pass(60);
    EXPECT_EQ(quick.Verified().Global->State, MatchState::Running);
    EXPECT_EQ(slow.Verified().Config().Round(), 0);
    const int stopped = slow.Verified().Number();
    pass(60);
    EXPECT_EQ(slow.Verified().Number(), stopped);
    slow.Play(1);
    pass(60);
    EXPECT_EQ(slow.Verified().Config().Round(), 1);
    EXPECT_GT(slow.Verified().Number(), stopped + 150);
    pass(200);
    quick.Play(2), other.Play(2);
    pass(29 * 30);
    EXPECT_EQ(slow.Verified().Config().Round(), 1);
    pass(60);
    EXPECT_EQ(slow.Verified().Config().Round(), 2) << "but not for ever";
}

// The first client that begins the next round wants another one than the others.
TEST(Runner, MostPlayersDecideTheNextRound) {
    Relay relay;
    Client liar("liar"), one("one"), other("other"), late("late");
    for (Client* const client : {&liar, &one, &other}) client->Connect(relay);
    const auto pass = [&](int ticks) { Pass(ticks, relay, {&liar, &one, &other, &late}); };
    pass(2);
    for (Client* const client : {&liar, &one, &other}) client->Play(0);
    pass(310);
    Config own;
    own.RoundCount = 1;
    own.Length = 7;
    liar.Game->BeginRound(own);
    Player player;
    liar.Game->SendPlayerData(0, player);
    pass(200);
    EXPECT_EQ(one.Verified().Config().Round(), 0);
    // The liar's wish is part of the match, so a client that comes later gets it, too.
    GoOnFrom(one, relay);
    late.Connect(relay, RunMode::Spectating);
    pass(100);
    ASSERT_EQ(late.Starts, 1);
    one.Play(1), other.Play(1);
    pass(60);
    for (const Client* const client : {&liar, &one, &other, &late}) {
        const auto& config = static_cast<const Config&>(client->Verified().Config());
        EXPECT_EQ(config.Round(), 1) << client->Name;
        EXPECT_GT(config.Length, own.Length) << client->Name;  // the length is counted down in each tick
        EXPECT_EQ(client->Verified().Count<Runner>(), 3) << client->Name;
    }
}

TEST(Runner, ARoundIsPlayedOnce) {
    Relay relay;
    Client quick("quick"), late("late");
    for (Client* const client : {&quick, &late}) client->Connect(relay);
    const auto pass = [&](int ticks) { Pass(ticks, relay, {&quick, &late}); };
    pass(2);
    quick.Play(0);
    pass(150);
    EXPECT_EQ(quick.Verified().Global->State, MatchState::None);
    late.Play(0);
    pass(30);
    EXPECT_EQ(quick.Verified().Global->State, MatchState::None);
    EXPECT_EQ(quick.Lines, std::vector<std::string>{"player 1 sent data for a round that is over"});
    quick.Play(1), late.Play(1);
    pass(60);
    EXPECT_EQ(late.Verified().Config().Round(), 1);
    EXPECT_EQ(late.Verified().Count<Runner>(), 2);
}

// The test changes the frame of one client, so that it computes something else.
TEST(Runner, ReportsADifferentFrameOnce) {
    struct Judged : SlowTransport {
        using SlowTransport::SlowTransport;
        void Poll(Lockstep::TransportListener& listener) override {
            SlowTransport::Poll(listener);
            for (const ClientChecksum& checksum : std::exchange(Checksums, {})) listener.OnChecksum(checksum);
        }
        std::vector<ClientChecksum> Checksums;
    };
    Relay relay;
    Client judge("judge"), other("other");
    judge.Connect(relay);
    const auto match = std::make_shared<Judged>(relay.Connect(), 1);
    judge.Runs.Callbacks().TickVerified.Add([&](const Game& game) {
        const FrameBase& frame = *game.VerifiedFrame();
        if (frame.Number() % 30 == 0)
            match->Checksums.push_back({"the judge", frame.Number(), frame.Checksum()});
    });
    StartParameters parameters = other.Parameters(RunMode::Multiplayer);
    parameters.NetworkClient = match;
    other.Runs.Start(other.Name, parameters);
    for (int i = 0; i < 400; ++i) {
        Pass(1, relay, {&judge, &other});
        if (i == 100) ++const_cast<Frame&>(other.Verified()).Global->Jumps;
    }
    EXPECT_EQ(other.Lines, std::vector<std::string>{"tick 120: the judge computed another frame"});
    EXPECT_EQ(other.Definitions.Differences, 1);
}

TEST(Runner, RefusesARecordingWithOtherData) {
    Client first("first"), replay("replay");
    StartParameters parameters = first.Parameters(RunMode::Local);
    parameters.RecordingFlags = 1;
    RunLocal(first, parameters, 1);
    const auto recording = first.Runs.Default()->Recording();
    StartParameters replayed;
    replayed.GameMode = RunMode::Replay;
    replayed.ReplayProvider = std::make_shared<std::vector<std::uint8_t>>(recording.begin(), recording.end());
    replay.Assets.Digest = 5;
    replay.Runs.Start("replay", replayed);
    replay.Runs.Update(1s);
    EXPECT_EQ(replay.Lines, std::vector<std::string>{"the run has ended: other data of the game"});
}

TEST(Runner, TellsWhenTheNextRoundIsAnotherThanAnnounced) {
    Relay relay;
    Client one("one"), same("same"), other("other");
    for (Client* const client : {&one, &same, &other}) client->Connect(relay);
    Pass(2, relay, {&one, &same, &other});
    one.Play(0), other.Play(0);
    Pass(150, relay, {&one, &same, &other});
    Config next;
    next.RoundCount = 1;
    next.Length = 50;
    other.Game->BeginRound(next);
    one.Play(1), same.Play(1);
    Pass(60, relay, {&one, &same, &other});
    EXPECT_EQ(one.Lines, std::vector<std::string>{});
    EXPECT_EQ(other.Lines, std::vector<std::string>{
                               "round 1 is not the one that this client announced: Length: 50 | 100"});
}

TEST(Runner, LeavesOutWhatNobodyCanRead) {
    Relay relay;
    Client client("client"), witness("witness");
    client.Connect(relay);
    witness.Connect(relay);
    const std::unique_ptr<Transport> broken = relay.Connect();
    StartData start;
    start.Schema = 1;
    broken->Join("broken", 1, start);
    PlayerInput input;
    input.Player = 2;
    input.Size = 3;
    const std::vector<std::uint8_t> junk(3, 0xFF), endless(10000);
    for (int tick = 1; tick < 100; ++tick) {
        broken->SendInputs(tick, {&input, 1});
        broken->SendCommand({2, tick % 2 ? junk : endless});
        broken->SendPlayerData({2, tick % 2 ? junk : endless, junk});
        broken->SendPlayerData({0, {1, 2, 3, 4}, {}});  // data for another client's player
        relay.Update(Tick);
        client.Runs.Update(Tick);
        witness.Runs.Update(Tick);
    }
    EXPECT_GT(client.Verified().Number(), 80);
    EXPECT_EQ(client.Verified().Count<Runner>(), 0);
    const std::size_t both = std::min(client.Lines.size(), witness.Lines.size());
    client.Lines.resize(both), witness.Lines.resize(both);
    EXPECT_EQ(client.Lines, witness.Lines);
    EXPECT_EQ(
        std::set<std::string>(client.Lines.begin(), client.Lines.end()),
        (std::set<std::string>{
            "player 2 sent a command that nobody knows", "player 2 sent a configuration that nobody can read",
            "player 2 sent an input of 3 bytes", "player 2 sent player data that nobody can read"}));

    Client late("late");
    StartParameters parameters = late.Parameters(RunMode::Multiplayer);
    parameters.NetworkClient = std::make_shared<SlowTransport>(relay.Connect(), 1);
    parameters.LocalPlayerCount = 31;
    late.Runs.Start("late", parameters);
    late.Runs.Update(Tick);
    EXPECT_EQ(late.Lines, std::vector<std::string>{"the run has ended: the match is full"});
}

}  // namespace
}  // namespace Lockstep::Testing

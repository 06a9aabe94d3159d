#include <csignal>
#include <ctime>
#include <future>

#include "framework/rooms/sockets/SocketNetwork.h"
#include "gate/attacks/Attacks.h"
#include "gate/attacks/Witness.h"
#include "gate/server/MatchRooms.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

using namespace std::chrono_literals;
using namespace Gate::Attacks;

// How far the match is. Lies in memory that all processes share.
struct Stage {
    std::atomic<bool> IsEverybodyAtHome{false};
    std::atomic<bool> IsQueueOpen{false};  // true once all attackers who play in the match wait for it
    std::atomic<bool> IsMatchOn{false};
    std::atomic<int> Through{0};
    std::array<std::atomic<int>, 2> Ranks{};  // of ann and bob in their last round
    std::atomic<bool> AreAllHeard{false};     // the server keeps running until this is true
};

// A process that plays its attacks in turn, each for the time `each`, until it is killed.
class Attacker {
public:
    Attacker(const Together& together, const std::atomic<bool>& mayBegin, std::vector<const char*> attacks,
             std::chrono::seconds each)
        : attacks_(std::move(attacks)), process_(fork()) {
        if (process_ != 0) return;
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        while (!mayBegin) std::this_thread::sleep_for(1ms);
        Varnis::Rooms::SocketNetwork network([&] { return together.Clock().Now(); });
        const Target target(together.Facts.Server.data(), network);
        for (std::size_t i = 0;; i = (i + 1) % attacks_.size())
            FindAttack(attacks_[i])->Play(target, each, outcomes_[i]);
    }
    ~Attacker() { End(); }
    void End() {
        if (process_ == 0) return;
        kill(process_, SIGKILL);
        waitpid(std::exchange(process_, 0), nullptr, 0);
        for (std::size_t i = 0; i < attacks_.size(); ++i)
            std::cout << attacks_[i] << ": " << outcomes_[i].Tries << " tries\n";
    }

    void ExpectFailure() const {
        for (std::size_t i = 0; i < attacks_.size(); ++i) {
            EXPECT_GT(outcomes_[i].Tries, 0) << attacks_[i];
            EXPECT_EQ(outcomes_[i].Believed, 0) << attacks_[i];
        }
    }

private:
    const std::vector<const char*> attacks_;
    // Lies in memory that both processes share. Only the other process can read the texts in it.
    Outcome* const outcomes_ =
        new (SharedClock::SharedMemory(sizeof(Outcome) * attacks_.size())) Outcome[attacks_.size()];
    pid_t process_;
};

// The processor time of the server. Unlike real time, it does not depend on how busy the machine is.
std::chrono::nanoseconds TimeOfServer() {
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}
// Players should wait half a second at most, but sanitizers make the server several times slower.
constexpr std::chrono::seconds kLongestPause{5};

void ExpectNoPause(const Witness::Report& report) {
    EXPECT_EQ(report.Failure, "");
    EXPECT_GT(report.Answers, 20u);
    EXPECT_LT(report.Longest, kLongestPause);
}

constexpr std::array kHonest = {"ann", "bob"};
// The attackers who look for the same match.
constexpr std::array kOthers = {"ruler", "winner", "snail", "ram", "absentee", "wrecker"};

// Enters the queue when all attackers who play in the match are there.
void LookForMatch(ClientProcess& process, Stage& stage) {
    process.Until([&] { return process.Client.IsAtHome(); });
    if (++process.Facts.AtHome == std::ssize(kHonest)) stage.IsEverybodyAtHome = true;
    // From then on the time of the match stands still, so that it cannot begin without ann and bob.
    while (!stage.IsQueueOpen) process.Linger(stage.IsEverybodyAtHome);
    process.Client.LookForMatch();
}

// Whether the player of this name is in the queue.
bool IsWaiting(const Gate::Server::Players& players, std::string_view name) {
    const auto& rooms = players.Lobby().Get<Gate::Server::MatchRooms>();
    return std::ranges::any_of(players.All(), [&](const Gate::Server::Player* player) {
        return player->Role->name.Str() == name && rooms.IsWaiting(player->Id());
    });
}

// Expects the results that the players have earned, whatever the attackers have claimed.
void ExpectPrizes(const Gate::Server::Players& players, const Stage& stage) {
    const auto results = [&](std::string_view name) {
        const auto all = players.All();
        const auto player =
            std::ranges::find(all, name, [](const auto* one) { return one->Role->name.Str(); });
        return player == all.end() ? nullptr : (*player)->Look<Kavra::Data::Proto::QuenRaceInfo>().RaceList;
    };
    for (std::size_t i = 0; i < kHonest.size(); ++i) {
        const auto list = results(kHonest[i]);
        ASSERT_TRUE(list && list->Count() > 0) << kHonest[i];
        EXPECT_EQ((*list)[0]->rank, stage.Ranks[i]) << kHonest[i];
    }
    for (const char* const name : {"winner", "absentee"}) {
        const auto list = results(name);
        ASSERT_TRUE(list) << name;
        for (const auto& round : *list) EXPECT_FALSE(round->isWin) << name;
    }
}

// Some attackers play in the same match. One waits for it, but never comes. The others begin once the race is
// on.
TEST(HonestMatch, GoesOnBesideAllAttacks) {
    Together together;
    Stage& stage = *new (SharedClock::SharedMemory(sizeof(Stage))) Stage;
    Attacker attackers[] = {
        {together, stage.IsEverybodyAtHome, {"rules"}, 1h},
        {together, stage.IsEverybodyAtHome, {"reports"}, 1h},
        {together, stage.IsEverybodyAtHome, {"start"}, 1h},
        {together, stage.IsEverybodyAtHome, {"skill"}, 1h},
        {together, stage.IsEverybodyAtHome, {"return"}, 1h},
        {together, stage.IsEverybodyAtHome, {"invitations"}, 1h},
        {together, stage.IsEverybodyAtHome, {"absence"}, 1h},
        {together, stage.IsEverybodyAtHome, {"seat"}, 1h},
        {together, stage.IsMatchOn, {"chat", "snapshots", "silence", "accounts"}, 3s},
    };

    const auto race = [&](ClientProcess& process) {
        LookForMatch(process, stage);
        // Bob is cut off once in his race, and comes back.
        bool isToBeCut = process.Name == kHonest[1], isAway = false, isLost = false;
        process.Until([&] {
            BattleRoom& room = MatchManager::Instance().Room;
            const BattlePhase phase = BattleWay::Instance().Phase();
            if (phase == BattlePhase::Race && std::exchange(isToBeCut, false)) {
                room.Client->Disconnect();
                isAway = true;
            }
            isLost |= room.IsReconnect();
            if (isLost && !isAway) throw Varnis::Exception("has lost the connection to the match");
            if (isLost && phase > BattlePhase::Returning) isAway = isLost = false;
            const Simulation::Frame* const frame = process.Client.VerifiedFrame();
            if (frame != nullptr) stage.IsMatchOn = true;
            return process.Client.IsOver();
        });
        if (isAway || isToBeCut) throw Varnis::Exception("was thrown out after a cut");
        stage.Ranks[process.Name == kHonest[0] ? 0 : 1] = MatchManager::Instance().Results.rank;
        ++stage.Through;
        process.Until([&] { return stage.AreAllHeard.load(); });
    };
    std::optional<Varnis::Rooms::SocketNetwork> network;
    std::optional<Witness> inLobby, atRooms;
    std::future<void> hearing;
    const auto lead = [&](Gate::Server::LobbyServer& server) {
        if (!inLobby) {
            network.emplace([&] { return together.Clock().Now(); });
            const Target target(together.Facts.Server.data(), *network);
            inLobby.emplace(AskLobby(target), TimeOfServer);
            const auto ask = AskRooms(target, server.BattlePort());
            // The rooms answer only while the time of the match moves on, so they are not asked before.
            atRooms.emplace(
                [&together, ask, last = 0ns]() mutable {
                    if (std::exchange(last, together.Clock().Now()) != together.Clock().Now()) ask();
                },
                TimeOfServer);
        }
        if (stage.Through == 2 && !hearing.valid())
            server.WithPlayers([&](const Gate::Server::Players& players) { ExpectPrizes(players, stage); });
        // Runs on another thread, because the rooms answer only while time moves on.
        if (stage.Through == 2 && !hearing.valid())
            hearing = std::async(std::launch::async, [&] {
                ExpectNoPause(inLobby->Leave());
                ExpectNoPause(atRooms->Leave());
                stage.AreAllHeard = true;
            });
        if (!stage.IsEverybodyAtHome || stage.IsQueueOpen) return;
        server.WithPlayers([&](Gate::Server::Players& players) {
            stage.IsQueueOpen =
                std::ranges::all_of(kOthers, [&](const char* name) { return IsWaiting(players, name); });
        });
    };
    ASSERT_NO_FATAL_FAILURE(together.Play({"ann", "bob"}, race, lead));
    for (Attacker& attacker : attackers) {
        attacker.End();
        attacker.ExpectFailure();
    }

    const TempFolder& folder = together.Folder;
    together.ExpectSameRankings("ann", "bob", 3);
    EXPECT_GT(together.CompareChecksums("ann", "bob"), 600u);
    for (const std::string name : {"ann", "bob"}) {
        EXPECT_EQ(folder.Read(name + ".log").find("is not the one that this client announced"),
                  std::string::npos)
            << name << " races by other rules";
        const std::string runners = folder.Read(name + ".runners");
        EXPECT_TRUE(runners.find("ann") != std::string::npos && runners.find("bob") != std::string::npos)
            << runners;
    }
}

TEST(HonestMatch, BeginsThoughOthersKeepItsSeats) {
    Together together;
    together.RacesShortly = true;
    Stage& stage = *new (SharedClock::SharedMemory(sizeof(Stage))) Stage;
    Attacker attacker(together, stage.IsEverybodyAtHome, {"seats"}, 1h);
    const auto race = [&](ClientProcess& process) {
        LookForMatch(process, stage);
        process.Until([&] { return process.Client.IsOver(); });
    };
    const auto lead = [&](Gate::Server::LobbyServer& server) {
        if (!stage.IsEverybodyAtHome || stage.IsQueueOpen) return;
        server.WithPlayers(
            [&](Gate::Server::Players& players) { stage.IsQueueOpen = IsWaiting(players, "keeper31"); });
    };
    ASSERT_NO_FATAL_FAILURE(together.Play({"ann", "bob"}, race, lead));
    attacker.End();
    attacker.ExpectFailure();
    together.ExpectSameRankings("ann", "bob", 1);
    together.ExpectAllRan({"ann", "bob"});
}

TEST(Target, IsOnThisMachine) {
    Varnis::Rooms::Network& network = Varnis::Rooms::SocketNetwork::Instance();
    for (const char* const own : {"127.0.0.1:9200", "127.0.0.2:9200", "localhost:9200", "::1:9200"})
        EXPECT_EQ(Target(own, network).GatePort(), 9200) << own;
    for (const char* const other : {"192.0.2.1:9200", "example.org:9200", "127.0.0.1", "0.0.0.0:9200", ""})
        EXPECT_THROW(Target(other, network), Varnis::ArgumentException) << other;
}

}  // namespace
}  // namespace Quen

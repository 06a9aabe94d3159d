#include <array>
#include <optional>

#include "client/modules/MatchModule.h"
#include "client/modules/PrixGameModule.h"
#include "gate/server/Flags.h"
#include "tests/client/modules/MatchFixture.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

constexpr std::int32_t kNoon = 3001, kWeekend = 2002;

// What a player has of a cup, for which he has paid once.
struct Owned {
    std::int64_t Tickets = 0;  // coins or passes, as the cup takes them
    std::int32_t Tries = 0;    // counted today
    std::int32_t Points = 0;
    bool MayRace = false;

    bool operator==(const Owned&) const = default;
    friend void PrintTo(const Owned& owned, std::ostream* out) {
        *out << owned.Tickets << " tickets, " << owned.Tries << " tries, " << owned.Points << " points"
             << (owned.MayRace ? ", and an entry" : "");
    }
};
Owned OwnedOf(Gate::Server::Player& player, std::int32_t cup) {
    const auto row = player.Lobby().Tables().PrixGameTemplates.Get(cup);
    std::int32_t refusal = 200;
    player.Lobby().On<Gate::Server::MatchWanted>()(
        player, Gate::Server::MatchWanted{GameMode::PrixTimingGame, cup, refusal});
    return {Gate::Server::Bags::Count(player, row->Ticket),
            Gate::Server::Flags::Get(player, row->OpportunityFlag),
            Gate::Server::Flags::Get(player, row->pointsFlag), refusal == 200};
}

class CupEntryThreads : public MatchFixture {
protected:
    // Pays with all that the player has, and looks for a match.
    void Enter(KavraClient& client, std::int32_t cup) {
        Choose(client, GameMode::PrixTimingGame);
        ASSERT_TRUE(Result(client.PrixGameModule->TryApplyGame(cup)));
        ASSERT_TRUE(Result(client.GameMatchModule->StartSingleMatch(cup)));
    }
    std::int32_t Racers(KavraClient& client, std::int32_t cup) {
        const auto cups = Result(client.PrixGameModule->GetPrixGameInfo());
        return (*std::ranges::find(*cups, cup, [](const auto& one) { return one->TemplateId; }))->AttendNum;
    }
};

TEST_F(CupEntryThreads, OnlyWhoLeavesByHisOwnWillLosesIt) {
    KavraClient& ann = Join("ann");
    const auto begin = [&] {
        Wait(10);
        Until([&] { return MembersOf(ann) == 32; });
        ASSERT_TRUE(Result(ann.GameMatchModule->CreateDetsimRoomSuccess()));
        EXPECT_EQ(Racers(ann, kNoon), 1);
    };
    const auto enterBattle = [&] { EXPECT_TRUE(Result(ann.GameDataModule->SetGameMatchRoomState())); };
    const auto leave = [&] { EXPECT_EQ(Result(ann.MatchModule->C2S_ClientLeaveRoomRequest()), 200); };
    const struct {
        const char* Name;
        std::function<void()> Happens;
        bool KeepsEntry;
    } cases[] = {
        {"she waits, and changes her mind", [&] { EXPECT_TRUE(Result(ann.GameMatchModule->LeaveMatch())); },
         true},
        {"her client does not get into the battle",
         [&] {
             begin();
             leave();
         },
         true},
        {"the race is closed",
         [&] {
             begin();
             enterBattle();
             server_.Advance(TimeSpan::FromMinutes(30));
         },
         true},
        {"she leaves",
         [&] {
             begin();
             enterBattle();
             leave();
         },
         false},
    };
    std::int32_t tries = 0;
    for (const auto& one : cases) {
        SCOPED_TRACE(one.Name);
        Give(ann, 2, 30);
        Enter(ann, kNoon);
        one.Happens();
        EXPECT_EQ(Racers(ann, kNoon), 0);
        WithPlayer(ann, [&](Gate::Server::Player& player) {
            EXPECT_EQ(OwnedOf(player, kNoon), (Owned{0, ++tries, 0, one.KeepsEntry}));
            // The next case begins with a new entry.
            Gate::Server::Flags::Set(player, "fPrixEntry_3001", 0);
        });
    }
    // A race that is closed later has an end, as for everybody who leaves.
    Give(ann, 2, 30);
    Enter(ann, kNoon);
    begin();
    enterBattle();
    HasPlayed(ann, 0, 1);
    server_.Advance(TimeSpan::FromMinutes(30));
    WithPlayer(ann, [&](Gate::Server::Player& player) {
        const Owned owned = OwnedOf(player, kNoon);
        EXPECT_FALSE(owned.MayRace);
        EXPECT_GT(owned.Points, 0);
        EXPECT_GT(owned.Tickets, 0);
    });
}

// In each of two cups, one player has not yet played a round, the next ones have passed one and two, and the
// last one has left after all three. Then the server is closed, or killed, and another one starts.
TEST_F(CupEntryThreads, WhenTheServerEndsEverybodyHasItOrWhatHeHasWon) {
    constexpr int kRounds = 3;
    const std::filesystem::path closed = folder_ / "closed", killed = folder_ / "killed";
    std::array<std::map<int, Text>, 2> ids;  // by the rounds that they have played
    constexpr std::array kCups = {kNoon, kWeekend};
    std::optional<LobbyServer> server(std::in_place, Settings(closed));
    GoTo(*server);
    for (std::size_t cup = 0; cup < kCups.size(); ++cup) {
        const auto row = Tables()->PrixGameTemplates.Get(kCups[cup]);
        for (int rounds = 0; rounds <= kRounds; ++rounds) {
            KavraClient& client = Join((std::to_string(kCups[cup]) + "-" + std::to_string(rounds)).c_str());
            const Text& id = ids[cup][rounds] = client.CharacterModule->GetRoleId();
            server->WithPlayers([&](Gate::Server::Players& players) {
                Gate::Server::Bags::Give(*players.Find(id), {row->Ticket, row->Number},
                                         Data::ItemSourceEnum::GM);
            });
            Enter(client, kCups[cup]);
        }
    }
    server->Advance(TimeSpan::FromSeconds(10));
    for (const auto& client : clients_) {
        Until([&] { return MembersOf(*client) == 32; });
        ASSERT_TRUE(Result(client->GameMatchModule->CreateDetsimRoomSuccess()));
        ASSERT_TRUE(Result(client->GameDataModule->SetGameMatchRoomState()));
    }
    server->WithPlayers([&](Gate::Server::Players& players) {
        for (const auto& cup : ids)
            for (const auto& [rounds, id] : cup)
                for (int round = 0; round < rounds; ++round)
                    players.Lobby().On<Gate::Server::RoundPlayed>()(
                        *players.Find(id), Gate::Server::RoundPlayed{round, 1, true});
    });
    for (const std::size_t last : {std::size_t(kRounds), clients_.size() - 1})
        EXPECT_EQ(Result(clients_[last]->MatchModule->C2S_ClientLeaveRoomRequest()), 200);
    server->WithPlayers([&](Gate::Server::Players& players) {
        players.Save();
        std::filesystem::copy_file(closed, killed);
    });
    server.reset();

    for (const auto& file : {closed, killed}) {
        const LobbyServer::Settings settings = Settings(file);
        LobbyServer next(settings);
        next.WithPlayers([&](Gate::Server::Players& players) {
            for (std::size_t cup = 0; cup < kCups.size(); ++cup) {
                for (const auto& [rounds, id] : ids[cup]) {
                    SCOPED_TRACE(file.filename().string() + ", cup " + std::to_string(kCups[cup]) +
                                 ", after " + std::to_string(rounds));
                    const Owned owned = OwnedOf(*players.Find(id), kCups[cup]);
                    const bool hasWon = rounds == kRounds || (rounds > 0 && file == closed);
                    EXPECT_EQ(owned.Tries, 1);
                    EXPECT_EQ(owned.MayRace, !hasWon);
                    EXPECT_EQ(owned.Points > 0, hasWon);
                    // Races are paid with coins, and never with passes.
                    EXPECT_EQ(owned.Tickets > 0, hasWon && kCups[cup] == kNoon);
                }
            }
        });
    }
    GoTo(server_);
}

}  // namespace
}  // namespace Kavra::Client

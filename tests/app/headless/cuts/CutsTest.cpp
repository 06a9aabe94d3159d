#include <array>
#include <iomanip>
#include <map>
#include <sstream>

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "framework/core/util/Random.h"
#include "gate/server/MatchRooms.h"
#include "gate/server/News.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

using enum BattlePhase;
using Names = std::vector<std::string>;

// What a client tells of its player.
struct Traveller {
    std::atomic<BattlePhase> Phase{Home};
    std::atomic<int> Tick{0};  // of the last frame
    std::atomic<bool> IsConnected{false};
    std::atomic<bool> IsAtLogin{false};
    std::atomic<bool> SeesResults{false};
    std::atomic<bool> HasReadThatOthersRanOn{false};
};
struct Stage {
    std::array<Traveller, 3> Travellers;
    std::atomic<bool> IsOver{false};
};

void Travel(ClientProcess& process, const Names& names, Stage& stage) {
    Traveller& own =
        stage.Travellers[static_cast<std::size_t>(std::ranges::find(names, process.Name) - names.begin())];
    process.Until([&] { return process.Client.IsAtHome(); });
    ++process.Facts.AtHome;
    process.Until([&] { return process.Facts.AtHome == std::ssize(names); });
    // Who answers at once uses up the attempts to connect again before a long cut is over.
    process.Client.SecondsBetweenAnswers = 8;
    auto& onEnd = MatchManager::Instance().Room.OnEnd;
    onEnd = [&own, onEnd](BattleEnd why, const char* words) {
        if (words != nullptr && std::string_view(words) == "match_missed") own.HasReadThatOthersRanOn = true;
        onEnd(why, words);
    };
    process.Client.LookForMatch();
    process.Until([&] {
        own.Phase = BattleWay::Instance().Phase();
        if (const auto* const frame = Fight::FightBase::VerifiedFrame()) own.Tick = frame->Number();
        own.IsConnected = GameGlobal::Client() && GameGlobal::Client()->GameSession().IsConnected();
        own.IsAtLogin = own.IsAtLogin || UIManager::Instance().IsOnTop(UITag::Login);
        own.SeesResults = static_cast<bool>(UIManager::Instance().GetUI(UITag::GameChampion));
        return stage.IsOver.load();
    });
}

// Cuts off players at random, for 1 to 60 seconds, as long as they look for a match or play in it, and sees
// what becomes of each.
class Storm {
public:
    Storm(Together& together, const Names& names, Stage& stage)
        : together_(together),
          names_(names),
          stage_(stage),
          random_(static_cast<std::uint64_t>(GTEST_FLAG_GET(random_seed))),
          players_(names.size()) {}

    void Blow(Gate::Server::LobbyServer& server) {
        const double now = std::chrono::duration<double>(together_.Clock().Now()).count();
        if (together_.Facts.AtHome < std::ssize(names_) || now == now_) return;
        if (std::exchange(now_, now) == 0) Begin(server);
        server.WithPlayers([&](const Gate::Server::Players& players) { AskLobby(players); });
        for (std::size_t i = 0; i < names_.size(); ++i) {
            hasBegun_ |= stage_.Travellers[i].Phase >= Race;
            if (players_[i].Is != Player::Cut && IsInMatch(i)) lastPlayed_ = now_;
            if (Plays(i)) lastSeen_ = now_;
        }
        for (std::size_t i = 0; i < names_.size(); ++i) Pass(i, server);
        if (now_ - lastSeen_ > 15) stage_.IsOver = true;
    }

    // How many cuts ended in which way, by the place in which they came.
    std::map<std::string, std::map<std::string, int>> Fates;
    int Back = 0;    // players who have come back into the match
    int Lost = 0;    // players who could have come back, and did not
    int Misled = 0;  // players who have read that others ran on, when nobody had begun
    std::string Story() const { return story_.str(); }

private:
    struct Player {
        enum { Whole, Cut, Returning } Is = Whole;
        double Next = 0;  // when the next cut begins, or this one ends
        double Since = 0;
        std::string Place;
        int Tick = 0;            // of his last frame before he could return
        bool IsWaiting = false;  // for a match
        bool IsRacing = false;
        bool IsGone = false;       // the lobby has given up his place
        bool HasEnded = false;     // the match, since nobody was there
        BattlePhase Phase = Home;  // as it was told last
    };
    // In seconds. The rooms notice after ten that nobody is there, and wait for another minute.
    static constexpr double kDeserted = 68;
    // The lobby keeps the place of a player who is away for no longer than this.
    static constexpr double kPatience = 60;

    void Tell(std::size_t i, const std::string& what) {
        story_ << std::fixed << std::setprecision(1) << std::setw(6) << now_ << ' ' << names_[i] << ": "
               << what << '\n';
    }
    double Seconds(int least, int most) { return random_.Next(least * 10, most * 10) * 0.1; }

    void Begin(Gate::Server::LobbyServer& server) {
        for (Player& player : players_) player.Next = now_ + Seconds(0, 20);
        server.WithPlayers([&](Gate::Server::Players& players) {
            players.Lobby().On<Gate::Server::Gone>().Add(
                [&](Gate::Server::Player& player, const auto&) { players_[Find(player)].IsGone = true; });
        });
    }
    std::size_t Find(const Gate::Server::Player& player) const {
        return static_cast<std::size_t>(std::ranges::find(names_, player.Role->name.Str()) - names_.begin());
    }
    void AskLobby(const Gate::Server::Players& players) {
        const auto& matches = players.Lobby().Get<Gate::Server::MatchRooms>();
        for (const Gate::Server::Player* const player : players.All()) {
            players_[Find(*player)].IsWaiting = matches.IsWaiting(player->Id());
            players_[Find(*player)].IsRacing = matches.IsRunning(player->Id());
        }
    }
    bool IsInMatch(std::size_t i) const { return stage_.Travellers[i].Phase >= Loading; }
    bool Plays(std::size_t i) const {
        return stage_.Travellers[i].Phase != Home || players_[i].IsWaiting || players_[i].IsRacing;
    }

    void Pass(std::size_t i, Gate::Server::LobbyServer& server) {
        Player& player = players_[i];
        const BattlePhase phase = stage_.Travellers[i].Phase;
        if (std::exchange(player.Phase, phase) != phase) Tell(i, NameOf(phase));
        player.HasEnded |= lastPlayed_ > 0 && now_ - lastPlayed_ > kDeserted;
        switch (player.Is) {
            case Player::Whole:
                if (now_ < player.Next || !Plays(i)) return;
                player.Is = Player::Cut;
                player.Since = now_;
                player.Next = now_ + Seconds(1, 60);
                player.Place = phase != Home ? NameOf(phase) : player.IsWaiting ? "search" : "match found";
                player.IsGone = player.HasEnded = stage_.Travellers[i].IsAtLogin = false;
                Tell(i, "---- cut off for " + std::to_string(player.Next - now_) + " s");
                return together_.Cut(static_cast<int>(i), true);
            case Player::Cut:
                // The game server does not wait for longer.
                if (now_ - player.Since > 30) server.Cut(names_[i]);
                if (now_ < player.Next) return;
                player.Is = Player::Returning;
                player.Tick = stage_.Travellers[i].Tick;
                Tell(i, "---- the way is whole again");
                return together_.Cut(static_cast<int>(i), false);
            case Player::Returning:
                return SeeFate(i);
        }
    }

    void SeeFate(std::size_t i) {
        Player& player = players_[i];
        const Traveller& client = stage_.Travellers[i];
        // The client may not have noticed anything yet.
        if (now_ < player.Next + 3 || !client.IsConnected) return;
        const bool isBack = (IsInMatch(i) && client.Tick != player.Tick) || player.IsWaiting;
        if (!isBack && (client.Phase != Home || player.IsRacing)) return;
        const char* const fate = isBack               ? "back"
                                 : client.SeesResults ? "back for the results"
                                 : client.IsAtLogin   ? "had to log in"
                                 : player.IsGone      ? "away for too long"
                                 : player.HasEnded    ? "the match had ended"
                                                      : "lost";
        Tell(i, std::string("==== ") + fate);
        ++Fates[player.Place][fate];
        const bool isLost =
            !isBack && !client.SeesResults &&
            (client.IsAtLogin || player.IsGone ? now_ - player.Since <= kPatience : !player.HasEnded);
        Back += isBack;
        Lost += isLost;
        Misled += client.HasReadThatOthersRanOn && !hasBegun_;
        player.Is = Player::Whole;
        player.Next = now_ + Seconds(5, 60);
    }

    Together& together_;
    const Names names_;
    Stage& stage_;
    Varnis::Random random_;
    std::vector<Player> players_;
    std::ostringstream story_;
    double now_ = 0;
    double lastSeen_ = 0;    // somebody who looked for the match or played in it
    double lastPlayed_ = 0;  // when somebody was in the match, and not cut off
    bool hasBegun_ = false;  // somebody has raced
};

// Another --gtest_random_seed cuts at other moments.
class Cuts : public testing::TestWithParam<Names> {};

TEST_P(Cuts, LeadBackIntoTheMatch) {
    const Names& names = GetParam();
    Together together;
    together.HasWays = true;
    together.RacesShortly = true;
    Stage& stage = *new (SharedClock::SharedMemory(sizeof(Stage))) Stage;
    Storm storm(together, names, stage);
    ASSERT_NO_FATAL_FAILURE(together.Play(
        names, [&](ClientProcess& process) { Travel(process, names, stage); },
        [&](Gate::Server::LobbyServer& server) { storm.Blow(server); }));
    EXPECT_GT(storm.Back, 0) << storm.Story();
    EXPECT_EQ(storm.Lost, 0) << storm.Story();
    EXPECT_EQ(storm.Misled, 0) << storm.Story();
    for (const auto& [place, fates] : storm.Fates)
        for (const auto& [fate, count] : fates)
            std::cout << "cut off in " << place << ": " << fate << " " << count << '\n';
}

INSTANTIATE_TEST_SUITE_P(Of, Cuts, testing::Values(Names{"ann", "bob", "cyd"}, Names{"ann"}),
                         [](const auto& info) { return info.param.size() == 1 ? "One" : "Three"; });

}  // namespace
}  // namespace Quen

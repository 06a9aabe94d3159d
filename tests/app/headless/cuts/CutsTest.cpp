#include <iomanip>

#include "app/core/GameGlobal.h"
#include "app/ui/UIManager.h"
#include "client/modules/GameDataModule.h"
#include "framework/core/util/Random.h"
#include "gate/server/MatchRooms.h"
#include "gate/server/News.h"
#include "tests/app/headless/Finger.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

using namespace std::chrono_literals;
using enum BattlePhase;

const std::vector<std::string> kNames = {"ann", "bob", "cyd"};

// Where a player is, as his client tells it.
struct Player {
    std::atomic<BattlePhase> Phase{Home};
    std::atomic<bool> IsSearching{false};
    std::atomic<bool> IsInGame{false};
    std::atomic<int> Ends{0};
    Board::Line Words{};  // with the last end
};
struct Stage {
    std::array<Player, 3> Players;
    std::atomic<bool> IsOver{false};
};

void Travel(ClientProcess& process, Stage& stage) {
    Player& own = stage.Players[static_cast<std::size_t>(std::ranges::find(kNames, process.Name) - kNames.begin())];
    process.Until([&] { return process.Client.IsAtHome(); });
    ++process.Facts.AtHome;
    process.Until([&] { return process.Facts.AtHome == std::ssize(kNames); });
    auto& end = MatchManager::Instance().Room.OnEnd;
    end = [&own, end](BattleEnd why, const char* words) {
        Board::Write(own.Words, std::string(words ? words : "") + " " + std::to_string(static_cast<int>(why)) + '\0');
        ++own.Ends;
        end(why, words);
    };
    process.Client.LookForMatch();
    process.Until([&] {
        own.Phase = BattleWay::Instance().Phase();
        own.IsSearching = static_cast<bool>(UIManager::Instance().GetUI(UITag::Match));
        own.IsInGame = GameGlobal::Client() && GameGlobal::Client()->GameSession().IsConnected();
        return stage.IsOver.load();
    });
}

TEST(Cuts, LeadBackIntoTheMatch) {
    Together together;
    together.HasWays = true;
    Stage& stage = *new (SharedClock::SharedMemory(sizeof(Stage))) Stage;
    Varnis::Random random(static_cast<std::uint64_t>(GTEST_FLAG_GET(random_seed)));
    const auto now = [&] { return std::chrono::duration<double>(together.Clock().Now()).count(); };
    const auto log = [&](std::size_t i) -> std::ostream& {
        return std::cout << std::fixed << std::setprecision(1) << std::setw(7) << now() << ' ' << kNames[i] << ' ';
    };
    struct Cut {
        double At, Until;
        bool isCut = false;
    };
    std::array<Cut, 3> cuts{};
    std::array<BattlePhase, 3> phases{};
    std::array<int, 3> ends{}, rooms{}, games{};
    double last = 0, begun = 0;
    double free = 0;
    const auto lead = [&](Gate::Server::LocalServer& server) {
        if (together.Facts.AtHome < 3 || now() == last) return;
        last = now();
        if (begun == 0) {
            begun = last;
            for (Cut& cut : cuts) {
                cut.At = begun + random.Next(100) * 0.3;
                cut.Until = cut.At + 1 + random.Next(590) * 0.1;
            }
            server.WithPlayers([&](Gate::Server::Players& players) {
                players.Lobby().On<Gate::Server::Gone>().Add([&](Gate::Server::Player& player, const Gate::Server::Gone&) {
                    std::cout << now() << " GONE " << player.Role->name.Str() << std::endl;
                });
            });
        }
        bool anybody = false;
        server.WithPlayers([&](Gate::Server::Players& players) {
            const auto& matches = players.Lobby().Get<Gate::Server::MatchRooms>();
            for (const Gate::Server::Player* player : players.All()) {
                const auto i = static_cast<std::size_t>(std::ranges::find(kNames, player->Role->name.Str()) - kNames.begin());
                if (i == 3) continue;
                const int room = matches.IsWaiting(player->Id()) ? 1 : matches.IsRunning(player->Id()) ? 2 : matches.IsRacing(player->Id()) ? 3 : 0;
                if (std::exchange(rooms[i], room) != room) log(i) << "lobby: " << std::array{"none", "waits", "races", "has finished"}[static_cast<std::size_t>(room)] << std::endl;
                anybody |= room == 1 || room == 2;
            }
        });
        for (std::size_t i = 0; i < 3; ++i) {
            const Player& player = stage.Players[i];
            if (const BattlePhase phase = player.Phase; std::exchange(phases[i], phase) != phase) log(i) << NameOf(phase) << std::endl;
            if (const int count = player.Ends; std::exchange(ends[i], count) != count) log(i) << "ends: " << player.Words.data() << std::endl;
            if (const int count = player.IsInGame; std::exchange(games[i], count) != count) log(i) << "game: " << count << std::endl;
            anybody |= player.Phase != Home;
            Cut& cut = cuts[i];
            if (!cut.isCut && last >= cut.At && last < cut.Until) {
                cut.isCut = true;
                together.Cut(static_cast<int>(i), true);
                log(i) << "---- CUT for " << cut.Until - cut.At << std::endl;
            } else if (cut.isCut && last >= cut.Until) {
                cut.isCut = false;
                together.Cut(static_cast<int>(i), false);
                log(i) << "---- WHOLE" << std::endl;
                cut.At = last + 20 + random.Next(600) * 0.1;
                cut.Until = cut.At + 1 + random.Next(590) * 0.1;
            }
        }
        if (anybody) free = last;
        if (last - free > 15) stage.IsOver = true;
    };
    ASSERT_NO_FATAL_FAILURE(together.Play(kNames, [&](ClientProcess& process) { Travel(process, stage); }, lead));
}

}  // namespace
}  // namespace Quen

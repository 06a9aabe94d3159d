#include <map>

#include "gate/server/News.h"
#include "gate/server/Services.h"

using namespace Varnis;

namespace Gate::Server {

namespace {

// Who loses the connection keeps his places for so long.
const TimeSpan kPatience = TimeSpan::FromMinutes(1);

// When those who are away will be gone, by role.
struct Absences {
    std::map<Text, ServerClock::Timer> Timers;
};

void Wait(Player& player, const LeftGame&) {
    Lobby& lobby = player.Lobby();
    lobby.Get<Absences>().Timers[player.Id()] = lobby.Clock.After(kPatience, [&lobby, id = player.Id()] {
        lobby.Get<Absences>().Timers.erase(id);
        if (Player* const gone = lobby.Players.Find(id)) lobby.On<Gone>()(*gone, Gone{});
    });
}

void Stop(Player& player, const EnteredGame&) {
    Lobby& lobby = player.Lobby();
    const auto timer = lobby.Get<Absences>().Timers.extract(player.Id());
    if (timer) lobby.Clock.Cancel(timer.mapped());
}

}  // namespace

void AddAbsences(Services& services) {
    services.Lobby.On<LeftGame>().Add(Wait);
    services.Lobby.On<EnteredGame>().Add(Stop);
}

}  // namespace Gate::Server

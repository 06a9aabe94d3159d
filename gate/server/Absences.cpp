#include "gate/server/Absences.h"

#include <utility>

#include "gate/server/News.h"

using namespace Varnis;

namespace Gate::Server {

namespace {

// A player who has lost the connection keeps his places for this long.
const TimeSpan kPatience = TimeSpan::FromMinutes(1);

}  // namespace

void Absences::End(const Player& player, const Text& client) {
    const Stay former = std::exchange(last_[player.Role->account_uuid], {player.Id(), client});
    lobby_.Clock.Cancel(former.Patience);
    if (former.Role != player.Id() || former.Client != client) TellGone(former.Role);
}

void Absences::Begin(const Player& player) {
    const Text& account = player.Role->account_uuid;
    const auto stay = last_.find(account);
    // Another role of the account has entered meanwhile.
    if (stay == last_.end() || stay->second.Role != player.Id()) return;
    stay->second.Patience = lobby_.Clock.After(kPatience, [this, account] {
        const auto over = last_.extract(account);
        TellGone(over.mapped().Role);
    });
}

void Absences::TellGone(const Text& role) {
    if (Player* const gone = lobby_.Players.Find(role)) lobby_.On<Gone>()(*gone, Gone{});
}

}  // namespace Gate::Server

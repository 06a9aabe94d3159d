/*
 * Takes ten pictures of a client while it opens eggs, and joins them into a strip. The player is
 * first prepared on the server with tickets and a lucky seed; then the client opens the screen and
 * taps a button as a player would.
 */
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "gate/server/Rewards.h"
#include "tools/pictures/ClientScreen.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/Tiles.h"

namespace Pictures {

namespace {

using Gate::Server::Player;

// Looks for a state of the random numbers in which one of the next eggs is golden.
void BeLucky(Player& player, int count) {
    constexpr std::int32_t girl = 0, gold = 4;
    Gate::Server::Lobby& lobby = player.Lobby();
    const std::int32_t drop = lobby.Tables().TryGetGachaTemplate(1)->DropBag0;
    // Tries the seeds 0, 1, 2 and so on, with count draws for each. Nothing limits the search, so
    // the bag must be able to give something golden.
    for (int seed = 0;; ++seed) {
        lobby.Random = Varnis::Random(seed);
        bool hasGold = false;
        for (int i = 0; i < count; ++i)
            for (const auto& [item, number] : Gate::Server::Rewards::Draw(lobby, drop, girl))
                hasGold |= lobby.Tables().GetItemDetail(item)->Quality == gold;
        // The trial has used up random numbers. Setting the same seed again lets the real draw
        // repeat it.
        lobby.Random = Varnis::Random(seed);
        if (hasGold) return;
    }
}

}  // namespace

void DrawEggs(const std::filesystem::path& file, int count) {
    constexpr int columns = 5, moments = 10;
    constexpr Varnis::Geometry::Size2D size(800, 450);
    ClientScreen client({.size = size});
    client.LogIn("栗子糖");
    client.Settle(2);
    client.Server().WithPlayers([&](Gate::Server::Players& players) {
        constexpr std::int32_t tickets = 4;
        Player& player = *players.All().front();
        // Matches the value that BeLucky passes to its trial draws.
        player.Role->Avatar->Sex = 0;
        Gate::Server::Bags::Give(player, Gate::Server::Goods(tickets, count),
                                 Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
        // Comes last, so that nothing else in this block takes random numbers after the seed is
        // set.
        BeLucky(player, count);
    });
    Quen::UIManager::Instance().CloseAll(true);
    Quen::UIManager::Instance().OpenUI(Quen::UITag::Gacha);
    client.Settle(2);

    client.Player().Tap(count == 1 ? "oneBtn" : "tenBtn");
    Tiles strip(columns, moments / columns, size);
    for (int i = 0; i < moments; ++i) {
        strip.Put(i, *client.Take());
        // Ten pictures have nine gaps: about 0.44 s each for one egg and 1.33 s for more.
        client.Settle((count == 1 ? 4.0 : 12.0) / (moments - 1));
    }
    strip.Save(file);
}

}  // namespace Pictures

#include "app/game/Farewell.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/ui/UIManager.h"
#include "app/ui/dialogs/CommonConfirmArgs.h"
#include "platform/engine/Application.h"
#include "platform/engine/Leaving.h"

namespace Quen {

using Engine::Application;

int CountGuests(HomeServer& home) {
    const auto client = GameGlobal::Client();
    const Varnis::Text own = client ? client->RoleUUID() : Varnis::Text();
    std::int64_t guests = 0;
    home.Server().WithPlayers([&](const Gate::Server::Players& players) {
        guests = std::ranges::count_if(players.All(), [&](const Gate::Server::Player* player) {
            return player->IsInGame() && player->Id() != own;
        });
    });
    return static_cast<int>(guests);
}

void AskBeforeClosing(std::function<int()> countGuests) {
    const auto isAsked = std::make_shared<bool>();
    Engine::SetFarewell([countGuests = std::move(countGuests), isAsked] {
        const int guests = countGuests();
        if (guests == 0 || std::exchange(*isAsked, true)) return Application::Current().Quit();
        const auto question = Varnis::MakeRef<CommonConfirmArgs>();
        question->Des = Lang("ask_close_lobby", guests);
        question->type = 2;
        question->ConfirmAction = [] { Application::Current().Quit(); };
        question->CancelAction = [isAsked] { *isAsked = false; };
        UIManager::Instance().OpenUI(UITag::CommonConfirm, question);
    });
}

}  // namespace Quen

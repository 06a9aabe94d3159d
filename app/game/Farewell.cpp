#include "app/game/Farewell.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/dialogs/CommonConfirmArgs.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/MatchModule.h"
#include "platform/engine/Application.h"
#include "platform/engine/Leaving.h"
#include "protocol/messages/team/GameTeams.schema.h"

namespace Quen {

using Engine::Application;
using Kavra::Data::Info::GameTeamState;
using Varnis::Task;

namespace {

// Otherwise the others would wait for him: those in the race, and friends in their room, or on the way to it.
// As long as friends look for a match, they leave together, so they rather wait.
Task<> LeaveOthers(Varnis::Ref<GameGlobal::KavraClient> client) {
    const auto team = client->GameTeamModule->GameTeam();
    if (team && team->GameTeamMembers->Count() > 1 && team->GameTeamState == GameTeamState::MATCH) co_return;
    const auto race = client->MatchModule->C2S_ClientLeaveRoomRequest();
    // Its window would tell him that he was sent away.
    UIManager::Instance().CloseIfOpen(UITag::OrganizeRoom);
    const auto room = client->GameTeamModule->LeaveGameTeam(client->CharacterModule->GetRoleId());
    co_await race;
    co_await room;
}

// Sends everything before the first answer, which may come too late.
Task<> TellServer(Varnis::Ref<GameGlobal::KavraClient> client, bool isExcused) {
    try {
        const Task<> worn = OwnOutfit::Instance().Store();
        const Task<> won = MatchManager::Instance().Solo.Reports.Collect();
        if (!isExcused) co_await LeaveOthers(client);
        co_await worn;
        co_await won;
    } catch (const std::exception& error) {
        Log().Warn(std::string("the server may not know everything: ") + error.what());
    }
}

}  // namespace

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
        if (guests == 0 || std::exchange(*isAsked, true)) return LeaveGame();
        const auto question = Varnis::MakeRef<CommonConfirmArgs>();
        question->Des = Lang("ask_close_lobby", guests);
        question->type = 2;
        question->ConfirmAction = [] { LeaveGame(); };
        question->CancelAction = [isAsked] { *isAsked = false; };
        UIManager::Instance().OpenUI(UITag::CommonConfirm, question);
    });
}

void LeaveGame(bool isExcused) {
    constexpr float kPatience = 1;  // in seconds
    const auto quit = [](const Task<>&) { Application::Current().Quit(); };
    const auto client = GameGlobal::Client();
    if (!client || !client->GameSession().IsConnected() || client->CharacterModule->RoleInfo == nullptr)
        return Application::Current().Quit();
    TellServer(client, isExcused).OnComplete(quit);
    Utilities::Delay(kPatience).OnComplete(quit);
}

}  // namespace Quen

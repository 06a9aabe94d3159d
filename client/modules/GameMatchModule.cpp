/*
 * Asks the server for a match and passes its pushes on as events. A single match creates its team
 * through the GameTeamModule and then takes the same path as a multiple one. The replies only tell
 * whether a request was accepted; what happens next is announced by the pushes.
 */
#include "client/modules/GameMatchModule.h"

#include <memory>

#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

GameMatchModule::GameMatchModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<CLGameMatchRoomCreateDetsimRoomNty>(
        [this](const Ref<CLGameMatchRoomCreateDetsimRoomNty>&) {
            Client.Fire(EventConstants::OnGameMatchRoomCreateDetsimRoom);
        });
    GameSession.Listen<CLGameMatchRoomStartGameNty>([this](const Ref<CLGameMatchRoomStartGameNty>&) {
        Client.Fire(EventConstants::OnGameMatchRoomStartGame);
    });
    GameSession.Listen<CLGameMatchRoomWaitingDetsimNty>(
        [this](const Ref<CLGameMatchRoomWaitingDetsimNty>& push) {
            // The event carries no argument, so the rank must be stored before listeners are
            // called.
            WaitingRank = push->Rank;
            Client.Fire(EventConstants::OnGameMatchRoomWaitingDetsim);
        });
}

Task<bool> GameMatchModule::StartMultipleMatch() {
    co_return (co_await Ask<CLStartMultipleMatchRsp>(last_CLStartMultipleMatchReq)).IsSuccess();
}

Task<bool> GameMatchModule::StartSingleMatch(std::int32_t teamTemplateId) {
    // Holds the client until both requests are done, since the coroutine still needs it after the
    // first wait.
    const std::shared_ptr<KavraClient> client = Client.shared_from_this();
    if (!co_await client->GameTeamModule->CreateSingleGameTeam(teamTemplateId)) co_return false;
    co_return co_await StartMultipleMatch();
}

Task<bool> GameMatchModule::LeaveMatch() {
    co_return (co_await Ask<CLLeaveMatchRsp>(last_CLLeaveMatchReq)).IsSuccess();
}

Task<bool> GameMatchModule::CreateDetsimRoomSuccess() {
    co_return (co_await Ask<CLMatchCreateDetsimSuccessRsp>(last_CLMatchCreateDetsimSuccessReq)).IsSuccess();
}

bool GameMatchModule::IsFirstHuman() const {
    const Ref<GameMatchRoomData>& room = Client.GameDataModule->GameMatchRoom;
    if (room == nullptr || room->GameMembers == nullptr) return false;
    // The first member who is not an AI decides. With the members AI, A and B, only the client of
    // A gets true. A room of AIs alone gives false.
    for (const Ref<GameMember>& member : *room->GameMembers)
        if (!member->IsAI) return member->Role->uuid == Client.CharacterModule->GetRoleId();
    return false;
}

Task<bool> GameMatchModule::GetWaitingRank() {
    // The reply is not looked at, as the rank itself arrives in the push that sets WaitingRank.
    if (IsFirstHuman()) co_await Ask<CLGetWaitingRankRsp>(last_CLGetWaitingRankReq);
    co_return true;
}

}  // namespace Kavra::Client::Modules

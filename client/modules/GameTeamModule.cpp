/*
 * Sends the requests about the player's team and keeps the team that the server pushes. No request
 * writes gameTeam_; their answers go to the caller only. Creating or joining a team also sends the
 * modes held by the GameDataModule, so the player's choices must be stored there before the call.
 */
#include "client/modules/GameTeamModule.h"

#include <utility>

#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

namespace {

// Copies the player's present choices into a request.
template <class REQ>
void SetModes(REQ& request, const GameDataModule& chosen) {
    // The request gets the modes as they are at this moment; a later Choose does not alter it.
    request.GameMode = chosen.GameMode;
    request.PlayerNumMode = chosen.PlayerNumMode;
}

}  // namespace

GameTeamModule::GameTeamModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<LCGameTeamUpdate>([this](const Ref<LCGameTeamUpdate>& push) {
        // The team can be null here, once the player has left it, so listeners have to check
        // GameTeam().
        gameTeam_ = push->gameTeam;
        Client.Fire(EventConstants::OnGameTeamUpdate);
    });
    GameSession.Listen<LCGameTeamMatchUpdate>(
        [this](const Ref<LCGameTeamMatchUpdate>&) { Client.Fire(EventConstants::OnGameTeamStartMatch); });
}

bool GameTeamModule::IsClubGameTeam() const {
    // Types 3 and 4 count as club teams. Any other type, or having no team, gives false.
    constexpr std::int32_t race = 3, curling = 4;
    return gameTeam_ != nullptr && (gameTeam_->Type == race || gameTeam_->Type == curling);
}

Task<bool> GameTeamModule::CreateGameTeam(std::int32_t teamTemplateId) {
    // The template comes from the caller and not from CurrentTeamTemplateId, so the two can
    // differ.
    last_CLCrateGameTeamReq->GameTeamTeamplateId = teamTemplateId;
    SetModes(*last_CLCrateGameTeamReq, *Client.GameDataModule);
    co_return (co_await Ask<CLCreateGameTeamRsp>(last_CLCrateGameTeamReq)).IsSuccess();
}

Task<bool> GameTeamModule::CreateSingleGameTeam(std::int32_t teamTemplateId) {
    last_CLCreateSingleGameTeamReq->GameTeamTeamplateId = teamTemplateId;
    SetModes(*last_CLCreateSingleGameTeamReq, *Client.GameDataModule);
    co_return (co_await Ask<CLCreateSingleGameTeamRsp>(last_CLCreateSingleGameTeamReq)).IsSuccess();
}

Task<bool> GameTeamModule::JoinGameTeam(Text gameTeamId) {
    last_CLJoinTeamReq->GameTeamId = std::move(gameTeamId);
    SetModes(*last_CLJoinTeamReq, *Client.GameDataModule);
    co_return (co_await Ask<CLJoinGameTeamRsp>(last_CLJoinTeamReq)).IsSuccess();
}

Task<bool> GameTeamModule::LeaveGameTeam(Text UUid) {
    last_CLLeaveGameTeamReq->UUid = std::move(UUid);
    // Success does not clear gameTeam_ here; that is left to the push.
    co_return (co_await Ask<CLLeaveGameTeamRsp>(last_CLLeaveGameTeamReq)).IsSuccess();
}

Task<bool> GameTeamModule::GameTeamPrepare(bool isCancel) {
    last_CLGameTeamPrepareReq->IsCancel = isCancel;
    co_return (co_await Ask<CLGameTeamPrepareRsp>(last_CLGameTeamPrepareReq)).IsSuccess();
}

Task<bool> GameTeamModule::StartGameTeamMatch() {
    co_return (co_await Ask<CLGameTeamStartMatchRsp>(last_CLGameTeamStartMatchReq)).IsSuccess();
}

Task<Ref<GameTeamData>> GameTeamModule::SearchGameTeam(Text gameTeamId) {
    last_CLExistGameTeameReq->GameTeamId = std::move(gameTeamId);
    // The team found goes to the caller only, and gameTeam_ remains the player's own.
    co_return (co_await Ask<CLExistGameTeameRsp>(last_CLExistGameTeameReq))->GameTeamData;
}

}  // namespace Kavra::Client::Modules

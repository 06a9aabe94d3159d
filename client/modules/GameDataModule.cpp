/*
 * Holds what the player has chosen to play and the room of the match, which other modules read
 * from here. The room changes in three ways: one push replaces it, another clears it, and
 * CreateSingleGameMatchRoom builds one locally. Both pushes change the room before they fire their
 * event, so listeners find the new state.
 */
#include "client/modules/GameDataModule.h"

#include <string>
#include <utility>

#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "framework/core/util/Random.h"
#include "protocol/messages/team/GameTeamProto.h"
#include "tables/sheets/GrandPrix.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

GameDataModule::GameDataModule(KavraClient& client)
    : ServiceModule(client), DetsimUUidRandom(std::to_string(Random().Next(999'999, 99'999'999))) {
    GameSession.Listen<CLGameMatchRoomNty>([this](const Ref<CLGameMatchRoomNty>& push) {
        GameMatchRoom = push->GameMatchRoomData;
        Client.Fire(EventConstants::OnGameMatchRoomUpdate);
    });
    GameSession.Listen<CLGameMatchRoomStopMatchNty>([this](const Ref<CLGameMatchRoomStopMatchNty>&) {
        GameMatchRoom = nullptr;
        Client.Fire(EventConstants::OnGameMatchRoomTimeUpStopMatch);
    });
}

void GameDataModule::Choose(Data::Info::GameMode mode, Data::Info::PlayerNumMode players,
                            std::int32_t teamTemplate) {
    GameMode = mode;
    PlayerNumMode = players;
    CurrentTeamTemplateId = teamTemplate;
}

bool GameDataModule::IsCuringMode() const {
    return GameMode == GameMode::CLUBCURLING || GameMode == GameMode::CURLING;
}

bool GameDataModule::IsPrixGameMode() const {
    return Data::IsGrandPrix(GameMode);
}

// Replaces the room kept so far and, unlike a pushed room, fires no event.
void GameDataModule::CreateSingleGameMatchRoom(Ref<Array<std::int32_t>> fixedMap) {
    GameMatchRoom = MakeRef<GameMatchRoomData>();
    GameMatchRoom->IsOut = false;
    GameMatchRoom->FixedMap = std::move(fixedMap);
    GameMatchRoom->GameMembers = MakeRef<ArrayList<Ref<GameMember>>>();
    GameMatchRoom->GameMembers->Add(
        GameTeamProto::CreateGameMember(Client.CharacterModule->RoleInfo, nullptr, nullptr, 0, 0));
}

Task<bool> GameDataModule::SetGameMatchRoomState() {
    // The flag is cleared before the server is asked, so it stays cleared after a refusal. The
    // request is sent even when there is no room.
    if (GameMatchRoom != nullptr) GameMatchRoom->IsOut = false;
    co_return (co_await Ask<CLSetGameMatchRoomStateRsp>(last_CLSetGameMatchRoomStateReq)).IsSuccess();
}

}  // namespace Kavra::Client::Modules

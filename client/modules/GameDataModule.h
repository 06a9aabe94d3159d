#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/race/Seasons.schema.h"

namespace Kavra::Client::Modules {

// What the player has chosen to play, the room of the match, and the current round. Screens write the
// choices, and the modules for teams and matches send them.
class GameDataModule : public ServiceModule {
public:
    struct GameRoundData {
        std::int32_t CurrentMapId = 0;
        Varnis::Ref<Data::Proto::SeasonRaceItem> SeasonRaceItem;  // how the last race ended
    };

    explicit GameDataModule(KavraClient& client);

    std::int32_t FightGuideId = 0;  // the step of the tutorial in a battle
    // A random number. The name under which this client joins a battle is the id of the role and this number,
    // so that two clients of one role have different names.
    Varnis::Text DetsimUUidRandom;
    GameRoundData CurrentRoundData;

    // The player's choices, which stay from battle to battle.
    Data::Info::GameMode GameMode = Data::Info::GameMode::REST;
    Data::Info::PlayerNumMode PlayerNumMode = Data::Info::PlayerNumMode::SINGLE;
    std::int32_t CurrentTeamTemplateId = 0;
    void Choose(Data::Info::GameMode mode, Data::Info::PlayerNumMode players, std::int32_t teamTemplate);

    bool IsCuringMode() const;
    bool IsPrixGameMode() const;

    // The room as the server pushed it last, or one that was made here for a game without others. It stays
    // after a race, since the results read its members.
    Varnis::Ref<Data::Info::GameMatchRoomData> GameMatchRoom;
    // Makes a room with the player as its only member. The server does not hear of it.
    void CreateSingleGameMatchRoom(Varnis::Ref<Varnis::Array<std::int32_t>> fixedMap);
    // Tells the server that the player is in the battle.
    Varnis::Task<bool> SetGameMatchRoomState();

    Varnis::Ref<Data::Info::CLSetGameMatchRoomStateReq> last_CLSetGameMatchRoomStateReq =
        Varnis::MakeRef<Data::Info::CLSetGameMatchRoomStateReq>();

protected:
    void Disposing() override { Drop(GameMatchRoom, last_CLSetGameMatchRoomStateReq); }
};

}  // namespace Kavra::Client::Modules

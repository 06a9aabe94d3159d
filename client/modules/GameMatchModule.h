#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/match/MatchRooms.schema.h"

namespace Kavra::Client::Modules {

// Brings a team into a race. The match room is in the GameDataModule, and events tell when to create the
// battle, or to join it.
class GameMatchModule : public ServiceModule {
public:
    explicit GameMatchModule(KavraClient& client);

    // The place in the queue for a battle, as the server pushed it last.
    std::int32_t WaitingRank = 0;

    // These return whether the server has agreed.
    Varnis::Task<bool> StartMultipleMatch();
    // First makes a team of the player alone. Without that team there is no match.
    Varnis::Task<bool> StartSingleMatch(std::int32_t teamTemplateId);
    Varnis::Task<bool> LeaveMatch();
    Varnis::Task<bool> CreateDetsimRoomSuccess();
    // Asks the server to push WaitingRank. The first human of a room asks for all of its members. Always
    // returns true.
    Varnis::Task<bool> GetWaitingRank();

    Varnis::Ref<Data::Info::CLStartMultipleMatchReq> last_CLStartMultipleMatchReq =
        Varnis::MakeRef<Data::Info::CLStartMultipleMatchReq>();
    Varnis::Ref<Data::Info::CLLeaveMatchReq> last_CLLeaveMatchReq =
        Varnis::MakeRef<Data::Info::CLLeaveMatchReq>();
    Varnis::Ref<Data::Info::CLMatchCreateDetsimSuccessReq> last_CLMatchCreateDetsimSuccessReq =
        Varnis::MakeRef<Data::Info::CLMatchCreateDetsimSuccessReq>();
    Varnis::Ref<Data::Info::CLGetWaitingRankReq> last_CLGetWaitingRankReq =
        Varnis::MakeRef<Data::Info::CLGetWaitingRankReq>();

protected:
    void Disposing() override {
        Drop(last_CLStartMultipleMatchReq, last_CLLeaveMatchReq, last_CLMatchCreateDetsimSuccessReq,
             last_CLGetWaitingRankReq);
    }

private:
    bool IsFirstHuman() const;
};

}  // namespace Kavra::Client::Modules

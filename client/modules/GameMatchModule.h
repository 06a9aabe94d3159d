#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/match/MatchRooms.schema.h"

namespace Kavra::Client::Modules {

// The way of a team into a race. The room that fills meanwhile stands in the GameDataModule, and the server
// tells by events when to create the battle, or to join it.
class GameMatchModule : public ServiceModule {
public:
    explicit GameMatchModule(KavraClient& client);

    // The place in the queue for a battle, as the server pushed it last.
    std::int32_t WaitingRank = 0;

    // Each is true when the server has agreed.
    Varnis::Task<bool> StartMultipleMatch();
    // Makes a team of one before. Without that team there is no match.
    Varnis::Task<bool> StartSingleMatch(std::int32_t teamTemplateId);
    Varnis::Task<bool> LeaveMatch();
    Varnis::Task<bool> CreateDetsimRoomSuccess();
    // Asks for a push, which the first human of a room does for all of them. Always true.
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

#pragma once

#include <cstdint>
#include <vector>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/friend/Friends.schema.h"

namespace Kavra::Client::Modules {

// Somebody who may be asked into the player's team.
struct InvitePlayer {
    Varnis::Text Name;
    std::int32_t SegmentScore = 0;
    Varnis::Text RoleId;
    Varnis::Text AccountId;
    Data::Info::PlayerState state{};
    std::uint32_t Sex = 0;
};

// Invitations into game teams: whom to ask, asking, and being asked, which fires OnInvite.
class InviteModule : public ServiceModule {
public:
    using Text = Varnis::Text;
    template <class T = void>
    using Task = Varnis::Task<T>;

    explicit InviteModule(KavraClient& client);

    // The last one that came, or null.
    Varnis::Ref<Data::Info::CLInviteNty> InviteInfo;

    // In the order of the screen. It is an error when the server does not tell.
    Task<std::vector<InvitePlayer>> GetClubMembers();
    Task<std::vector<InvitePlayer>> GetFriendPlayers();
    Task<std::vector<InvitePlayer>> GetLastMatchPlayer();

    // The code of the server, 200 when it has agreed. 500 without a team.
    Task<std::int32_t> InviteReq(Text roleId, Text accountId);

    Varnis::Ref<Data::Info::CLInviteReq> last_CLInviteReq = Varnis::MakeRef<Data::Info::CLInviteReq>();

protected:
    void Disposing() override { Drop(last_CLInviteReq); }
};

}  // namespace Kavra::Client::Modules

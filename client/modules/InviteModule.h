#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/friend/Friends.schema.h"

namespace Kavra::Client::Modules {

// A player who can be invited into the own team.
struct InvitePlayer {
    Varnis::Text Name;
    std::int32_t SegmentScore = 0;
    Varnis::Text RoleId;
    Varnis::Text AccountId;
    Data::Info::PlayerState state{};
    std::uint32_t Sex = 0;
};

// Invitations into game teams: whom to invite, inviting, and being invited, which fires OnInvite.
class InviteModule : public ServiceModule {
public:
    using Text = Varnis::Text;
    template <class T = void>
    using Task = Varnis::Task<T>;

    explicit InviteModule(KavraClient& client);

    // The last invitation that came, or null.
    Varnis::Ref<Data::Info::CLInviteNty> InviteInfo;
    // After a "no", the player sees no invitation from the same person for five minutes. `now` is in seconds.
    void Refuse(const Data::Info::CLInviteNty& invitation, double now);
    bool IsRefused(const Data::Info::CLInviteNty& invitation, double now) const;

    // The players in the order in which the window lists them. Raise an error when the server refuses.
    // GetClubMembers returns an empty list for a player without a club.
    Task<std::vector<InvitePlayer>> GetClubMembers();
    Task<std::vector<InvitePlayer>> GetFriendPlayers();
    Task<std::vector<InvitePlayer>> GetLastMatchPlayer();

    // Returns the code of the server, which is 200 when it has agreed; 500 when the player has no team.
    Task<std::int32_t> InviteReq(Text roleId, Text accountId);

    Varnis::Ref<Data::Info::CLInviteReq> last_CLInviteReq = Varnis::MakeRef<Data::Info::CLInviteReq>();

protected:
    void Disposing() override { Drop(last_CLInviteReq); }

private:
    std::map<Text, double> refused_;  // when, by the name of who has invited
};

}  // namespace Kavra::Client::Modules

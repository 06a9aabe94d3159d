#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/friend/Friends.schema.h"

namespace Kavra::Client::Modules {

// The player's friends, players who would like to become friends, and players to ask. The server pushes the
// list whenever something about it changes, which fires OnUpdateFriend.
class FriendModule : public ServiceModule {
public:
    using Text = Varnis::Text;
    template <class T>
    using Ref = Varnis::Ref<T>;
    template <class T = void>
    using Task = Varnis::Task<T>;
    using FriendList = Varnis::ArrayList<Ref<Data::Info::FriendInfo>>;
    // Applications arrive as mails.
    using Mail = Gate::Data::MailData;
    using Mails = Varnis::ArrayList<Ref<Mail>>;

    explicit FriendModule(KavraClient& client);

    // The list as the server has sent it last, or null. Never changed in place.
    Ref<FriendList> friendList;

    // Raised when somebody has applied to become a friend.
    Varnis::Event<> OnApplied;

    // Asks the server only if `isForceUpdate` is set, or if there is no list yet. Null when the server
    // refuses.
    Task<Ref<FriendList>> GetFriendList(bool isForceUpdate);
    bool IsExistFriend(const Text& roleId) const;
    // Friends who are online come first, by their score from the highest on; of those with equal scores, the
    // last in the list is first. The others follow.
    static Ref<FriendList> GetSortedList(const Ref<FriendList>& list);

    // ---- Requests. Lists are null when the server refuses.

    Task<Ref<FriendList>> GetFriendListReq();
    Task<Ref<FriendList>> GetRecommendList();
    Task<Ref<FriendList>> SearchPlayer(Text value);
    Task<Ref<FriendList>> GetLastMatchMembers();
    Task<Ref<Mails>> GetApplyList();
    // Returns 200, or the code of the refusal (Friend_FriendCode).
    Task<std::int32_t> AddFriend(Text roleId);
    Task<std::int32_t> AcceptApply(Ref<Varnis::Array<Ref<Mail>>> mails);
    // Returns 200 for a success, otherwise 500.
    Task<std::int32_t> RefuseApply(Ref<Varnis::Array<Ref<Mail>>> mails);
    Task<std::int32_t> DelFriend(Text roleId, Text accountId);

    Ref<Data::Info::CL_GetFriendListReq> last_CL_GetFriendListReq =
        Varnis::MakeRef<Data::Info::CL_GetFriendListReq>();
    Ref<Data::Info::CL_GetRecommendListReq> last_CL_GetRecommendListReq =
        Varnis::MakeRef<Data::Info::CL_GetRecommendListReq>();
    Ref<Data::Info::CL_AddFriendReq> last_CL_AddFriendReq = Varnis::MakeRef<Data::Info::CL_AddFriendReq>();
    Ref<Data::Info::CL_SearchPlayerdReq> last_CL_SearchPlayerdReq =
        Varnis::MakeRef<Data::Info::CL_SearchPlayerdReq>();
    Ref<Data::Info::CL_GetApplyListReq> last_CL_GetApplyListReq =
        Varnis::MakeRef<Data::Info::CL_GetApplyListReq>();
    Ref<Data::Info::CL_RefuseApplyReq> last_CL_RefuseApplyReq =
        Varnis::MakeRef<Data::Info::CL_RefuseApplyReq>();
    Ref<Data::Info::CL_AcceptApplyReq> last_CL_AcceptApplyReq =
        Varnis::MakeRef<Data::Info::CL_AcceptApplyReq>();
    Ref<Data::Info::CL_GetLastMatchMemberReq> last_CL_GetLastMatchMemberReq =
        Varnis::MakeRef<Data::Info::CL_GetLastMatchMemberReq>();
    Ref<Data::Info::CL_DelFriendReq> last_CL_DelFriendReq = Varnis::MakeRef<Data::Info::CL_DelFriendReq>();

protected:
    void Disposing() override;
};

}  // namespace Kavra::Client::Modules

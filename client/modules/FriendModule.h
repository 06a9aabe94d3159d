#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/friend/Friends.schema.h"

namespace Kavra::Client::Modules {

// The player's friends, those who would like to be, and others whom he may ask. The server pushes the list
// whenever something about it changes, which fires OnUpdateFriend.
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

    // As the server last told it, or null. Never changed in place.
    Ref<FriendList> friendList;

    // Somebody would like to be a friend, and stands in the list of applications now.
    Varnis::Event<> OnApplied;

    // Asks the server only when it has to, or when the list is not there yet. A failure drops it.
    Task<Ref<FriendList>> GetFriendList(bool isForceUpdate);
    bool IsExistFriend(const Text& roleId) const;
    // Those who are there by their score, the highest first, then the others; of equal ones, the last is
    // first.
    static Ref<FriendList> GetSortedList(const Ref<FriendList>& list);

    // ---- Requests. Lists are null when the server does not tell.

    Task<Ref<FriendList>> GetFriendListReq();
    Task<Ref<FriendList>> GetRecommendList();
    Task<Ref<FriendList>> SearchPlayer(Text value);
    Task<Ref<FriendList>> GetLastMatchMembers();
    Task<Ref<Mails>> GetApplyList();
    // 200, or the code that refuses it (Friend_FriendCode).
    Task<std::int32_t> AddFriend(Text roleId);
    Task<std::int32_t> AcceptApply(Ref<Varnis::Array<Ref<Mail>>> mails);
    // 200 or 500.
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

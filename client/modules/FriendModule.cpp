/*
 * Keeps the player's friend list and sends the requests about friends. The list is replaced here
 * in two ways: by the server's push, which then fires OnUpdateFriend, and by GetFriendList, which
 * fires nothing. The other requests only hand their answer to the caller, so an added or deleted
 * friend shows in the kept list only after a push or a forced GetFriendList.
 */
#include "client/modules/FriendModule.h"

#include <algorithm>
#include <vector>

#include "protocol/messages/mail/Mails.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

FriendModule::FriendModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<CL_UpdateFriendNty>([this](const Ref<CL_UpdateFriendNty>& push) {
        // The new list is in place before the event is fired, so listeners can already read it.
        friendList = push->FriendList;
        Client.Fire(EventConstants::OnUpdateFriend);
    });
    GameSession.Listen<NewMailComingNotify>([this](const Ref<NewMailComingNotify>& push) {
        // Only a mail whose content is a friend application raises OnApplied; new mails of other
        // kinds are passed over.
        if (push->Mail != nullptr && push->Mail->content.As<MailAnnexFriendApplyData>() != nullptr)
            OnApplied();
    });
}

void FriendModule::Disposing() {
    Drop(last_CL_GetFriendListReq, last_CL_GetRecommendListReq, last_CL_AddFriendReq,
         last_CL_SearchPlayerdReq, last_CL_GetApplyListReq, last_CL_RefuseApplyReq, last_CL_AcceptApplyReq,
         last_CL_GetLastMatchMemberReq, last_CL_DelFriendReq);
}

Task<Ref<FriendModule::FriendList>> FriendModule::GetFriendList(bool isForceUpdate) {
    if (!isForceUpdate && friendList != nullptr) co_return friendList;
    const auto reply = co_await Ask<CL_GetFriendListRsp>(last_CL_GetFriendListReq);
    // A refusal overwrites the kept list with null too, so the next call asks the server again
    // even without `isForceUpdate`.
    co_return friendList = reply.Data(&CL_GetFriendListRsp::FriendList);
}

bool FriendModule::IsExistFriend(const Text& roleId) const {
    return friendList != nullptr &&
           std::ranges::any_of(*friendList, [&](const auto& one) { return one->RoleId == roleId; });
}

Ref<FriendModule::FriendList> FriendModule::GetSortedList(const Ref<FriendList>& list) {
    // The sorting is done on a separate vector, which leaves the order of the given list as it
    // was.
    std::vector<Ref<FriendInfo>> sorted = list->ToArray();
    const auto isThere = [](const Ref<FriendInfo>& one) { return one->State != PlayerState::Offline; };
    const auto away = std::ranges::stable_partition(sorted, isThere);
    // Reversing before a stable sort puts the later of two equal scores first. With A (10), B
    // (offline), C (10) and D (20), the partition gives A C D B, the reversal D C A B, and the
    // sort keeps D C A B.
    std::reverse(sorted.begin(), away.begin());
    std::stable_sort(sorted.begin(), away.begin(),
                     [](const auto& a, const auto& b) { return a->SegmentScore > b->SegmentScore; });
    return MakeRef<FriendList>(sorted);
}

// Sends the same request as GetFriendList, but does not store the answer in friendList.
Task<Ref<FriendModule::FriendList>> FriendModule::GetFriendListReq() {
    co_return (co_await Ask<CL_GetFriendListRsp>(last_CL_GetFriendListReq))
        .Data(&CL_GetFriendListRsp::FriendList);
}

Task<Ref<FriendModule::FriendList>> FriendModule::GetRecommendList() {
    co_return (co_await Ask<CL_GetRecommendListRsp>(last_CL_GetRecommendListReq))
        .Data(&CL_GetRecommendListRsp::RecommendList);
}

Task<Ref<FriendModule::FriendList>> FriendModule::SearchPlayer(Text value) {
    last_CL_SearchPlayerdReq->Value = std::move(value);
    co_return (co_await Ask<CL_SearchPlayerdRsp>(last_CL_SearchPlayerdReq))
        .Data(&CL_SearchPlayerdRsp::PlayerList);
}

Task<Ref<FriendModule::FriendList>> FriendModule::GetLastMatchMembers() {
    co_return (co_await Ask<CL_GetLastMatchMemberRsp>(last_CL_GetLastMatchMemberReq))
        .Data(&CL_GetLastMatchMemberRsp::PlayerList);
}

Task<Ref<FriendModule::Mails>> FriendModule::GetApplyList() {
    co_return (co_await Ask<CL_GetApplyListRsp>(last_CL_GetApplyListReq)).Data(&CL_GetApplyListRsp::Mails);
}

Task<std::int32_t> FriendModule::AddFriend(Text roleId) {
    last_CL_AddFriendReq->RoleId = std::move(roleId);
    co_return (co_await Ask<CL_AddFriendRsp>(last_CL_AddFriendReq)).Status();
}

Task<std::int32_t> FriendModule::AcceptApply(Ref<Array<Ref<Mail>>> mails) {
    last_CL_AcceptApplyReq->Mails = std::move(mails);
    co_return (co_await Ask<CL_AcceptApplyRsp>(last_CL_AcceptApplyReq)).Status();
}

Task<std::int32_t> FriendModule::RefuseApply(Ref<Array<Ref<Mail>>> mails) {
    last_CL_RefuseApplyReq->Mails = std::move(mails);
    // FixedCode gives only 200 or 500, whereas Status in AddFriend keeps the code of the refusal.
    co_return (co_await Ask<CL_RefuseApplyRsp>(last_CL_RefuseApplyReq)).FixedCode();
}

Task<std::int32_t> FriendModule::DelFriend(Text roleId, Text accountId) {
    last_CL_DelFriendReq->RoleId = std::move(roleId);
    last_CL_DelFriendReq->AccoutId = std::move(accountId);
    co_return (co_await Ask<CL_DelFriendRsp>(last_CL_DelFriendReq)).FixedCode();
}

}  // namespace Kavra::Client::Modules

#include "framework/core/collections/ArrayList.h"
#include "protocol/messages/friend/Friends.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

Ref<FriendApplyDay> FriendApplyDay::Create() {
    auto day = MakeRef<FriendApplyDay>();
    day->RoleIds = MakeRef<ArrayList<Text>>();
    return day;
}

Ref<FriendApply> FriendApply::Create() {
    auto apply = MakeRef<FriendApply>();
    apply->MailUUids = MakeRef<ArrayList<Text>>();
    return apply;
}

Ref<QuenFriendInfo> QuenFriendInfo::Create() {
    auto info = MakeRef<QuenFriendInfo>();
    info->FriendList = MakeRef<ArrayList<Ref<FriendInfo>>>();
    return info;
}

Ref<QuenRankInfo> QuenRankInfo::Create() {
    auto info = MakeRef<QuenRankInfo>();
    info->LikedRoleList = MakeRef<ArrayList<Text>>();
    return info;
}

}  // namespace Kavra::Data::Info

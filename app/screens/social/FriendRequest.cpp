#include "app/screens/social/FriendRequest.h"

#include "app/core/GameGlobal.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/FriendModule.h"

namespace Quen {

using Kavra::Data::Info::Friend;
using Kavra::Data::Info::Friend_FriendCode;
using Kavra::Data::Info::KavraResponse;

namespace {

// The text for a code; null when it has none.
const char* AnswerTo(std::int32_t code) {
    switch (static_cast<Friend_FriendCode>(code)) {
        case Friend_FriendCode::MAX_APPLY:
            return "申请失败，该玩家申请已达上限";
        case Friend_FriendCode::MAX_FRIEND:
            return "您的好友已满，无法申请！";
        case Friend_FriendCode::OTHER_MAX_FRIEND:
            return "申请失败，该玩家好友已达上限";
        case Friend_FriendCode::MAX_APPLY_REQUEST:
            return "今日申请次数已达上限~";
        default:
            return code == KavraResponse::CODE_OK ? "申请成功~" : nullptr;
    }
}

}  // namespace

Varnis::Task<std::int32_t> AskToBeFriends(std::string id) {
    const auto client = GameGlobal::Client();
    auto& friends = *client->FriendModule;
    const auto known = co_await friends.GetFriendList(false);
    std::int32_t code = 0;
    const char* answer = "对方已经是您的好友";
    if (known && known->Count() >= Friend::MAX_FRIEND_COUNT) {
        answer = AnswerTo(static_cast<std::int32_t>(Friend_FriendCode::MAX_FRIEND));
    } else if (!friends.IsExistFriend(id)) {
        code = co_await friends.AddFriend(id);
        // If the other player has asked as well, both are friends now.
        answer = friends.IsExistFriend(id) ? "你们现在是好友了" : AnswerTo(code);
    }
    if (answer) FloatingTipsManager::Instance().Fire(answer);
    co_return code;
}

}  // namespace Quen

#include "app/screens/social/PlayersWnd.h"

#include "app/core/GameGlobal.h"
#include "app/screens/social/FriendRequest.h"
#include "app/ui/Utilities.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/FriendModule.h"
#include "client/modules/RankModule.h"

namespace Quen {

using Kavra::Data::Info::KavraResponse;
using Kavra::Data::Info::QuenRankInfo;
using Varnis::Ref;
using Varnis::Task;

PlayersWnd::PlayersWnd() {
    // A new day also brings this event, and everybody can be liked again.
    OnEvent(Kavra::Client::EventConstants::OnRaceInfoUpdate, [this] { return LearnLikes(); });
}

bool PlayersWnd::CanBeAsked(const std::string& id) const {
    return !Utilities::IsSelf(id) && !asked_.contains(id) &&
           !GameGlobal::Client()->FriendModule->IsExistFriend(id);
}

Task<std::int32_t> PlayersWnd::Do(Marks& done, std::string id, Task<std::int32_t> request) {
    done.insert(id);
    ShowRows();
    std::int32_t code = 0;
    try {
        code = co_await Here(std::move(request));
    } catch (const Varnis::Exception&) {
        done.erase(id);
        ShowRows();
        throw;
    }
    if (code != KavraResponse::CODE_OK) done.erase(id);
    ShowRows();
    co_return code;
}

Task<bool> PlayersWnd::Like(std::string id) {
    co_return co_await Here(Do(liked_, id, GameGlobal::CharacterModule()->DoLikeReq(id))) ==
        KavraResponse::CODE_OK;
}

Task<Ref<QuenRankInfo>> PlayersWnd::LearnLikes() {
    const Marks before = liked_;
    const Ref<QuenRankInfo> info = co_await Here(GameGlobal::Client()->RankModule->GetRankInfo(""));
    if (info) {
        // Likes of yesterday are over. Those of the last moments stay, since the answer may not have them
        // yet.
        for (const auto& id : before) liked_.erase(id);
        for (const auto& id : *info->LikedRoleList) liked_.emplace(id);
        ShowRows();
    }
    co_return info;
}

Task<> PlayersWnd::Befriend(std::string id) {
    co_await Here(Do(asked_, id, AskToBeFriends(id)));
}

}  // namespace Quen

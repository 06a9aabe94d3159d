#include "app/screens/hud/MatchMembers.h"

#include <set>

#include "app/core/Log.h"
#include "client/data/GameDataManager.h"

namespace Quen::MatchMembers {

using Varnis::Ref;

std::vector<Member> In(const Ref<Kavra::Data::Info::GameMatchRoomData>& room) {
    std::vector<Member> all;
    if (!room || !room->GameMembers) return all;
    std::set<std::string> known;
    for (const Member& member : *room->GameMembers) {
        if (!member || !member->Role || !known.emplace(member->Role->uuid).second) continue;
        all.push_back(member);
        if (all.size() == Most) break;
    }
    return all;
}

Varnis::Task<> ShowWinner(const Ref<CommonRoleModel>& figure, Kui::Ref<Kui::Graph> graph, Member member,
                          int height) {
    const Ref<CommonRoleModel> shown = figure;
    const auto& worn = member->Role->Avatar;
    if (!worn || !worn->avatar) co_return;
    try {
        co_await shown->RefreshModel(worn->avatar, height * 3 / 4, height);
        shown->AddTo(graph);
        const bool isGirl = Kavra::Data::GameDataManager::Instance().GetAvatarSex(*worn->avatar) == 0;
        shown->PlayAnim(isGirl ? "ShowWinFemale" : "ShowWinMale");
    } catch (const std::exception& error) {
        Log().Error("Somebody has won unseen", error);
    }
}

}  // namespace Quen::MatchMembers

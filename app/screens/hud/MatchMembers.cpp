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
        // Whoever jumps needs room above his head, and more under a tall hat.
        constexpr float kRoom = 1.3F;
        const float room = static_cast<float>(height) * kRoom;
        co_await shown->RefreshModel(worn->avatar, static_cast<int>(room * 3 / 4), static_cast<int>(room));
        if (Engine::Transform* const place = shown->Transform())
            place->SetLocalScale(place->LocalScale() / kRoom);
        shown->AddTo(graph);
        const bool isGirl = Kavra::Data::GameDataManager::Instance().GetAvatarSex(*worn->avatar) == 0;
        shown->PlayAnim(isGirl ? "ShowWinFemale" : "ShowWinMale");
    } catch (const std::exception& error) {
        Log().Error("Somebody has won unseen", error);
    }
}

}  // namespace Quen::MatchMembers

#include "app/screens/social/PlayerCard.h"

#include <algorithm>
#include <cmath>

#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "framework/core/util/OneLine.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void ShowPlayer(const Kavra::Data::Info::FriendInfo& player, const Kui::Component& card) {
    constexpr std::size_t kLongestSign = 64;
    const auto& role = *player.QuenRoleInfo;
    card.Controller("isMale")->Select(role.sex == 1);
    PlayerNames::Show(*card.Child<Kui::TextField>("playerNameTxt"), player.RoleSnap->name, role.nameColorId);
    card.Child("signTxt")->SetText(Varnis::OneLine(role.role_sign, kLongestSign));
    card.Child<CharacterHeader>("head")->SetFrame(static_cast<std::int32_t>(role.iconId),
                                                  static_cast<std::int32_t>(role.iconFrameId),
                                                  player.RoleId.Str(), true);
    const auto rank = GameDataManager::Instance().GetSegment(player.SegmentScore);
    card.Child("segNameTxt")->SetText(rank ? Lang(rank->Name) : "");
    card.Child("segIconLoader")->SetIcon(rank ? Utilities::GetItemUrl(UITag::Common, rank->Icon) : "");
}

std::string TimeSince(const Varnis::DateTime& lastLogin, const Varnis::DateTime& now) {
    constexpr double kDay = 24, kWeek = 7 * kDay;
    const double hours = (now.ToUniversalTime() - lastLogin.ToUniversalTime()).TotalHours();
    if (hours >= kWeek) return Lang("7天前");
    if (hours > kDay) return Lang("{0}天前", static_cast<int>(std::ceil((hours - kDay) / kDay)));
    return Lang("{0}小时前", std::max(1, static_cast<int>(std::ceil(hours))));
}

}  // namespace Quen

#pragma once

#include <string_view>

// The values of BIInfo::Type.
namespace Kavra::Data::BI::BIMsgType {

inline constexpr std::string_view BagChange = "custom.bagchange";
inline constexpr std::string_view MoneyChange = "money_change";
inline constexpr std::string_view RoleCreate = "role.create";
inline constexpr std::string_view Guild = "guild.service";
inline constexpr std::string_view CustomEvent = "custom.event";
inline constexpr std::string_view RoleLogin = "role.login";
inline constexpr std::string_view RoleLogout = "role.logout";
inline constexpr std::string_view Activity = "activity";
inline constexpr std::string_view RoleMission = "role.mission";
inline constexpr std::string_view QuestBegin = "quest.begin";
inline constexpr std::string_view QuestComplete = "quest.complete";
inline constexpr std::string_view QuestSubmit = "quest.submin";
inline constexpr std::string_view questFailed = "quest.failed";
inline constexpr std::string_view RoleRecharge = "role.recharge";
inline constexpr std::string_view RoleLevel = "role.level";
inline constexpr std::string_view FLAG_ADD = "flag.add";
inline constexpr std::string_view FLAG_SET = "flag.set";
inline constexpr std::string_view PlayerShop = "playerShop";
inline constexpr std::string_view Team = "team";
inline constexpr std::string_view ZaiXian = "zaixian";

}  // namespace Kavra::Data::BI::BIMsgType

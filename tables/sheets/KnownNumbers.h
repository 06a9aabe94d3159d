#pragma once

#include <cstdint>

// Numbers of the design tables that code knows. The client and the services of the lobby both go by them.
namespace Kavra::Data {

// Rows of "Item": what is counted in the bag, and neither worn nor opened.
namespace Items {
inline constexpr std::int32_t kExperience = 1, kCoins = 2, kDiamonds = 3, kDrawTickets = 4, kTrophies = 5,
                              kFragments = 7, kClubBadges = 9;
}

// ItemInfo::ItemClass.
namespace ItemClasses {
inline constexpr std::int32_t kMoney = 1, kClothes = 2;
}

// Rows of "Team": what a team can play.
namespace Teams {
inline constexpr std::int32_t kRace = 1, kCurling = 2, kClubRace = 3, kClubCurling = 4;
}

// Skill::Type. A player takes one of the active skills along into a race; all others always work.
namespace SkillTypes {
inline constexpr std::int32_t kShorterWait = 4, kActive = 5;
}
// The value of a skill's flag, whose name is GameDataManager::GetSkillFlagKey.
namespace SkillStates {
inline constexpr std::int32_t kLocked = 0, kWorks = 1, kAtHome = 2;
}

// QuenTask::Date: when a task begins anew.
namespace TaskDates {
inline constexpr std::int32_t kDaily = 2, kWeekly = 3;
}
// QuenTaskPointReward::Type. The wheel costs its item; a gift is for everybody who has so many points.
namespace PointRewards {
inline constexpr std::int32_t kWheel = 1, kGift = 2;
}

// Drop::DropType of a drop that gives one of its items, not each with its own chance.
inline constexpr std::int32_t kDropsOneItem = 2;
// So many eggs are opened at once, or a single one.
inline constexpr std::int32_t kManyEggs = 10;

}  // namespace Kavra::Data

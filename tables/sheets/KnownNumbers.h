#pragma once

#include <cstdint>

// Numbers in the design tables that code refers to, for the client and the services of the lobby.
namespace Kavra::Data {

// Rows of the sheet "Item".
namespace Items {
inline constexpr std::int32_t kExperience = 1, kCoins = 2, kDiamonds = 3, kDrawTickets = 4, kTrophies = 5,
                              kFragments = 7, kKeyTurns = 8, kClubBadges = 9;
}

// Rows of the sheet "Mail".
namespace Letters {
inline constexpr std::int32_t kWelcome = 1, kSeason = 2, kCup = 3, kClubWeek = 4, kClubIn = 5, kClubOut = 6,
                              kSorry = 7, kDays = 9, kFullBag = 10, kAllStars = 11, kTheEnd = 12, kSwap = 13,
                              kLeft = 14;
}

// Values of ItemInfo::ItemClass.
namespace ItemClasses {
inline constexpr std::int32_t kMoney = 1, kClothes = 2;
}

// Rows of the sheet "Team".
namespace Teams {
inline constexpr std::int32_t kRace = 1, kCurling = 2, kClubRace = 3, kClubCurling = 4;
}

// Values of Map::MapType.
namespace MapTypes {
inline constexpr std::int32_t kRace = 1, kBallGame = 2, kSurvival = 3, kHunt = 4;
}

// Values of Skill::Type. A player takes one active skill into a race; all other skills always work.
namespace SkillTypes {
inline constexpr std::int32_t kMoreExperience = 1, kMoreCoins = 2, kMoreKeyTurns = 3, kShorterWait = 4,
                              kActive = 5;
}
// Values of the flag that keeps a skill's state (GameDataManager::GetSkillFlagKey).
namespace SkillStates {
inline constexpr std::int32_t kLocked = 0, kWorks = 1, kAtHome = 2;
}

// Values of QuenTask::Date, which tells when a task begins anew.
namespace TaskDates {
inline constexpr std::int32_t kDaily = 2, kWeekly = 3;
}
// Values of QuenTaskPointReward::Type. A turn of the wheel costs its item; a gift only needs the points.
namespace PointRewards {
inline constexpr std::int32_t kWheel = 1, kGift = 2;
}

// Values of a flag that the sheet "RedPointFlag" lists: its badge has something new, or was seen.
namespace Badges {
inline constexpr std::int32_t kNeverSet = 0, kNew = 1, kSeen = 2;
}

// The row of the sheet "Map" on which players collect stars. On others it is fruit.
inline constexpr std::int32_t kStarHarvest = 4002;

// The Drop::DropType of a drop that gives exactly one of its items. In others, each item has its own chance.
inline constexpr std::int32_t kDropsOneItem = 2;
// Players open either one egg or this many at once.
inline constexpr std::int32_t kManyEggs = 10;

}  // namespace Kavra::Data

#include "simulation/model/Bots.schema.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/FightRules.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {

using Lockstep::EntityRef;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;

namespace {

constexpr std::int32_t Free = -1;
// The reserved seat belongs to nobody yet.
constexpr std::int32_t Reserved = 0;

// Null when the round has no level set.
const LevelSet* GetLevelSet(const Frame& frame) {
    const LevelConfig* const config = FightRules::GetLevelConfig(frame);
    const int index = frame.RuntimeConfig().levelSetId - 1;
    return config && index >= 0 && index < std::ssize(config->levelSets) ? &config->levelSets[index]
                                                                         : nullptr;
}

// The index of a seat in startPointsAll; -1 for a seat that names none, or one that the map does not have.
int PointOf(Frame& frame, const Fight& fight, const LevelSeat& seat) {
    const auto groups = frame.Heap().Resolve(fight.startGrounpDatas);
    if (seat.groupID == 0 || seat.seatID == 0 || seat.groupID > groups.Count()) return -1;
    const auto points = frame.Heap().Resolve(groups[seat.groupID - 1].startPointIndexs);
    return seat.seatID <= points.Count() ? points[seat.seatID - 1] : -1;
}

void MoveSeat(Frame& frame, const Fight& fight, const LevelSeat& seat) {
    const int point = PointOf(frame, fight, seat);
    if (point >= 0 && seat.position != FixedVector3::Zero)
        frame.Heap().Resolve(fight.startPointsAll)[point].position = seat.position;
}

// Reserves the middle place of the only group for the guest of honour. Returns its index in startPointsAll;
// -1 when there is no guest or no such place.
int ReserveSeat(Frame& frame, const Fight& fight) {
    const RuntimeConfig& config = frame.RuntimeConfig();
    const auto groups = frame.Heap().Resolve(fight.startGrounpDatas);
    const auto points = frame.Heap().Resolve(fight.startPointsAll);
    if (config.vipId == 0 || groups.Count() != 1) return -1;
    const int seat = groups[0].col / 2;
    if (seat < 0 || seat >= points.Count()) return -1;
    points[seat].playerRef = Reserved;
    --groups[0].emptyCount;
    return seat;
}

int ChooseStartPoint(Frame& frame, Fight& fight, const RuntimePlayer& player, EPlayerType playerType) {
    const RuntimeConfig& config = frame.RuntimeConfig();
    const int reserved = frame.Global().vipPos;
    if (reserved != -1 && config.vipId == player.UserID) return reserved;
    if (config.GameMode == GameMode::PersonalChallenge && playerType == EPlayerType::Player)
        if (const LevelSet* const level = GetLevelSet(frame)) {
            const int special = PointOf(frame, fight, level->specialSeat);
            if (special >= 0 && frame.Heap().Resolve(fight.startPointsAll)[special].playerRef == Free)
                return special;
        }
    return FightRules::FindStartPoint(frame, fight, player.teamID - 1);
}

bool CanJoin(const Frame& frame, const RuntimePlayer& player, int playerRef) {
    const RuntimeConfig& config = frame.RuntimeConfig();
    if (playerRef == RoleRules::NoPlayer || !frame.Global().CanJoinCurGround(frame, player.UserID) ||
        FightRules::CountPlayers(frame) >= config.PlayerCount)
        return false;
    if (!config.isNormal) return true;
    // Nobody comes twice, not even with another user id.
    for (const auto [entity, role] : frame.Walk<Role>())
        if (RoleRules::TakesPart(*role) &&
            (role->UUID == player.UserID || (role->PlayerRef == playerRef && !frame.Has<Bot>(entity))))
            return false;
    return true;
}

}  // namespace

const MapSetting& FightRules::GetMapSetting(const Frame& frame) {
    static const MapSetting none;
    const MapSetting* const setting = frame.Assets.MapSetting(frame.RuntimeConfig().MapSetting);
    return setting ? *setting : none;
}

const LevelConfig* FightRules::GetLevelConfig(const Frame& frame) {
    return frame.RuntimeConfig().levelSetId == 0 ? nullptr
                                                 : frame.Assets.LevelConfig(GetMapSetting(frame).levelConfig);
}

void FightRules::InitLevelConfig(Frame& frame, Fight& fight) {
    if (!GetLevelConfig(frame)) return;
    RuntimeConfig& config = frame.RuntimeConfig();
    const LevelSet* const level = GetLevelSet(frame);
    if (!level) {
        config.levelSetId = 0;
        return;
    }
    if (level->playerCount != 0) config.PlayerCount = level->playerCount;
    // The indices of fixed seats are kept as bytes.
    const int count = std::min<int>(level->fixedSeat.size(), 256);
    const auto seats = IListExtensions::Renew(frame, fight.fixedSeats, count);
    for (int i = 0; i < count; ++i) seats.Add(static_cast<std::uint8_t>(i));
}

void FightRules::InitStartGrounpDatas(Frame& frame, Fight& fight) {
    const auto groups = IListExtensions::Renew(frame, fight.startGrounpDatas, 4);
    const auto points = IListExtensions::Renew(frame, fight.startPointsAll, 32);
    const auto teams = IListExtensions::Renew(frame, fight.teamScores, 4);
    for (const MapStartGrounp& group : GetMapSetting(frame).startGrounps) {
        const int index = groups.Count(), count = static_cast<int>(group.startPoints.size());
        const auto indices = frame.Heap().AllocateList<std::int32_t>(count);
        for (const MapPoint& point : group.startPoints) {
            frame.Heap().Resolve(indices).Add(points.Count());
            points.Add({index, Free, point.rotation, point.position});
        }
        groups.Add({group.col, count, indices});
        teams.Add({index, 0});
    }
    if (const LevelSet* const level = GetLevelSet(frame)) {
        MoveSeat(frame, fight, level->specialSeat);
        for (const LevelSeat& seat : level->fixedSeat) MoveSeat(frame, fight, seat);
    }
    frame.Global().vipPos = ReserveSeat(frame, fight);
}

int FightRules::FindStartPoint(Frame& frame, Fight& fight, int grounpIndex) {
    const auto groups = frame.Heap().Resolve(fight.startGrounpDatas);
    const auto points = frame.Heap().Resolve(fight.startPointsAll);
    if (const LevelSet* const level = GetLevelSet(frame)) {
        const auto seats = frame.Heap().TryResolve(fight.fixedSeats);
        if (seats && seats.Count() > 0) {
            const LevelSeat& seat = level->fixedSeat.at(seats[0]);
            seats.RemoveAt(0);
            if (const int point = PointOf(frame, fight, seat); point >= 0) {
                --groups[seat.groupID - 1].emptyCount;
                return point;
            }
        }
    }
    if (groups.Count() == 0) return -1;

    if (grounpIndex == -1) {
        const auto isFuller = [](const StartGrounpData& one, const StartGrounpData& other) {
            return std::max(one.emptyCount, 0) < std::max(other.emptyCount, 0);
        };
        grounpIndex =
            static_cast<int>(std::max_element(groups.begin(), groups.end(), isFuller) - groups.begin());
    } else if (grounpIndex == -2) {
        grounpIndex = IListExtensions::FindIndex(
            groups, [](const StartGrounpData& group) { return group.emptyCount != 0; });
    }
    if (grounpIndex < 0) return -1;

    StartGrounpData& group = groups[grounpIndex < groups.Count() ? grounpIndex : 0];
    const auto indices = frame.Heap().Resolve(group.startPointIndexs);
    const auto isFree = [&](int index) { return points[index].playerRef == Free; };
    if (const auto count = std::count_if(indices.begin(), indices.end(), isFree)) {
        int chosen = frame.Random().Next(0, static_cast<std::int32_t>(count));
        --group.emptyCount;
        return *std::find_if(indices.begin(), indices.end(),
                             [&](int index) { return isFree(index) && chosen-- == 0; });
    }
    // Two characters have to share a place, unless the guest of honour is not there yet.
    const int reserved = frame.Global().vipPos;
    if (reserved != -1 && points[reserved].playerRef == Reserved) return reserved;
    return indices.Count() > 0 ? indices[0] : -1;
}

EntityRef FightRules::SpawnPlayer(Frame& frame, Fight& fight, const RuntimePlayer& player,
                                  EPlayerType playerType, int playerRef) {
    if (!frame.Assets.Prototype(player.PlayerPrototype) || !CanJoin(frame, player, playerRef)) return {};
    const EntityRef entity = frame.Create(player.PlayerPrototype);
    Role* const role = frame.TryGet<Role>(entity);
    if (!role) {
        // The player has sent a prototype that is no character.
        frame.Destroy(entity);
        return {};
    }
    role->PlayerType = playerType;
    role->PlayerRef = playerRef;
    role->UUID = player.UserID;
    role->skinId = player.SkinId;
    role->playerSkill = player.skill;
    frame.Global().RegisterPlayer(frame, player.UserID);

    const int index = ChooseStartPoint(frame, fight, player, playerType);
    const auto points = frame.Heap().Resolve(fight.startPointsAll);
    if (index >= 0 && index < points.Count()) {
        StartPointData& point = points[index];
        point.playerRef = playerRef;
        RoleRules::Teleport(frame, *role, entity, index, point.position,
                            FixedQuaternion::AngleAxis(point.rotation, FixedVector3::Up));
        if (frame.RuntimeConfig().LevelType == LevelType::Oppose) role->_teamIndex = point.grounpIndex + 1;
    } else {
        frame.Log(Lockstep::LogLevel::Error,
                  "玩家" + std::to_string(player.UserID) + "没有找到出生点," + std::to_string(index));
        const auto& transform = frame.Get<Lockstep::Transform3D>(entity);
        RoleRules::Teleport(frame, *role, entity, -1, transform.Position, transform.Rotation);
    }
    if (fight.State == EGameplayState::InProgress) RoleRules::StartRace(*role);
    RoleRules::Spawn(frame, *role);
    frame.Signals.RoleSpawnCallback(entity);
    return entity;
}

int FightRules::CountPlayers(const Frame& frame) {
    int count = 0;
    for (const auto [entity, role] : frame.Walk<Role>()) count += RoleRules::TakesPart(*role);
    return count;
}

void FightRules::FillInAi(Frame& frame, Fight& fight) {
    for (const RuntimePlayer& player : frame.RuntimeConfig().AIPlayers)
        // An error in one bot does not keep the others away.
        frame.Guard([&] {
            const EntityRef entity = SpawnPlayer(frame, fight, player, EPlayerType::AI, player.UserID);
            if (entity) frame.Add<Bot>(entity, {.AiIndex = player.UserID});
        });
}

}  // namespace Simulation

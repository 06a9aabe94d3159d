#include "gate/server/Flags.h"

#include "gate/server/Lobby.h"
#include "gate/server/News.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "protocol/messages/task/Tasks.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server::Flags {

namespace {

// The flags of the last week in which the player was in the game, before this one. Others can set flags of a
// player who is away.
constexpr std::string_view kLastWeek = "last w";

// The flags that last as long as this one. They are emptied when a new day or week has begun.
TimeMap& MapOf(const Player& player, std::string_view key) {
    const auto& flags = player.Look<FlagData>();
    if (!key.starts_with('d') && !key.starts_with('w')) return *flags.PersistMap;
    const bool isOfDay = key.front() == 'd';
    const ServerClock& clock = player.Lobby().Clock;
    Ref<TimeMap> map;
    flags.DayTimeMap->TryGetOrCreate(key.substr(0, 1), map, [](const Text&) { return MakeRef<TimeMap>(); });
    const std::int64_t begun = ServerClock::SecondsOf(map->TimeStampUTC);
    if (isOfDay ? ServerClock::DayOf(begun) != clock.Day() : ServerClock::WeekOf(begun) != clock.Week()) {
        const bool wasHere =
            ServerClock::WeekOf(begun) == ServerClock::WeekOf(player.Look<QuestData>().WeekTime);
        if (!isOfDay && wasHere) flags.DayTimeMap->Put(kLastWeek, MakeRef<TimeMap>(*map));
        map->Map = MakeRef<HashMap<Text, Value>>();
        map->TimeStampUTC = clock.Now();
    }
    return *map;
}

std::int32_t ValueOf(const TimeMap& flags, std::string_view key) {
    const Value* const value = flags.Map->Find(key);
    return value == nullptr ? 0 : static_cast<std::int32_t>(value->Integer().value_or(0));
}

}  // namespace

std::int32_t Get(const Player& player, std::string_view key) {
    return ValueOf(MapOf(player, key), key);
}

std::int32_t GetInWeekOf(const Player& player, std::string_view key, std::int64_t moment) {
    const auto isFrom = [&](const TimeMap& flags) {
        return ServerClock::WeekOf(ServerClock::SecondsOf(flags.TimeStampUTC)) == ServerClock::WeekOf(moment);
    };
    const TimeMap& present = MapOf(player, key);
    if (isFrom(present)) return ValueOf(present, key);
    const Ref<TimeMap> last = player.Look<FlagData>().DayTimeMap->Get(kLastWeek);
    return last != nullptr && isFrom(*last) ? ValueOf(*last, key) : 0;
}

void Set(Player& player, std::string_view key, std::int32_t value) {
    player.Touch();
    MapOf(player, key).Map->Put(key, value);
    Lobby& lobby = player.Lobby();
    if (lobby.Tables().GetRedPointFlagByKey(key) != nullptr) {
        auto notify = MakeRef<CLRedPointUpdateNty>();
        notify->FlagKey = key;
        notify->FlagValue = value;
        player.Push(notify);
    }
    lobby.On<FlagChanged>()(player, FlagChanged{key, value});
}

}  // namespace Gate::Server::Flags

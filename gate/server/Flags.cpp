#include "gate/server/Flags.h"

#include "gate/server/Lobby.h"
#include "gate/server/News.h"
#include "protocol/messages/role/RoleMessages.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server::Flags {

namespace {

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
        map->Map->Clear();
        map->TimeStampUTC = clock.Now();
    }
    return *map;
}

}  // namespace

std::int32_t Get(const Player& player, std::string_view key) {
    const Value* const value = MapOf(player, key).Map->Find(key);
    return value == nullptr ? 0 : static_cast<std::int32_t>(value->Integer().value_or(0));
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

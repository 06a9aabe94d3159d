#include <algorithm>

#include "framework/core/collections/ArrayList.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

bool GameMatchRoomData::IsAllAI() const {
    return GameMembers->Count() - GetAICount() <= 1;
}

std::int32_t GameMatchRoomData::GetAICount() const {
    return static_cast<std::int32_t>(
        std::ranges::count_if(GameMembers->AsSpan(), [](const auto& member) { return member->IsAI; }));
}

}  // namespace Kavra::Data::Info

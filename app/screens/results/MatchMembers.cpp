#include "app/screens/results/MatchMembers.h"

#include <set>

#include "framework/core/collections/ArrayList.h"
#include "protocol/messages/role/Roles.schema.h"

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

}  // namespace Quen::MatchMembers

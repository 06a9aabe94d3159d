#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "protocol/messages/match/Matches.schema.h"

using namespace Varnis;

namespace Kavra::Data::Proto {

Text Match::GetTheMostBeautiful(const Array<Ref<Match_MatchRoomMember>>& members) {
    Text found = "0";
    int most = 0;
    for (const Ref<Match_MatchRoomMember>& member : members) {
        if (member->Avatar == nullptr || member->Avatar->Count() <= most) continue;
        most = member->Avatar->Count();
        found = member->DigitId;
    }
    return found;
}

Ref<LastMatchMembers> LastMatchMembers::Create() {
    auto members = MakeRef<LastMatchMembers>();
    members->MemberRoleIds = MakeRef<ArrayList<Text>>();
    return members;
}

}  // namespace Kavra::Data::Proto

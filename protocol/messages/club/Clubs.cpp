#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/Utf16.h"
#include "protocol/messages/club/Clubs.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

Ref<ClubSnap> ClubData::ToSnap() {
    CurrMemberCount = static_cast<std::uint32_t>(Member->Count());
    auto snap = MakeRef<ClubSnap>();
    snap->uuid = uuid;
    snap->digitid = DigitID;
    snap->name = Name;
    snap->level = Level;
    snap->CaptainID = CaptainID;
    snap->JoinLevel = JoinLevel;
    snap->AutoJoinLevel = AutoJoinLevel;
    snap->CurrMemberCount = CurrMemberCount;
    snap->WeekSorce = WeekScore;
    snap->LastWeekScore = LastWeekScore;
    snap->TotalSorce = TotalScore;
    snap->WeekGamePoint = WeekGamePoints;
    snap->AllGamePoint = TotalGamePoints;
    snap->LogoBg = LogoBg;
    snap->Logo = Logo;
    snap->Notice = ArrayOf(BytesOf(Notice));
    snap->Location = Location;
    return snap;
}

}  // namespace Kavra::Data::Info

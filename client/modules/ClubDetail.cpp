/*
 * Loads the profiles of a club's members and leader through the CharacterModule and caches them.
 * The dirty flags decide whether a call answers from the cache or asks the server; a flag is
 * cleared once the answer has come.
 */
#include "client/modules/ClubDetail.h"

#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"

using namespace Varnis;

namespace Kavra::Client::Modules {

// The ClubModule may replace this object before the answer is there, so `self` keeps it.

Task<Ref<ClubDetail::Snaps>> ClubDetail::Members(CharacterModule& module) {
    const auto self = shared_from_this();
    if (!isMemberDirty_) co_return members;
    const auto snaps = co_await module.GetMultiplayerSnap(ArrayOf(Data->Member->AsSpan()));
    Snaps byId;
    for (const Ref<QuenRoleSnap>& snap : *snaps) byId.Put(snap->uuid, snap);
    // The map object is kept and refilled, so whoever holds an earlier result sees the new members
    // as well.
    if (members == nullptr) members = MakeRef<Snaps>();
    *members = std::move(byId);
    isMemberDirty_ = false;
    co_return members;
}

Task<Ref<ClubDetail::QuenRoleSnap>> ClubDetail::CaptainSnap(CharacterModule& module) {
    const auto self = shared_from_this();
    if (IsCurrent(captainSnap_)) co_return captainSnap_;
    captainSnap_ = co_await module.GetOtherPlayerSnap(Data->CaptainID);
    isCaptainSnapDirty_ = false;
    co_return captainSnap_;
}

Task<Ref<ClubDetail::QuenRoleInfo>> ClubDetail::CaptainInfo(CharacterModule& module) {
    const auto self = shared_from_this();
    if (IsCurrent(captainInfo_)) co_return captainInfo_;
    // The own profile needs no request, and captainInfo_ is left as it was.
    if (Data->CaptainID == module.GetUuid()) co_return module.RoleInfo;
    captainInfo_ = co_await module.GetOtherPlayerInfo(Data->CaptainID);
    isCaptainSnapDirty_ = false;
    co_return captainInfo_;
}

}  // namespace Kavra::Client::Modules

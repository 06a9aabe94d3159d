#pragma once

#include <memory>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/club/Clubs.schema.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Kavra::Client::Modules {

// A club, and the profiles of its members. They are asked for on first use, and again after SetDirty.
class ClubDetail : public std::enable_shared_from_this<ClubDetail> {
public:
    template <class T>
    using Ref = Varnis::Ref<T>;
    using QuenRoleSnap = Data::Info::QuenRoleSnap;
    using QuenRoleInfo = Data::Info::QuenRoleInfo;
    using Snaps = Varnis::HashMap<Varnis::Text, Ref<QuenRoleSnap>>;

    Ref<Data::Info::ClubData> Data;
    // As they came last, by the uuid of the role.
    Ref<Snaps> members;

    bool IsDirty() const { return isMemberDirty_ || isCaptainSnapDirty_; }
    void SetDirty() { isMemberDirty_ = isCaptainSnapDirty_ = true; }

    // Raises an error when the server refuses.
    Varnis::Task<Ref<Snaps>> Members(CharacterModule& module);
    // Null when the server refuses.
    Varnis::Task<Ref<QuenRoleSnap>> CaptainSnap(CharacterModule& module);
    // When the player leads the club, this is the player's own RoleInfo.
    Varnis::Task<Ref<QuenRoleInfo>> CaptainInfo(CharacterModule& module);

private:
    // Whether the last answer is still about the leader of the club.
    template <class T>
    bool IsCurrent(const Ref<T>& captain) const {
        return !isCaptainSnapDirty_ && captain != nullptr && captain->uuid == Data->CaptainID;
    }

    Ref<QuenRoleSnap> captainSnap_;
    Ref<QuenRoleInfo> captainInfo_;
    bool isMemberDirty_ = true;
    bool isCaptainSnapDirty_ = true;  // for captainInfo_, too
};

}  // namespace Kavra::Client::Modules

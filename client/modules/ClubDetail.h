#pragma once

#include <memory>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/club/Clubs.schema.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Kavra::Client::Modules {

// A club, and how its members look. They are asked for when somebody wants to know, and again when they may
// have changed.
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

    // An error when the server does not tell.
    Varnis::Task<Ref<Snaps>> Members(CharacterModule& module);
    // Null when the server does not tell.
    Varnis::Task<Ref<QuenRoleSnap>> CaptainSnap(CharacterModule& module);
    // For the player himself, his own record.
    Varnis::Task<Ref<QuenRoleInfo>> CaptainInfo(CharacterModule& module);

private:
    // What was asked for last, if it is still about who leads the club.
    template <class T>
    bool IsCurrent(const Ref<T>& captain) const {
        return !isCaptainSnapDirty_ && captain != nullptr && captain->uuid == Data->CaptainID;
    }

    Ref<QuenRoleSnap> captainSnap_;
    Ref<QuenRoleInfo> captainInfo_;
    bool isMemberDirty_ = true;
    bool isCaptainSnapDirty_ = true;  // the record, too
};

}  // namespace Kavra::Client::Modules

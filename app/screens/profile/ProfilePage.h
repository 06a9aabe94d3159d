#pragma once

#include <utility>

#include "app/ui/IPage.h"
#include "app/ui/Utilities.h"
#include "protocol/messages/role/Players.schema.h"

namespace Quen {

// A page in the profile of a player. It opens with all data that the server has sent. It is always hidden
// before it opens for another player.
class ProfilePage : public IPage {
public:
    using Profile = Varnis::Ref<Kavra::Data::Info::ClientGetPlayerDetailInfoResponse>;

    void Open(Profile profile) {
        profile_ = std::move(profile);
        Show();
    }
    // Called when the player's own role has changed. Role() returns the new data already.
    virtual void ShowRole() {}

protected:
    const Profile& Shown() const noexcept { return profile_; }
    const Kavra::Data::Info::QuenRoleInfo& Role() const { return *profile_->RoleSnap; }
    bool IsOwn() const { return Utilities::IsSelf(Role().uuid); }

private:
    Profile profile_;
};

}  // namespace Quen

#pragma once

#include <utility>

#include "app/ui/IPage.h"
#include "app/ui/Utilities.h"
#include "protocol/messages/role/Players.schema.h"

namespace Quen {

// A page of the profile of one player. It opens with all that the server has told about him, and is hidden
// before that of another one opens.
class ProfilePage : public IPage {
public:
    using Profile = Varnis::Ref<Kavra::Data::Info::ClientGetPlayerDetailInfoResponse>;

    void Open(Profile profile) {
        profile_ = std::move(profile);
        Show();
    }
    // The own role has changed, which the profile has already.
    virtual void ShowRole() {}

protected:
    const Profile& Shown() const noexcept { return profile_; }
    const Kavra::Data::Info::QuenRoleInfo& Role() const { return *profile_->RoleSnap; }
    bool IsOwn() const { return Utilities::IsSelf(Role().uuid); }

private:
    Profile profile_;
};

}  // namespace Quen

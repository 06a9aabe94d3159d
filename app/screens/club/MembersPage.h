#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Quen {

// The members of the player's club. The leader also gets to the applicants.
class MembersPage : public IPage {
public:
    Varnis::Event<> ApplicationsWanted;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Member = Varnis::Ref<Kavra::Data::Info::QuenRoleSnap>;

    static void ShowMember(const Member& member, Kui::Component& row);
    Varnis::Task<> Quit();

    Rows<Member> members_;
};

}  // namespace Quen

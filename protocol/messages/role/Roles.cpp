#include "framework/core/collections/HashMap.h"
#include "protocol/messages/role/Roles.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

Ref<QuenRoleSnap> QuenRoleInfo::ToSnap() const {
    using Table::Data::AvatarPart;
    auto snap = MakeRef<QuenRoleSnap>();
    snap->uuid = uuid;
    snap->digitID = digitID;
    snap->name = name;
    snap->account_uuid = account_uuid;
    snap->role_template_id = role_template_id;
    snap->level = Level;
    snap->create_time = create_time;
    snap->last_login_time = last_login_time;
    snap->isRecharge = isRecharge;
    snap->gender = sex;
    snap->iconId = iconId;
    snap->iconFrameId = iconFrameId;
    snap->nameColorId = nameColorId;
    snap->avatar = Avatar != nullptr && Avatar->avatar != nullptr
                       ? Avatar->avatar
                       : MakeRef<HashMap<AvatarPart, std::uint32_t>>(static_cast<int>(AvatarPart::Max));
    return snap;
}

}  // namespace Kavra::Data::Info

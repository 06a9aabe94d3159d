#include "framework/core/collections/HashMap.h"
#include "protocol/messages/role/Roles.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

Ref<Gate::Data::RoleSnap> QuenRoleInfo::NewSnap() const {
    using Table::Data::AvatarPart;
    auto snap = MakeRef<QuenRoleSnap>();
    static_cast<Gate::Data::RoleSnap&>(*snap) = *ServerRoleData::NewSnap();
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

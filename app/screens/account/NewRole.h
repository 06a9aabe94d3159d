#pragma once

#include <cstdint>
#include <string>

#include "protocol/messages/role/Roles.schema.h"

namespace Quen {

// The choices of the character creation. Its pages fill them in one after another.
struct NewRole {
    std::uint32_t Gender = 0;  // 0 is female, 1 male
    std::string Home = "安徽";
    Varnis::Ref<Kavra::Data::Info::AvatarInfo> Look = Varnis::MakeRef<Kavra::Data::Info::AvatarInfo>();
};

}  // namespace Quen

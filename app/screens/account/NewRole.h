#pragma once

#include <cstdint>
#include <string>

#include "protocol/messages/role/Roles.schema.h"

namespace Quen {

// What the pages of the character creation fill in, one after another.
struct NewRole {
    std::uint32_t Gender = 0;  // 0 is female, 1 male
    std::string Home = "安徽";
    Varnis::Ref<Kavra::Data::Info::AvatarInfo> Look = Varnis::MakeRef<Kavra::Data::Info::AvatarInfo>();
};

}  // namespace Quen

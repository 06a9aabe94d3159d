#pragma once

#include "framework/core/types/TypeInfo.h"

// Messages of the lobby with the usual amount of data.
namespace Samples {

Varnis::Ref<Varnis::Object> UseItem();
Varnis::Ref<Varnis::Object> InviteFriend();
Varnis::Ref<Varnis::Object> OwnRole();
Varnis::Ref<Varnis::Object> FiftyFriends();
Varnis::Ref<Varnis::Object> BagOf300();
Varnis::Ref<Varnis::Object> RoomOf32();

}  // namespace Samples

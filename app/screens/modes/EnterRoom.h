#pragma once

#include "client/modules/GameDataModule.h"
#include "framework/core/base/Text.h"

namespace Quen {

// Into the room of others, from wherever the player is. When he may not have rooms yet, he hears so and
// stays.
void EnterRoom(const Varnis::Text& teamId, Kavra::Data::Info::GameMode mode, std::int32_t teamTemplate);

}  // namespace Quen

#pragma once

#include "app/core/ClientFollower.h"
#include "client/modules/ActivityModule.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/RedPointModule.h"

// Events of modules that several classes hear, in the form that ScreenPart::OnEvent and
// ClientFollower::Register take. All bring an argument, and only call who takes it.
namespace Quen::ClientEvents {

// The player has got or lost things.
inline auto& Items(ClientFollower::Client& client) {
    return client.BagModule->ItemChangedNotification;
}
// The player's role has changed.
inline auto& Role(ClientFollower::Client& client) {
    return client.CharacterModule->OnRoleInfoChange;
}
inline auto& RedPoints(ClientFollower::Client& client) {
    return client.RedPointModule->OnRedUpdate;
}
inline auto& Activities(ClientFollower::Client& client) {
    return client.ActivityModule->OnActivityInfoChange;
}

}  // namespace Quen::ClientEvents

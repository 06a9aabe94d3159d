#include "gate/server/Player.h"

#include "framework/core/collections/ArrayOf.h"
#include "gate/server/PlayerSession.h"
#include "protocol/messages/role/RoleMessages.schema.h"

using namespace Varnis;

namespace Gate::Server {

Lobby& Player::Lobby() const {
    return all_.Lobby();
}

void Player::Touch() const {
    all_.Touch(Role->account_uuid);
}

Ref<Kavra::Data::Info::QuenRoleSnap> Player::Snap() const {
    const auto snap = Role->ToSnap();
    snap->onlineState =
        IsInGame() ? Gate::Data::RoleState::STATE_ONLINE : Gate::Data::RoleState::STATE_OFFLINE;
    return snap;
}

void Player::Push(const Ref<Object>& notify) const {
    if (session_ != nullptr) session_->Push(notify);
}

void Player::PushRole(std::initializer_list<RoleChangeField> fields) const {
    Touch();
    auto notify = MakeRef<Kavra::Data::Info::ServerRoleInfoNotify>();
    notify->role = Role;
    notify->fields = ArrayOf(fields);
    Push(notify);
}

}  // namespace Gate::Server

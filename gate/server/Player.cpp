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
    // Other players are not told whether this one has paid for something.
    snap->isRecharge = false;
    snap->onlineState =
        IsInGame() ? Gate::Data::RoleState::STATE_ONLINE : Gate::Data::RoleState::STATE_OFFLINE;
    return snap;
}

Text Player::Client() const {
    return session_ != nullptr ? session_->Client : Text();
}

void Player::Push(const Ref<Object>& notify) const {
    if (session_ != nullptr) session_->Push(notify);
}

void Player::Cut() const {
    if (session_ != nullptr) session_->Cut();
}

void Player::PushRole(std::initializer_list<RoleChangeField> fields) const {
    Touch();
    auto notify = MakeRef<Kavra::Data::Info::ServerRoleInfoNotify>();
    notify->role = Role;
    notify->fields = ArrayOf(fields);
    Push(notify);
}

Ref<QuenRoleInfo> ForOthers(const QuenRoleInfo& role) {
    auto shown = MakeRef<QuenRoleInfo>();
    shown->uuid = role.uuid;
    shown->digitID = role.digitID;
    shown->name = role.name;
    shown->sex = role.sex;
    shown->iconId = role.iconId;
    shown->iconFrameId = role.iconFrameId;
    shown->nameColorId = role.nameColorId;
    shown->club_uuid = role.club_uuid;
    shown->Avatar = MakeRef<Kavra::Data::Info::AvatarInfo>();
    shown->Avatar->avatar = role.Avatar->avatar;
    return shown;
}

}  // namespace Gate::Server

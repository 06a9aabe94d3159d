#include <utility>

#include "framework/core/util/Format.h"
#include "framework/io/Properties.h"
#include "protocol/messages/gate/GateRecords.schema.h"

using namespace Varnis;

namespace Gate::Data {

namespace {

Properties FieldsOf(const Object& record) {
    Properties properties;
    properties.SaveFields(record);
    return properties;
}

}  // namespace

Ref<ClientInfo> ClientInfo::LoadFrom(const Properties& properties) {
    return properties.CreateInstance<ClientInfo>();
}
Properties ClientInfo::SaveTo() const {
    return FieldsOf(*this);
}

Ref<GateClientInfo> GateClientInfo::LoadFrom(const Properties& properties) {
    return properties.CreateInstance<GateClientInfo>();
}
Properties GateClientInfo::SaveTo() const {
    return FieldsOf(*this);
}

std::string ServerInfo::ToString() const {
    return Format("id={0} name={1} realm={2}", id, name, realm);
}
Ref<Object> ServerInfo::Clone() const {
    return MakeRef<ServerInfo>(*this);
}

Ref<RoleSnap> ServerRoleData::NewSnap() const {
    auto snap = MakeRef<RoleSnap>();
    snap->uuid = uuid;
    snap->digitID = digitID;
    snap->name = name;
    snap->account_uuid = account_uuid;
    snap->role_template_id = role_template_id;
    snap->level = Level;
    snap->create_time = create_time;
    snap->last_login_time = last_login_time;
    snap->isRecharge = isRecharge;
    return snap;
}

PropertyStruct::PropertyStruct(Text key, Text value, bool isNum)
    : key(std::move(key)), value(std::move(value)), type(isNum ? TYPE_NUMBER : TYPE_STRING) {}

void ObjectSyncState::SetPosition(const Geometry::Vector3& value) {
    position = value;
    mask |= 1 << POSITION;
}
void ObjectSyncState::SetDirection(float value) {
    direction = value;
    mask |= 1 << DIRECTION;
}
void ObjectSyncState::SetMoveSpeedSEC(float value) {
    moveSpeedSEC = value;
    mask |= 1 << MOVE_SPEED;
}
void ObjectSyncState::SetState(std::int32_t value) {
    state = value;
    mask |= 1 << STATE;
}
void ObjectSyncState::SetStateAction(Text value) {
    stateAction = std::move(value);
    mask |= 1 << STATE_ACTION;
}

std::uint8_t ObjectSyncState::TrySync(Geometry::Vector3& newPosition, float& newDirection, float& newSpeed,
                                      std::int32_t& newState, Text& newAction) const {
    if (Has(POSITION)) newPosition = position;
    if (Has(DIRECTION)) newDirection = direction;
    if (Has(MOVE_SPEED)) newSpeed = moveSpeedSEC;
    if (Has(STATE)) newState = state;
    if (Has(STATE_ACTION)) newAction = stateAction;
    return mask;
}

std::uint8_t ObjectSyncState::TryUpdate(std::uint32_t id, const Geometry::Vector3& newPosition,
                                        float newDirection, float newSpeed, std::int32_t newState,
                                        const Text& newAction) {
    objectID = id;
    mask = 0;
    if (position != newPosition) SetPosition(newPosition);
    if (direction != newDirection) SetDirection(newDirection);
    if (moveSpeedSEC != newSpeed) SetMoveSpeedSEC(newSpeed);
    if (state != newState) SetState(newState);
    if (stateAction != newAction) SetStateAction(newAction);
    return mask;
}

}  // namespace Gate::Data

/*
 * Keeps the marks of optional or changed fields in step with their values. MarkPresent derives
 * them from the fields of a record, while the setters of UnitSyncPos add one with each value.
 */
#include "zone/messages/ObjectRecords.schema.h"

namespace Orbel::Data::Message {

// Null and empty texts both count as absent, and their bits are cleared. The bits differ between
// records: ExtData has 1 here, but 4 in SyncItemInfo.
void SyncUnitInfo::MarkPresent() {
    mask.Set(1, ExtData != nullptr);
    mask.Set(2, !Name.IsNullOrEmpty());
    mask.Set(3, !PlayerUUID.IsNullOrEmpty());
    mask.Set(4, !Alias.IsNullOrEmpty());
}

void SyncItemInfo::MarkPresent() {
    mask.Set(1, !Name.IsNullOrEmpty());
    mask.Set(3, !Alias.IsNullOrEmpty());
    mask.Set(4, ExtData != nullptr);
}

void UnitSyncPos::SetPosition(const Geometry::Vector3& value) {
    m_Pos = value;
    AddModifer(UnitSyncModifer::Posistion);
}
void UnitSyncPos::SetDirection(float value) {
    m_Direction = value;
    AddModifer(UnitSyncModifer::Direction);
}
void UnitSyncPos::SetUnitMainState(std::uint8_t value) {
    m_UnitMainState = value;
    AddModifer(UnitSyncModifer::MainState);
}
void UnitSyncPos::SetUnitSubState(const Text& value) {
    m_UnitSubState = value;
    AddModifer(UnitSyncModifer::SubState);
}
void UnitSyncPos::SetLayerUpward(float value) {
    m_LayerUpward = value;
    AddModifer(UnitSyncModifer::LayerUpward);
}

// Takes over the id and the marked fields only. If `other` marks just the direction, the position
// here stays. The setters also add the marks here.
void UnitSyncPos::Sync(const UnitSyncPos& other) {
    m_ID = other.m_ID;
    if (other.HasModifer(UnitSyncModifer::Posistion)) SetPosition(other.m_Pos);
    if (other.HasModifer(UnitSyncModifer::Direction)) SetDirection(other.m_Direction);
    if (other.HasModifer(UnitSyncModifer::MainState)) SetUnitMainState(other.m_UnitMainState);
    if (other.HasModifer(UnitSyncModifer::SubState)) SetUnitSubState(other.UnitSubState());
    if (other.HasModifer(UnitSyncModifer::LayerUpward)) SetLayerUpward(other.m_LayerUpward);
}

}  // namespace Orbel::Data::Message

#include <exception>

#include "framework/core/types/DescAttribute.h"
#include "framework/core/types/PropertyExt.h"
#include "framework/core/util/Colors.h"
#include "framework/core/util/NumberText.h"
#include "framework/geometry/CMath.h"
#include "zone/data/SceneObjects.schema.h"

namespace Orbel::Data::ZoneEditor {

using AbilityList = std::vector<Ref<EditorAbilityData>>;

void SceneObjectData::SetPosition(const Geometry::Vector3& position) {
    X = position.X;
    Y = position.Y;
    Z = position.Z;
}

float SceneObjectData::DirectionWithAngle() const {
    return Varnis::CMath::RadianToAngle(Direction);
}

void SceneObjectData::SetDirectionWithAngle(float angle) {
    Direction = Varnis::CMath::AngleToRadian(angle);
}

Ref<EditorAbilityData> SceneObjectData::GetAbilityWithType(const TypeInfo& type) const {
    for (const auto& ability : GetAbilities())
        if (ability != nullptr && type.IsAssignableFrom(ability->GetType())) return ability;
    return nullptr;
}

Value SceneObjectData::GetObjectField(std::string_view field) const {
    const Varnis::FieldInfo* const found = GetType().Field(field);
    if (found == nullptr || found->Has(Varnis::FieldFlags::Private)) return nullptr;
    return found->Get(this);
}

bool SceneObjectData::SetObjectField(std::string_view field, const Value& value) {
    const Varnis::FieldInfo* const found = GetType().Field(field);
    if (found == nullptr || found->Has(Varnis::FieldFlags::Private)) return false;
    try {
        found->Set(this, value);
        return true;
    } catch (const Varnis::InvalidCastException&) {
        return false;
    }
}

void SceneObjectData::ToColorARGB(float& a, float& r, float& g, float& b) const {
    Varnis::Colors::DecodeARGB(static_cast<std::uint32_t>(Color), r, g, b, a);
}

AbilityList PointData::GetAbilities() const {
    return Snapshot(Abilities);
}

AbilityList RegionData::GetAbilities() const {
    return Snapshot(Abilities);
}

AbilityList DecorationData::GetAbilities() const {
    return Snapshot(Abilities);
}

AbilityList UnitData::GetAbilities() const {
    return Snapshot(Abilities);
}

AbilityList ItemData::GetAbilities() const {
    return Snapshot(Abilities);
}

AbilityList AreaData::GetAbilities() const {
    return Snapshot(Abilities);
}

std::string EditorAbilityData::ToString() const {
    return Name.IsNullOrEmpty() ? IBaseFuncData::ToString() : Name.Str();
}

std::string SpawnUnitAbilityData_SpawnUnit::ToString() const {
    return Varnis::ToText(UnitTemplateID);
}

std::string SpawnItemAbilityData_SpawnItem::ToString() const {
    return Varnis::ToText(ItemTemplateID);
}

}  // namespace Orbel::Data::ZoneEditor

/*
 * Gives the objects of a scene their common behaviour: position and angles, a search for
 * abilities, access to fields by name, and the shapes and grid points of decorations. Each kind of
 * object hands out its own list through GetAbilities, and the shared search works on that. The
 * geometry of a decoration depends on its RegionType, which also decides which of W, H, R and
 * Direction count.
 */
#include <exception>

#include "base/geometry/CMath.h"
#include "base/geometry/VectorHelper.h"
#include "base/geometry/shapes/ShapeTests.h"
#include "framework/core/types/DescAttribute.h"
#include "framework/core/types/PropertyExt.h"
#include "framework/core/util/Colors.h"
#include "framework/core/util/NumberText.h"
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

// Takes the first ability, in list order, whose class is `type` or derives from it. Empty places
// in the list are skipped.
Ref<EditorAbilityData> SceneObjectData::GetAbilityWithType(const TypeInfo& type) const {
    for (const auto& ability : GetAbilities())
        if (ability != nullptr && type.IsAssignableFrom(ability->GetType())) return ability;
    return nullptr;
}

// A private field is treated like one that does not exist, so null can mean either of these or a
// field that holds null.
Value SceneObjectData::GetObjectField(std::string_view field) const {
    const Varnis::FieldInfo* const found = GetType().Field(field);
    if (found == nullptr || found->Has(Varnis::FieldFlags::Private)) return nullptr;
    return found->Get(this);
}

// A value of the wrong class gives false, just like an unknown or private field. Exceptions of
// other kinds pass through to the caller.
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

Ref<Misc::IZoneShape> DecorationData::ToZoneShape() const {
    switch (RegionType) {
        case Shape::RECTANGLE:
            return MakeRef<Misc::ShapeRect>(X - W / 2, Y - H / 2, W, H);
        case Shape::ROUND:
            return MakeRef<Misc::ShapeRound>(X, Y, R);
        // H is the length along Direction, with X and Y in the middle. With H = 10 the ends lie 5
        // before and 5 behind that point.
        case Shape::STRIP: {
            const auto end = [this](float distance) {
                return Geometry::VectorHelper::vectorAdd({X, Y}, Direction, distance);
            };
            const Geometry::Vector2 from = end(-H / 2);
            const Geometry::Vector2 to = end(H / 2);
            return MakeRef<Misc::ShapeStripWidth>(from.X, from.Y, to.X, to.Y, W / 2);
        }
    }
    return nullptr;
}

// The points are offsets from the middle of the decoration: X, Y and Direction are not applied, so
// the caller has to do it. New points are appended, and what `points` already holds stays.
void DecorationData::GetResourcePoints(std::vector<Geometry::Vector2>& points) const {
    const auto forEachPoint = [this](float width, float height, auto action) {
        ForEachExpand(GridSizeW, width,
                      [&](float x) { ForEachExpand(GridSizeH, height, [&](float y) { action(x, y); }); });
    };
    switch (RegionType) {
        case Shape::RECTANGLE:
            return forEachPoint(W, H, [&](float x, float y) { points.emplace_back(x, y); });
        case Shape::ROUND:
            return forEachPoint(R * 2, R * 2, [&](float x, float y) {
                // The grid covers the square around the circle, so points in its corners must be
                // sorted out.
                if (Varnis::CMath::IncludeRoundPoint(0, 0, R, x, y)) points.emplace_back(x, y);
            });
        case Shape::STRIP:
            // The coordinates are swapped because H is the length of a strip. Its offsets go to
            // the first axis, and those of W to the second.
            return forEachPoint(W, H, [&](float x, float y) { points.emplace_back(y, x); });
    }
}

// Goes outwards from the middle in steps of `cell`, staying strictly within half of `len`. With
// cell = 2 and len = 10 the values are 0, 2, -2, 4, -4. With len = 8 they are 0, 2, -2, since 4 is
// not less than 4.
void DecorationData::ForEachExpand(float cell, float len, Varnis::VisitorRef<float> action) {
    action(0);
    // Written as a negation so that NaN ends here too. A cell of 0 would never reach the limit of
    // the loop.
    if (!(cell > 0 && len > 0)) return;
    for (std::int64_t i = 1; static_cast<float>(i) * cell < len / 2; ++i) {
        action(static_cast<float>(i) * cell);
        action(static_cast<float>(-i) * cell);
    }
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

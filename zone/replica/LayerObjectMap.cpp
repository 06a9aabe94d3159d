/*
 * Keeps each object in a common map by id, and units, items and spells also in a map of their
 * kind, so that a search for one kind need not visit the others. Adding and removing must cover
 * the same maps, or a search would find an object that has left.
 */
#include "zone/replica/LayerObjectMap.h"

#include "zone/replica/LayerFlag.h"
#include "zone/replica/LayerItem.h"
#include "zone/replica/units/LayerSpell.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

LayerObjectMap::LayerObjectMap() = default;
LayerObjectMap::~LayerObjectMap() = default;

void LayerObjectMap::Add(const Ref<LayerZoneObject>& object) {
    const std::uint32_t id = object->ObjectID();
    // The common map goes first: a duplicate id raises here, before another map has changed.
    objects_.Add(id, object);
    if (const auto unit = object.As<LayerUnit>()) {
        units_.Add(id, unit);
        // Unlike Add, this lets a player's new unit take over the entry of an older one.
        if (!unit->PlayerUUID().IsNullOrEmpty()) players_.Put(unit->PlayerUUID(), unit);
    } else if (const auto item = object.As<LayerItem>()) {
        items_.Add(id, item);
    } else if (const auto spell = object.As<LayerSpell>()) {
        spells_.Add(id, spell);
    }
}

void LayerObjectMap::AddFlag(const Ref<LayerFlag>& flag) {
    flags_.Add(flag->Name(), flag);
}

Ref<LayerZoneObject> LayerObjectMap::RemoveObjectByKey(std::uint32_t id) {
    const Ref<LayerZoneObject> object = objects_.RemoveByKey(id);
    if (const auto unit = units_.RemoveByKey(id)) {
        // Another unit may have come with the same player in the meantime.
        const Text& player = unit->PlayerUUID();
        if (!player.IsNullOrEmpty() && players_.Get(player) == unit) players_.Remove(player);
    }
    items_.Remove(id);
    spells_.Remove(id);
    return object;
}

void LayerObjectMap::Dispose() {
    for (const auto& object : objects_.Values()) object->Dispose();
    for (const auto& flag : flags_.Values()) flag->Dispose();
}

}  // namespace Varnis::Game3D::Slave::Layer

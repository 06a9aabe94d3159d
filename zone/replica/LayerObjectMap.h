#pragma once

#include <concepts>
#include <cstdint>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/collections/Visitors.h"
#include "zone/replica/Names.h"

namespace Varnis::Game3D::Slave::Layer {

// The content of a zone: objects by id and by kind, and the markers of the scene by name.
class LayerObjectMap {
public:
    template <class T>
    using ById = HashMap<std::uint32_t, Ref<T>>;
    template <class T>
    using ByName = HashMap<Text, Ref<T>>;

    LayerObjectMap();
    ~LayerObjectMap();

    const ById<LayerZoneObject>& Objects() const { return objects_; }
    const ById<LayerUnit>& Units() const { return units_; }
    const ById<LayerSpell>& Spells() const { return spells_; }
    const ById<LayerItem>& Items() const { return items_; }
    // Units that belong to players, by the player's id.
    const ByName<LayerUnit>& Players() const { return players_; }
    const ByName<LayerFlag>& Flags() const { return flags_; }

    // Raise DuplicateKeyException if the id or the name is already there.
    void Add(const Ref<LayerZoneObject>& object);
    void AddFlag(const Ref<LayerFlag>& flag);
    // Null if there is none.
    Ref<LayerZoneObject> RemoveObjectByKey(std::uint32_t id);

    // Visits all objects of the class T until the visitor returns true, and returns that object. Null if it
    // never does.
    template <class T, class Visitor>
    Ref<T> ForEachObjects(Visitor visitor) const {
        if constexpr (std::derived_from<T, LayerUnit>) {
            return First<T>(units_, visitor);
        } else if constexpr (std::derived_from<T, LayerSpell>) {
            return First<T>(spells_, visitor);
        } else if constexpr (std::derived_from<T, LayerItem>) {
            return First<T>(items_, visitor);
        } else {
            return First<T>(objects_, visitor);
        }
    }
    template <class T, class Visitor>
    Ref<T> ForEachFlags(Visitor visitor) const {
        return First<T>(flags_, visitor);
    }

    // Disposes of all objects. They stay in the maps, since a loop may still be going over them.
    void Dispose();

private:
    template <class T, class Map, class Visitor>
    static Ref<T> First(const Map& map, Visitor& visitor) {
        for (const auto& object : map.Values())
            if (const Ref<T> typed = object.template As<T>(); typed && StopsAt(visitor, *typed)) return typed;
        return nullptr;
    }

    ById<LayerZoneObject> objects_;
    ById<LayerUnit> units_;
    ById<LayerSpell> spells_;
    ById<LayerItem> items_;
    ByName<LayerUnit> players_;
    ByName<LayerFlag> flags_;
};

}  // namespace Varnis::Game3D::Slave::Layer

#pragma once

#include <concepts>
#include <cstdint>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/collections/Visitors.h"
#include "zone/replica/Names.h"

namespace Varnis::Game3D::Slave::Layer {

// Who is in a zone: its objects by their ids and by kinds, and the markers of its scene by their names.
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
    // Units with the id of a player.
    const ByName<LayerUnit>& Players() const { return players_; }
    const ByName<LayerFlag>& Flags() const { return flags_; }

    // A second one with the same id or name raises DuplicateKeyException.
    void Add(const Ref<LayerZoneObject>& object);
    void AddFlag(const Ref<LayerFlag>& flag);
    // Null when there is none.
    Ref<LayerZoneObject> RemoveObjectByKey(std::uint32_t id);

    // Visits those that are a T until the visitor answers true, and gives that one; null when none did.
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

    // Disposes all of them. They stay here, since somebody may just be walking over them.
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

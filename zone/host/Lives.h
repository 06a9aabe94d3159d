#pragma once

#include <vector>

#include "zone/data/graph/WayPointAstar.h"
#include "zone/host/Combat.h"

namespace Varnis::Game3D::Host {

// All of a zone except combat: how units appear, die and come back, what units do that have no player, and
// items.
class Lives {
public:
    // Adds the units and items with which the scene begins.
    Lives(World& world, Combat& combat);

    void Update(Unit& unit);
    void UpdateScene();

    // Begins to pick up an item. False if the unit cannot do that now.
    bool Pick(Unit& unit, std::uint32_t item);
    void StopPicking(Unit& unit, const Text& reason);
    void UseItem(Unit& unit, std::int32_t slot, std::int32_t count);

    // Where players of this force start. `direction` gets the direction in which they look.
    Vector3 StartOf(std::uint8_t force, float& direction) const;

private:
    // A region in which units or items appear again and again.
    struct Source {
        Ref<Orbel::Data::ZoneEditor::RegionData> Region;
        Ref<Orbel::Data::ZoneEditor::SpawnUnitAbilityData> Units;
        Ref<Orbel::Data::ZoneEditor::SpawnItemAbilityData> Items;
        Moment Next;
        int Total = 0;
        std::vector<std::uint32_t> Alive;
    };

    void Fall(Unit& unit, Unit* killer);
    void Rise(Unit& unit);
    void Think(Unit& unit);
    bool Fight(Unit& unit);
    void Patrol(Unit& unit);
    void GetItem(Unit& unit, Item& item);
    void Use(Unit& unit, const Template::ItemTemplate& item);
    void Spring(Source& source);
    Vector3 PlaceIn(const Orbel::Data::ZoneEditor::RegionData& region);

    World& world_;
    Combat& combat_;
    std::vector<Source> sources_;
};

}  // namespace Varnis::Game3D::Host

/*
 * Flattens a zone into named text values, once from the host's own objects and once from what a
 * client holds, so that two equal zones give equal states. Both functions go through units, items,
 * spells, markers and variables in the same order and share the helpers for buffs, bag slots and
 * markers, which keeps the texts alike. Where the host knows more than a client, the state holds
 * only what the client can know: the bag is listed for the player's own unit alone, and objects
 * that have left are skipped.
 */
#include "zone/host/Zone.h"
#include "zone/replica/LayerFlag.h"
#include "zone/replica/LayerItem.h"
#include "zone/replica/player/LayerPlayer.h"
#include "zone/replica/units/LayerSpell.h"

// The same state as the host and as a client know it. Both functions must use the same names.
namespace Varnis::Game3D::Host {

using Thing = ZoneState::Thing;

namespace {

// The sender is part of the key, so the same buff from two units gives two entries. Buff 7 from
// unit 12 at level 2 with 3 layers becomes "buff 7 from 12" with the value "level 2, layers 3".
void AddBuff(Thing& unit, std::int32_t id, std::uint32_t sender, std::int32_t level, std::uint8_t layers) {
    unit.Fields["buff " + std::to_string(id) + " from " + std::to_string(sender)] =
        "level " + std::to_string(level) + ", layers " + std::to_string(layers);
}
// An empty slot leaves no entry, whether it has no item or a count of 0, so both sides agree even
// if they store empty slots differently.
void AddSlot(Thing& unit, std::size_t index, const Ref<Template::ItemTemplate>& item, std::int32_t count) {
    if (item != nullptr && count > 0)
        unit.Fields["slot " + std::to_string(index)] =
            std::to_string(count) + " of item " + std::to_string(item->ID);
}
// An open marker with the tag "a" gives "a", a closed one "closed a".
std::string MarkerText(bool isOpen, const Text& tag) {
    return (isOpen ? "" : "closed ") + ZoneState::TextOf(tag);
}

}  // namespace

ZoneState Zone::State(const Text& uuid) const {
    ZoneState state;
    for (const auto& [id, unit] : world_.Units) {
        // A unit that has left stays in the map until the next sweep, but clients have already
        // dropped it.
        if (unit.IsGone) continue;
        Thing& thing = state.Add(id, "unit", unit.Info->ID);
        thing.Set("name", unit.Name);
        thing.Set("player", unit.PlayerUUID);
        thing.Set("force", unit.Force);
        // Told holds the place that was last sent. The body may have moved on since then, and its
        // place would differ from the client's without any error.
        thing.Set("place", unit.Told.Position());
        thing.Set("state", unit.Told.UnitMainState());
        // These are the present numbers, so a field that the mask still names differs from the
        // client's until it has been sent.
        thing.Set("HP", unit.Numbers.currentHP);
        thing.Set("MP", unit.Numbers.currentMP);
        thing.Set("SP", unit.Numbers.currentSP);
        thing.Set("most HP", unit.Numbers.maxHP);
        thing.Set("most MP", unit.Numbers.maxMP);
        thing.Set("most SP", unit.Numbers.maxSP);
        thing.Set("speed", unit.MoveSpeedSEC());
        thing.Set("cast rate", unit.Numbers.currentFCR);
        thing.Set("action rate", unit.Numbers.currentFAR);
        thing.Set("experience", unit.Numbers.exp);
        thing.Set("target", unit.Numbers.currentTarget);
        // Only the presence of the key counts here; cooldowns are not compared.
        for (const SkillClock& skill : unit.Skills)
            thing.Set("skill " + std::to_string(skill.Data()->ID), true);
        for (const Buff& buff : unit.Buffs)
            AddBuff(thing, buff.Data->ID, buff.Sender, buff.Level, buff.Layers);
        for (const Aura& aura : unit.Auras)
            thing.Set("aura " + std::to_string(aura.Data->ID), aura.Data->Range);
        if (unit.PlayerUUID != uuid) {
            // Left out for the player's own unit, since his client turns it.
            thing.Set("facing", unit.Told.Direction());
            // The bag of another unit is not listed, as the client's side lists slots for its own
            // player only.
            continue;
        }
        for (std::size_t i = 0; i < unit.Bag.size(); ++i)
            AddSlot(thing, i, unit.Bag[i].Item, unit.Bag[i].Count);
    }
    for (const auto& [id, item] : world_.Items) {
        if (item.IsGone) continue;
        Thing& thing = state.Add(id, "item", item.Info->ID);
        thing.Set("force", item.Force);
        thing.Set("place", item.Place);
    }
    for (const auto& [id, spell] : world_.Spells) {
        if (spell.IsGone) continue;
        Thing& thing = state.Add(id, "spell", spell.Info->ID);
        // A unit that has left counts as none.
        thing.Set("launcher", FindUnit(spell.Launcher) != nullptr ? spell.Launcher : 0);
        thing.Set("target", FindUnit(spell.Target) != nullptr ? spell.Target : 0);
    }
    for (const auto& [name, marker] : world_.Markers)
        state.Markers[name] = MarkerText(marker.IsOpen, marker.Tag);
    for (const auto& [key, value] : world_.Variables) state.Variables[key] = ZoneState::TextOf(value);
    return state;
}

ZoneState StateOf(const Slave::Layer::LayerZone& zone) {
    ZoneState state;
    for (const auto& [id, held] : zone.Units()) {
        const Slave::Layer::LayerUnit& unit = *held;
        Thing& thing = state.Add(id, "unit", unit.TemplateID());
        thing.Set("name", unit.Name());
        thing.Set("player", unit.PlayerUUID());
        thing.Set("force", unit.Force());
        // The remote place and status are the counterpart of Told on the host, so these are the
        // values to compare.
        thing.Set("place", unit.RemotePos());
        thing.Set("state", unit.RemoteStatus());
        thing.Set("HP", unit.HP());
        thing.Set("MP", unit.MP());
        thing.Set("SP", unit.SP());
        thing.Set("most HP", unit.MaxHP());
        thing.Set("most MP", unit.MaxMP());
        thing.Set("most SP", unit.MaxSP());
        thing.Set("speed", unit.MoveSpeedSEC());
        thing.Set("cast rate", unit.FastCastRate());
        thing.Set("action rate", unit.FastActionRate());
        thing.Set("experience", unit.Exp());
        thing.Set("target", unit.CurrentTarget());
        for (const auto& skill : unit.Skills()) thing.Set("skill " + std::to_string(skill->Data()->ID), true);
        for (int i = 0; i < unit.Buffs().Count(); ++i) {
            const Slave::Layer::BuffState& buff = *unit.Buffs()[i];
            AddBuff(thing, buff.BuffID(), buff.SenderID(), buff.BuffLevel(), buff.OverlayLevel());
        }
        for (const auto& [aura, its] : unit.Auras()) thing.Set("aura " + std::to_string(aura), its.Range);
        // This cast does the work of the uuid comparison in Zone::State: a LayerPlayer gets its
        // slots listed, and any other unit gets its facing. The two tests must pick the same unit,
        // or the sets of keys differ.
        const auto player = held.As<Slave::Layer::LayerPlayer>();
        if (player == nullptr) {
            thing.Set("facing", unit.ServerDirection());
            continue;
        }
        const auto& slots = player->Items().Slots();
        for (std::size_t i = 0; i < slots.size(); ++i) AddSlot(thing, i, slots[i].Data, slots[i].Count);
    }
    for (const auto& [id, item] : zone.Items()) {
        Thing& thing = state.Add(id, "item", item->TemplateID());
        thing.Set("force", item->Force());
        thing.Set("place", item->Position());
    }
    // A spell can still refer to a unit that the zone no longer holds. Looking it up by its id
    // turns such a unit into 0, as on the host.
    const auto idOf = [&](const Ref<Slave::Layer::LayerUnit>& unit) {
        return unit != nullptr && zone.GetUnit(unit->ObjectID()) != nullptr ? unit->ObjectID() : 0;
    };
    for (const auto& [id, spell] : zone.Spells()) {
        Thing& thing = state.Add(id, "spell", spell->TemplateID());
        thing.Set("launcher", idOf(spell->Launcher));
        thing.Set("target", idOf(spell->Target));
    }
    for (const auto& [name, flag] : zone.Flags())
        state.Markers[name.Str()] = MarkerText(flag->Enable(), flag->Tag());
    for (const auto& [key, value] : zone.EnvironmentVars())
        state.Variables[key.Str()] = ZoneState::TextOf(value);
    return state;
}

}  // namespace Varnis::Game3D::Host

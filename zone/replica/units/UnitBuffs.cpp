/*
 * Applies buff and aura messages to a unit. Status lists and single events alike go through
 * TryAddBuff or TryAddAura, which look up the template and ignore an ID that has none. A buff is
 * found by template and sender together, so two senders can each hold one of the same template,
 * and its listeners hear of changes. An aura is keyed by its template alone.
 */
#include "framework/core/collections/ArrayList.h"
#include "zone/data/root/TemplateManager.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

void LayerUnit::TryAddBuff(const ClientStruct_UnitBuffStatus& buff) {
    const auto data = Templates().GetBuff(buff.BuffTemplateID);
    if (!data) return;
    Ref<BuffState> state = buffs_.Get(buff.BuffTemplateID, buff.SenderID);
    const bool isNew = !state;
    if (isNew) state = MakeRef<BuffState>(data, *this, buff.SenderID, buff.IsEquip);
    // Runs before Put and the listeners, so that they meet a buff with its level and times set.
    // For a buff already held, IsEquip is not taken over.
    state->Sync(buff.BuffLevel, buff.OverlayLevel, buff.TotalTime, buff.PassTime);
    if (isNew) buffs_.Put(state);
    (isNew ? OnBuffAdded : OnBuffChanged)(*this, state);
}

// Adds and updates only: a buff that the list leaves out stays on the unit.
void LayerUnit::SyncBuffStatus(const Ref<ArrayND<ClientStruct_UnitBuffStatus, 1>>& buffs) {
    if (!buffs) return;
    for (const auto& buff : *buffs) TryAddBuff(buff);
}

void LayerUnit::DoLaunchBuff(const Ref<UnitLaunchBuffEvent>& e) {
    TryAddBuff({.BuffTemplateID = e->buffTemplateID,
                .SenderID = e->senderID,
                .IsEquip = e->IsEquip(),
                .TotalTime = e->buffTimeMS,
                .PassTime = e->passTimeMS,
                .OverlayLevel = e->overlayLevel,
                .BuffLevel = e->buffLevel});
}

void LayerUnit::DoSyncBuff(const Ref<UnitSyncBuffEvent>& e) {
    TryAddBuff(e->sync);
}

void LayerUnit::DoStopBuff(const Ref<UnitStopBuffEvent>& e) {
    const Ref<BuffState> buff = buffs_.RemoveByKey(e->buffTemplateID, e->senderID);
    if (!buff) return;
    buff->OnEnd();
    OnBuffRemoved(*this, buff);
}

// The index is checked again in each round: if buff 4 of 5 clears the list, rounds 3 to 0 do
// nothing. The Ref copy keeps a buff alive while its own update removes it.
void LayerUnit::UpdateBuffs(std::int32_t intervalMS) {
    // Listeners of an effect may remove some or all buffs.
    for (int i = buffs_.Count(); --i >= 0;)
        if (i < buffs_.Count()) Ref(buffs_[i])->OnUpdate(intervalMS);
}

void LayerUnit::TryAddAura(const ClientStruct_UnitAuraStatus& aura) {
    if (auto data = Templates().GetAura(aura.AuraTemplateID))
        auras_.Put(aura.AuraTemplateID, {std::move(data), aura.TotalTime, aura.PassTime, aura.Range});
}

void LayerUnit::SyncAuraStatus(const Ref<ArrayND<ClientStruct_UnitAuraStatus, 1>>& auras) {
    if (!auras) return;
    for (const auto& aura : *auras) TryAddAura(aura);
}

void LayerUnit::DoLaunchAura(const Ref<UnitLaunchAuraEvent>& e) {
    TryAddAura({e->auraTemplateID, e->auraTimeMS, e->passTimeMS, e->range});
}

void LayerUnit::DoStopAura(const Ref<UnitStopAuraEvent>& e) {
    auras_.Remove(e->auraTemplateID);
}

}  // namespace Varnis::Game3D::Slave::Layer

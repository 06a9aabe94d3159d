#include "zone/client/AreaModule.h"

#include <utility>

#include "zone/client/BattleManager.h"

using namespace Varnis;

namespace Gate::Client {

AreaModule::AreaModule(GateClient& client) : GateClientModule(client) {
    GameSession.Listen<ClientEnterZoneNotify>([this](const auto& notify) { Enter(notify); });
    GameSession.Listen<ClientLeaveZoneNotify>([this](const auto& notify) { Leave(notify); });
    GameSession.Listen<ClientBattleEvent>([this](const auto& event) { Receive(*event); });
}

void AreaModule::Disposing() {
    OnZoneEnter.Clear();
    OnZoneLeave.Clear();
    OnZoneActorEntered.Clear();
}

std::int32_t AreaModule::CurrentBattlePing() const {
    return current_battle_ != nullptr ? current_battle_->CurrentPing() : 0;
}
Ref<AreaModule::LayerZone> AreaModule::CurrentZoneLayer() const {
    return current_battle_ != nullptr ? current_battle_->Layer() : nullptr;
}
Ref<AreaModule::LayerPlayer> AreaModule::CurrentZoneActor() const {
    return current_battle_ != nullptr ? current_battle_->Actor() : nullptr;
}

void AreaModule::End(Ref<GateBattle>& battle) {
    if (const Ref<GateBattle> ended = std::exchange(battle, nullptr)) ended->Dispose();
}

void AreaModule::Enter(const Ref<ClientEnterZoneNotify>& notify) {
    if (!IsDelayReleaseBattleClient) End(current_battle_);
    End(next_battle_);
    log->InfoFormat("ClientEnterZoneNotify : {0}", notify);
    const Ref<GateBattle> battle = BattleManager::CreateBattle(Client, notify);
    battle->Layer()->ActorAdded.Add<&AreaModule::OnActorAdded>(this);
    (current_battle_ != nullptr ? next_battle_ : current_battle_) = battle;
    OnZoneEnter(battle);
}

void AreaModule::OnActorAdded(LayerZone& layer, const Ref<LayerPlayer>& actor) {
    if (next_battle_ != nullptr && next_battle_->Layer().Get() == &layer) {
        End(current_battle_);
        current_battle_ = std::exchange(next_battle_, nullptr);
    }
    OnZoneActorEntered(actor);
}

void AreaModule::Leave(const Ref<ClientLeaveZoneNotify>& notify) {
    log->InfoFormat("ClientLeaveZoneNotify : {0}", notify);
    const auto isMeant = [&](const Ref<GateBattle>& battle) {
        return battle != nullptr && battle->ZoneUUID() == notify->s2c_ZoneUUID;
    };
    // The former zone may have ended when the player entered the next one.
    Ref<GateBattle> none;
    Ref<GateBattle>& left = isMeant(next_battle_)      ? next_battle_
                            : isMeant(current_battle_) ? current_battle_
                                                       : none;
    OnZoneLeave(Ref(left));
    End(left);
}

void AreaModule::Receive(const ClientBattleEvent& event) {
    const Ref<GateBattle> battle = next_battle_ != nullptr ? next_battle_ : current_battle_;
    if (battle != nullptr)
        battle->OnReceived(event);
    else
        log->Error("Battle Not Init !!!");
}

void AreaModule::BeginUpdate(std::int32_t intervalMS) {
    for (const Ref<GateBattle>& battle : {current_battle_, next_battle_})
        if (battle != nullptr && !battle->IsDisposed()) battle->BeginUpdate(intervalMS);
}

void AreaModule::Update(std::int32_t /*intervalMS*/) {
    for (const Ref<GateBattle>& battle : {current_battle_, next_battle_})
        if (battle != nullptr && !battle->IsDisposed()) battle->Update();
}

}  // namespace Gate::Client

#pragma once

#include "zone/client/GateBattle.h"

namespace Gate::Client {

// Follows the player from zone to zone.
class AreaModule : public GateClientModule {
public:
    using LayerPlayer = Varnis::Game3D::Slave::Layer::LayerPlayer;
    using LayerZone = Varnis::Game3D::Slave::Layer::LayerZone;

    explicit AreaModule(GateClient& client);

    // Whether the former zone stays until the player has arrived in the next one. Both are updated until
    // then.
    bool IsDelayReleaseBattleClient = false;

    Varnis::Event<const Ref<GateBattle>&> OnZoneEnter;
    // Gets null if the client was in no zone.
    Varnis::Event<const Ref<GateBattle>&> OnZoneLeave;
    Varnis::Event<const Ref<LayerPlayer>&> OnZoneActorEntered;

    // Null or 0 while the client is in no zone.
    const Ref<GateBattle>& CurrentBattle() const noexcept { return current_battle_; }
    // The zone in which the player is about to arrive, see IsDelayReleaseBattleClient. Null if there is none.
    const Ref<GateBattle>& NextBattle() const noexcept { return next_battle_; }
    std::int32_t CurrentBattlePing() const;
    Ref<LayerZone> CurrentZoneLayer() const;
    Ref<LayerPlayer> CurrentZoneActor() const;

    void BeginUpdate(std::int32_t intervalMS) override;
    void Update(std::int32_t intervalMS) override;

protected:
    // Does not dispose of the battles: whoever holds one may go on with it.
    void Disposing() override;

private:
    void Enter(const Ref<ClientEnterZoneNotify>& notify);
    void Leave(const Ref<ClientLeaveZoneNotify>& notify);
    void Receive(const ClientBattleEvent& event);
    void OnActorAdded(LayerZone& layer, const Ref<LayerPlayer>& actor);
    // Disposes of the battle and sets the reference to null.
    static void End(Ref<GateBattle>& battle);

    Ref<GateBattle> current_battle_;
    Ref<GateBattle> next_battle_;
};

}  // namespace Gate::Client

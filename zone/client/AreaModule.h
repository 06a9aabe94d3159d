#pragma once

#include "zone/client/GateBattle.h"

namespace Gate::Client {

// Follows the player from zone to zone.
class AreaModule : public GateClientModule {
public:
    using LayerPlayer = Varnis::Game3D::Slave::Layer::LayerPlayer;
    using LayerZone = Varnis::Game3D::Slave::Layer::LayerZone;

    explicit AreaModule(GateClient& client);

    // The zone before stays until the player has arrived in the next one. Both go on meanwhile.
    bool IsDelayReleaseBattleClient = false;

    Varnis::Event<const Ref<GateBattle>&> OnZoneEnter;
    // Null when the client was in none.
    Varnis::Event<const Ref<GateBattle>&> OnZoneLeave;
    Varnis::Event<const Ref<LayerPlayer>&> OnZoneActorEntered;

    // These are null, or 0, as long as there is none.
    const Ref<GateBattle>& CurrentBattle() const noexcept { return current_battle_; }
    // Where the player arrives next.
    const Ref<GateBattle>& NextBattle() const noexcept { return next_battle_; }
    std::int32_t CurrentBattlePing() const;
    Ref<LayerZone> CurrentZoneLayer() const;
    Ref<LayerPlayer> CurrentZoneActor() const;

    void BeginUpdate(std::int32_t intervalMS) override;
    void Update(std::int32_t intervalMS) override;

protected:
    // Whoever keeps a battle may go on with it.
    void Disposing() override;

private:
    void Enter(const Ref<ClientEnterZoneNotify>& notify);
    void Leave(const Ref<ClientLeaveZoneNotify>& notify);
    void Receive(const ClientBattleEvent& event);
    void OnActorAdded(LayerZone& layer, const Ref<LayerPlayer>& actor);
    // Disposes of the battle, and leaves none in its place.
    static void End(Ref<GateBattle>& battle);

    Ref<GateBattle> current_battle_;
    Ref<GateBattle> next_battle_;
};

}  // namespace Gate::Client

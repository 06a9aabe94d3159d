#pragma once

#include "gate/client/GateClient.h"
#include "protocol/messages/gate/GateZones.schema.h"
#include "zone/messages/BattleCodec.h"
#include "zone/messages/SystemMessages.schema.h"
#include "zone/replica/AbstractBattle.h"

namespace Gate::Client {

// A zone that a game server runs, over the connection of a client. Whoever keeps it may go on with it when
// the client has ended; nothing is sent then.
class GateBattle : public Varnis::Game3D::Slave::Runtime::AbstractBattle {
public:
    using BattleAction = Orbel::Data::Message::BattleAction;

    // With the data root of the BattleManager.
    GateBattle(GateClient& client, const Ref<ClientEnterZoneNotify>& enter);
    ~GateBattle() override;

    // Null when it has ended.
    GateClient* Client() const noexcept { return alive_.expired() ? nullptr : client_; }
    const Ref<ClientEnterZoneNotify>& Enter() const noexcept { return enter_; }
    const Varnis::Text& ZoneUUID() const noexcept { return enter_->s2c_ZoneUUID; }

    bool IsNet() const override { return true; }
    std::int64_t RecvPackages() const override { return recv_package_; }
    std::int64_t SendPackages() const override { return sent_package_; }

    // How often the way to the zone and back is measured: once a second at most.
    std::int32_t PingIntervalMS() const noexcept { return ping_interval_.IntervalTimeMS(); }
    void SetPingIntervalMS(std::int32_t value) { ping_interval_.Reset(std::max(1000, value)); }

    // Sends what the player has done, as often as the server wants it.
    void BeginUpdate(std::int32_t intervalMS) override;
    void Update() override;
    // With the next ones.
    void SendAction(const Ref<BattleAction>& action) override { post_queue_->actions->Add(action); }

    // Errors in either of them are logged and reach OnError; the zone goes on.
    void OnReceived(const ClientBattleEvent& event);
    void SendToServer(const Ref<Varnis::Object>& message);

protected:
    void Disposing() override;

private:
    template <class Action>
    void Guard(Action action);

    GateClient* const client_;
    const std::weak_ptr<const void> alive_;
    const Ref<Varnis::Log::Logger> log_;
    const Ref<ClientEnterZoneNotify> enter_;
    // Another login may bring another one.
    const Ref<Orbel::Data::BattleCodec> codec_;
    std::int64_t sent_package_ = 0;
    std::int64_t recv_package_ = 0;
    Varnis::TimeInterval<> ping_interval_{3000};
    Varnis::TimeInterval<> post_interval_;
    const Ref<Orbel::Data::Message::PackAction> post_queue_;
};

}  // namespace Gate::Client

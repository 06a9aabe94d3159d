#pragma once

#include "gate/client/GateClient.h"
#include "protocol/messages/gate/GateZones.schema.h"
#include "zone/messages/BattleCodec.h"
#include "zone/messages/SystemMessages.schema.h"
#include "zone/replica/AbstractBattle.h"

namespace Gate::Client {

// A zone of a game server, played over the connection of a client. It may be used after the client has ended,
// but sends nothing then.
class GateBattle : public Varnis::Game3D::Slave::Runtime::AbstractBattle {
public:
    using BattleAction = Orbel::Data::Message::BattleAction;

    // Uses the data root of the BattleManager.
    GateBattle(GateClient& client, const Ref<ClientEnterZoneNotify>& enter,
               std::string_view className = "GateBattle");
    ~GateBattle() override;

    // Null after the client has ended.
    GateClient* Client() const noexcept { return alive_.expired() ? nullptr : client_; }
    const Ref<ClientEnterZoneNotify>& Enter() const noexcept { return enter_; }
    const Varnis::Text& ZoneUUID() const noexcept { return enter_->s2c_ZoneUUID; }

    // The data of the zone, and its UUID in brackets.
    std::string ToString() const;

    bool IsNet() const override { return true; }
    std::int64_t RecvPackages() const override { return recv_package_; }
    std::int64_t SendPackages() const override { return sent_package_; }

    // The time between two measurements of the ping, in milliseconds. At least 1000.
    std::int32_t PingIntervalMS() const noexcept { return ping_interval_.IntervalTimeMS(); }
    void SetPingIntervalMS(std::int32_t value) { ping_interval_.Reset(std::max(1000, value)); }

    // Sends the queued actions, at the interval that the server has asked for.
    void BeginUpdate(std::int32_t intervalMS) override;
    void Update() override;
    // Queues an action. BeginUpdate sends it.
    void SendAction(const Ref<BattleAction>& action) override { post_queue_->actions->Add(action); }

    // Errors in these two functions are logged and raise OnError; the zone goes on.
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
    // Kept here, since a later login may replace the codec of the BattleManager.
    const Ref<Orbel::Data::BattleCodec> codec_;
    std::int64_t sent_package_ = 0;
    std::int64_t recv_package_ = 0;
    Varnis::TimeInterval<> ping_interval_{3000};
    Varnis::TimeInterval<> post_interval_;
    const Ref<Orbel::Data::Message::PackAction> post_queue_;
};

}  // namespace Gate::Client

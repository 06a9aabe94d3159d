#include "zone/client/GateBattle.h"

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Format.h"
#include "zone/client/BattleManager.h"

using namespace Varnis;

namespace Gate::Client {

using Orbel::Data::Message::PackAction;
using Orbel::Data::Message::Ping;
using Orbel::Data::Message::SyncMode;

GateBattle::GateBattle(GateClient& client, const Ref<ClientEnterZoneNotify>& enter,
                       std::string_view className)
    : AbstractBattle(BattleManager::DataRoot(), className),
      client_(&client),
      alive_(client.Alive()),
      log_(Log::LoggerFactory::GetLogger("GateBattle")),
      enter_(enter),
      codec_(BattleManager::Codec()),
      post_interval_(enter->s2c_ZoneUpdateIntervalMS),
      post_queue_(MakeRef<PackAction>()) {
    Layer()->SetActorSyncMode(SyncMode::MoveByClient_PreSkillByClient);
    QueueTask([](AbstractBattle& battle) { battle.OnStart(battle); });
}

GateBattle::~GateBattle() {
    // Nobody else disposes of the layer if the client has ended before this battle.
    Layer()->Dispose();
}

void GateBattle::Disposing() {
    OnEnd(*this);
    AbstractBattle::Disposing();
    OnStart.Clear();
    OnEnd.Clear();
    OnError.Clear();
}

void GateBattle::BeginUpdate(std::int32_t intervalMS) {
    AbstractBattle::BeginUpdate(intervalMS);
    // Without an interval, actions are sent in every frame.
    const bool isDue = post_interval_.IntervalTimeMS() < 1 || post_interval_.Update(intervalMS);
    if (!isDue || post_queue_->actions->Count() == 0) return;
    SendToServer(post_queue_);
    post_queue_->Reset();
}

void GateBattle::Update() {
    // Keeps this object, since a listener may drop the last reference to it.
    const auto self = weak_from_this().lock();
    AbstractBattle::Update();
    if (!IsDisposed() && ping_interval_.Update(Layer()->CurrentIntervalMS())) SendToServer(MakeRef<Ping>());
}

template <class Action>
void GateBattle::Guard(Action action) {
    try {
        action();
    } catch (const std::exception& error) {
        log_->Error(error.what(), error);
        OnError(*this, std::current_exception());
    }
}

std::string GateBattle::ToString() const {
    return Format("{0}({1})", Layer()->Data(), ZoneUUID());
}

void GateBattle::OnReceived(const ClientBattleEvent& event) {
    Guard([&] {
        Ref<Object> message;
        if (!codec_->doDecode(event.s2c_battleEvent->AsSpan(), message)) return;
        ++recv_package_;
        Layer()->ProcessMessage(message);
    });
}

void GateBattle::SendToServer(const Ref<Object>& message) {
    GateClient* const client = Client();
    if (client == nullptr) return;
    Guard([&] {
        std::vector<std::uint8_t> bytes;
        if (!codec_->doEncode(message, bytes)) return;
        auto action = MakeRef<ClientBattleAction>();
        action->c2s_battleAction = ArrayOf(bytes);
        client->GameSession().Notify(action);
        ++sent_package_;
    });
}

}  // namespace Gate::Client

#include "zone/client/WorldLayout.h"

#include "protocol/messages/gate/GateZones.schema.h"

namespace Gate::Client {

using namespace Varnis::Meta::Channel::Data;
using Data::ObjectSyncState;
using Varnis::MakeRef;

void WorldAgent::OnEnter(Slave::ChannelNode& /*channel*/, const ObjectEnterS2C& /*enter*/) {
    shown_ = remote_;
}

void WorldAgent::OnUpdate(std::int32_t /*intervalMS*/) {
    if (shown_ != remote_) shown_ = remote_;
}

bool WorldAgent::HandleObjectMessage(const Ref<IObjectMessage>& msg) {
    const auto sync = msg.As<ObjectSyncState>();
    if (sync != nullptr) remote_.Take(*sync);
    return sync != nullptr;
}

void WorldActor::OnEnter(Slave::ChannelLayout& /*layout*/, const ActorEnterChannelS2C& enter) {
    const auto sync = enter.sync.As<ObjectSyncState>();
    if (sync == nullptr) return;
    Local.Take(*sync);
    pendingState_ = sync;
}

void WorldActor::OnEndUpdate(std::int32_t intervalMS) {
    if (Agent() != nullptr && Local.Tell(*pendingState_, Agent()->ObjectID())) QueueClientC2S(pendingState_);
    ChannelActor::OnEndUpdate(intervalMS);
}

WorldLayout::WorldLayout(Slave::IClientAdapter& adapter) : ChannelLayout(adapter) {
    Listen<Data::Protocol::ClientEnterChannelNotify>([this](const auto&) { OnClientEnter(*this); });
    Listen<Data::Protocol::ClientLeaveChannelNotify>([this](const auto&) { OnClientLeave(*this); });
}

Ref<Slave::ChannelAgent> WorldLayout::CreateChannelObject(Slave::ChannelNode& /*channel*/,
                                                          const ObjectEnterS2C& enter) {
    return MakeRef<WorldAgent>(enter.uuid);
}

Ref<Slave::ChannelActor> WorldLayout::CreateActor(const ActorEnterChannelS2C& enter) {
    return MakeRef<WorldActor>(enter.uuid);
}

void WorldLayout::InvokeActorEnter(const Ref<Slave::ChannelActor>& actor) {
    actor_ = actor.As<WorldActor>();
    ChannelLayout::InvokeActorEnter(actor);
}

void WorldLayout::OnDisposingEvents() {
    OnClientEnter.Clear();
    OnClientLeave.Clear();
    ChannelLayout::OnDisposingEvents();
}

}  // namespace Gate::Client

#pragma once

#include "zone/channel/ChannelLayout.h"
#include "zone/channel/ObjectState.h"

// The channels of the game server, whose objects have an ObjectState.
namespace Gate::Client {

namespace Slave = Varnis::Meta::Channel::Slave;
using Varnis::Ref;

// An object in a channel.
class WorldAgent : public Slave::ChannelAgent {
public:
    using ChannelAgent::ChannelAgent;

    // The state at the beginning of this tick.
    const Data::ObjectState& State() const noexcept { return shown_; }

protected:
    void OnEnter(Slave::ChannelNode& channel,
                 const Varnis::Meta::Channel::Data::ObjectEnterS2C& enter) override;
    void OnUpdate(std::int32_t intervalMS) override;
    bool HandleObjectMessage(const Ref<Varnis::Meta::Channel::Data::IObjectMessage>& msg) override;

private:
    Data::ObjectState remote_;
    Data::ObjectState shown_;
};

// The player's own object. Changes in Local are sent to the server at the end of the tick.
class WorldActor : public Slave::ChannelActor {
public:
    using ChannelActor::ChannelActor;

    Data::ObjectState Local;

protected:
    void OnEnter(Slave::ChannelLayout& layout,
                 const Varnis::Meta::Channel::Data::ActorEnterChannelS2C& enter) override;
    void OnEndUpdate(std::int32_t intervalMS) override;

private:
    // The state that the server knows.
    Ref<Data::ObjectSyncState> pendingState_ = Varnis::MakeRef<Data::ObjectSyncState>();
};

class WorldLayout : public Slave::ChannelLayout {
public:
    explicit WorldLayout(Slave::IClientAdapter& adapter);

    // Raised when the server has let this client into a channel, or out of it.
    Varnis::Event<WorldLayout&> OnClientEnter;
    Varnis::Event<WorldLayout&> OnClientLeave;

    // The actor that entered last. Null before the first one.
    const Ref<WorldActor>& Actor() const noexcept { return actor_; }

protected:
    Ref<Slave::ChannelAgent> CreateChannelObject(
        Slave::ChannelNode& channel, const Varnis::Meta::Channel::Data::ObjectEnterS2C& enter) override;
    Ref<Slave::ChannelActor> CreateActor(
        const Varnis::Meta::Channel::Data::ActorEnterChannelS2C& enter) override;
    void InvokeActorEnter(const Ref<Slave::ChannelActor>& actor) override;
    void OnDisposingEvents() override;

private:
    Ref<WorldActor> actor_;
};

}  // namespace Gate::Client

#pragma once

#include "gate/server/Services.h"
#include "zone/channel/ChannelHost.h"
#include "zone/channel/ObjectState.h"

// The channels of a game server. Clients show them by a WorldLayout.
namespace Varnis::Game3D::Host {

// An object with an ObjectState. The object of a player goes wherever his client says.
class WorldMember : public Meta::Channel::Host::ChannelAgent {
public:
    using ChannelAgent::ChannelAgent;

    // The observers hear of changes at the end of the tick.
    Gate::Data::ObjectState State;

    Ref<Meta::Channel::Data::IObjectMessage> GetObjectStateS2C() override;

protected:
    void HandleChannelC2S(const Ref<Meta::Channel::Data::IChannelC2S>& update) override;
    void OnEndUpdate(std::int32_t intervalMS) override;

private:
    void TellChanges();

    // The state that the observers know.
    const Ref<Gate::Data::ObjectSyncState> told_ = MakeRef<Gate::Data::ObjectSyncState>();
};

class WorldChannel : public Meta::Channel::Host::ChannelNode {
public:
    using ChannelNode::ChannelNode;

protected:
    Ref<Meta::Channel::Host::ChannelAgent> CreateWorldAgent(
        const Meta::Channel::Host::AddChannelAgent& add) override;
};

// Opens the channel of a server. Players enter and leave it when they ask for it. A player who loses the
// connection keeps the place for a minute, and then gets the state of that moment. A player who comes back
// later, or with another role, is no longer in the channel.
//
//     settings.AddServices = [channel](Services& services) { AddChannel(services, channel); };
//
// From then on the channel belongs to the server's thread, which ticks it.
void AddChannel(Gate::Server::Services& services, const Ref<Meta::Channel::Host::ChannelNode>& channel);

}  // namespace Varnis::Game3D::Host

#pragma once

#include "gate/server/Services.h"
#include "zone/channel/ChannelHost.h"
#include "zone/channel/ObjectState.h"

// The channels of a game server, as the WorldLayout of its clients shows them.
namespace Varnis::Game3D::Host {

// An object with a place. A player's one goes wherever his client says.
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

    // What the observers know.
    const Ref<Gate::Data::ObjectSyncState> told_ = MakeRef<Gate::Data::ObjectSyncState>();
};

class WorldChannel : public Meta::Channel::Host::ChannelNode {
public:
    using ChannelNode::ChannelNode;

protected:
    Ref<Meta::Channel::Host::ChannelAgent> CreateWorldAgent(
        const Meta::Channel::Host::AddChannelAgent& add) override;
};

// Each server has one. Its players come into it and leave it as they ask to. Whoever loses his connection
// keeps his place for a minute, and finds everything as it is by then. Whoever comes back later, or with
// another role, is out of it.
//
//     settings.AddServices = [channel](Services& services) { AddChannel(services, channel); };
//
// From then on it belongs to the server's thread, which ticks it.
void AddChannel(Gate::Server::Services& services, const Ref<Meta::Channel::Host::ChannelNode>& channel);

}  // namespace Varnis::Game3D::Host

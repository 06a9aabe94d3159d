#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "protocol/messages/channel/Channels.schema.h"
#include "zone/channel/MetaObjectMap.h"
#include "zone/channel/MetaStage.h"

// Channels on the side of the server. Clients see them through a ChannelLayout.
namespace Varnis::Meta::Channel::Host {

using Layout::MetaObject;
using Layout::MetaObjectMap;
using Layout::MetaStage;

class ChannelNode;

// The connection to the client of a member. Its functions and events are called on the thread that ticks the
// channel.
class ISession {
public:
    virtual ~ISession() = default;

    // Raised for every message of the client.
    Event<const Ref<Object>&> HandleC2S;
    // Writes the message before it returns, so that the caller may use it again. The same message may be sent
    // to many sessions.
    virtual void PostS2C(const Ref<Object>& msg) = 0;
};

// The arguments for entering a channel.
struct AddChannelObject {
    Text uuid;
    // Null for a member without a client.
    Ref<ISession> session = nullptr;
    // The message that asked for it, for the application's own use. May be null.
    Ref<Object> from = nullptr;
};
struct AddChannelAgent : AddChannelObject {
    // The first posts of the client, or null.
    Ref<Data::ClientPostChannelC2S> update = nullptr;
};
struct AddChannelObserver : AddChannelObject {};

// A member of a channel.
class ChannelObject : public std::enable_shared_from_this<ChannelObject>, public MetaObject {
public:
    const Text UUID;
    const Ref<ISession>& Session() const noexcept { return session_; }

    // Does nothing without a session.
    void PostSessionS2C(const Ref<Object>& update) const;

protected:
    explicit ChannelObject(const Text& uuid) : UUID(uuid) {}

    void Disposing() override;
    virtual void OnLeave(ChannelNode& /*channel*/) {}

    // Replaces the session. Messages of the former session are no longer handled.
    void BindSession(const Ref<ISession>& session);
    // Called for each message that the client posts to the channel.
    virtual void HandleChannelC2S(const Ref<Data::IChannelC2S>& /*update*/) {}
    virtual void HandleSessionC2S(const Ref<Object>& post);

    void HandlePosts(const Ref<ArrayList<Ref<Data::IChannelC2S>>>& posts);

private:
    friend ChannelNode;

    Ref<ISession> session_;
    Subscription heard_;
};

// An object of a channel. Derived classes have a state, and tell the channel when it changes.
class ChannelAgent : public ChannelObject {
public:
    ChannelAgent(const Text& uuid, ChannelNode& channel);

    // Unique in the channel, and never 0.
    const std::uint32_t ObjectID;
    // Null after the agent has left, even if the current tick still updates it.
    ChannelNode* Channel() const noexcept;
    // How the agent has entered last.
    const AddChannelAgent& Add() const noexcept { return add_; }

    // The state for new observers. Null if there is nothing to tell. A class that otherwise sends only
    // changes must queue its pending changes here, so that the next change has the same meaning for old and
    // new observers.
    virtual Ref<Data::IObjectMessage> GetObjectStateS2C() { return nullptr; }

protected:
    // Also called when the agent enters again with a new session. Overrides must call this function.
    virtual void OnEnter(const AddChannelAgent& add);
    void HandleSessionC2S(const Ref<Object>& post) override;

private:
    friend ChannelNode;

    AddChannelAgent add_;
};

// A member that is told what happens in a channel.
class ChannelObserver : public ChannelObject {
public:
    explicit ChannelObserver(const Text& uuid) : ChannelObject(uuid) {}

protected:
    virtual void OnEnter(const AddChannelObserver& add) { BindSession(add.session); }

private:
    friend ChannelNode;
};

// A channel with its objects and the observers that watch them. Whatever happens in a tick reaches the
// observers at its end, in one message.
class ChannelNode : public MetaStage {
public:
    ChannelNode(const Ref<Data::ChannelInfo>& info, std::int32_t channelID);

    const std::int32_t ChannelID;
    const Ref<Data::ChannelInfo> Info;

    Event<const Ref<ChannelAgent>&, const Host::AddChannelAgent&> OnObjectEnter;
    Event<const Ref<ChannelAgent>&> OnObjectLeave;
    Event<const Ref<ChannelObserver>&, const AddChannelObserver&> OnObserverEnter;
    Event<const Ref<ChannelObserver>&> OnObserverLeave;

    const MetaObjectMap<Text, ChannelObserver>& Observers() const noexcept { return *observers_; }
    const MetaObjectMap<Text, ChannelAgent>& Agents() const noexcept { return *agents_; }
    // Null if there is none.
    Ref<ChannelAgent> GetChannelAgent(const Text& uuid) const { return agents_->GetChild(uuid); }
    Ref<ChannelAgent> GetChannelAgent(std::uint32_t objectID) const { return agentsByID_.Get(objectID); }

    // An agent that is already here only gets the new session, and its client is told the state of its object
    // again.
    Ref<ChannelAgent> AddChannelAgent(const Host::AddChannelAgent& add);
    // Null if there is none.
    Ref<ChannelAgent> RemoveChannelAgent(const Text& uuid);

    // Sends the observer everything that is in the channel, even if the observer is already here. To a client
    // that still watches the channel this is an error, so remove the observer first if its connection was
    // lost.
    Ref<ChannelObserver> AddObserver(const AddChannelObserver& add);
    // Null if there is none.
    Ref<ChannelObserver> RemoveWorldObserver(const Text& uuid);

    // Sends a message to all observers at the end of the tick.
    void QueueChannelMessage(const Ref<Data::IChannelS2C>& sync) { pending_.Add(sync); }
    // Sends a message to all observers at once.
    void Broadcast(const Ref<Object>& msg) const;

protected:
    virtual Ref<ChannelAgent> CreateWorldAgent(const Host::AddChannelAgent& add);
    virtual Ref<ChannelObserver> CreateWorldObserver(const AddChannelObserver& add);

    void OnEndUpdate(std::int32_t intervalMS) override;
    void OnDisposingEvents() override;

private:
    friend ChannelAgent;

    std::uint32_t GenChannelAgentID();
    void FlushChannelMessage();

    const Ref<MetaObjectMap<Text, ChannelObserver>> observers_;
    const Ref<MetaObjectMap<Text, ChannelAgent>> agents_;
    HashMap<std::uint32_t, Ref<ChannelAgent>> agentsByID_;
    std::uint32_t lastAgentID_ = 0;
    ArrayList<Ref<Data::IChannelS2C>> pending_;
    // The messages in pending_ that still lack the state of their agent.
    std::vector<std::pair<Ref<Data::ObjectEnterS2C>, Ref<ChannelAgent>>> newcomers_;
};

}  // namespace Varnis::Meta::Channel::Host

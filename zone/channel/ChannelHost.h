#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "protocol/messages/channel/Channels.schema.h"
#include "zone/channel/MetaObjectMap.h"
#include "zone/channel/MetaStage.h"

// Channels as a host keeps them. Clients see them by a ChannelLayout.
namespace Varnis::Meta::Channel::Host {

using Layout::MetaObject;
using Layout::MetaObjectMap;
using Layout::MetaStage;

class ChannelNode;

// The way to the client of a member. Everything happens on the thread that ticks the channel.
class ISession {
public:
    virtual ~ISession() = default;

    // Every message of the client.
    Event<const Ref<Object>&> HandleC2S;
    // Sends the message at once, and has written it when it returns. The same one may go to many.
    virtual void PostS2C(const Ref<Object>& msg) = 0;
};

// Who comes into a channel.
struct AddChannelObject {
    Text uuid;
    // Null for whom no client plays.
    Ref<ISession> session = nullptr;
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

    // Nothing without a session.
    void PostSessionS2C(const Ref<Object>& update) const;

protected:
    explicit ChannelObject(const Text& uuid) : UUID(uuid) {}

    void Disposing() override;
    virtual void OnLeave(ChannelNode& /*channel*/) {}

    // Hears of this session alone from now on.
    void BindSession(const Ref<ISession>& session);
    // One of the posts of its client.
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

    // Differs from those of all others in the channel, and is never 0.
    const std::uint32_t ObjectID;
    // Null when it has left; the tick in which it does still goes through it.
    ChannelNode* Channel() const noexcept;

    // For who begins to watch; null when there is nothing to tell. Whoever only tells changes queues here
    // what the others do not know yet, so that the next change means the same to all.
    virtual Ref<Data::IObjectMessage> GetObjectStateS2C() { return nullptr; }

protected:
    // Also when it comes again. Overrides call this one.
    virtual void OnEnter(const AddChannelAgent& add);
    void HandleSessionC2S(const Ref<Object>& post) override;

private:
    friend ChannelNode;
};

// Who is told what happens in a channel.
class ChannelObserver : public ChannelObject {
public:
    explicit ChannelObserver(const Text& uuid) : ChannelObject(uuid) {}

protected:
    virtual void OnEnter(const AddChannelObserver& add) { BindSession(add.session); }

private:
    friend ChannelNode;
};

// A channel: objects, and those who watch them. What happens in a tick reaches the observers at its end, in
// one message.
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
    // Null when there is none.
    Ref<ChannelAgent> GetChannelAgent(const Text& uuid) const { return agents_->GetChild(uuid); }
    Ref<ChannelAgent> GetChannelAgent(std::uint32_t objectID) const { return agentsByID_.Get(objectID); }

    // Who is here already only gets the new session, and is told his object again.
    Ref<ChannelAgent> AddChannelAgent(const Host::AddChannelAgent& add);
    // Null when there is none.
    Ref<ChannelAgent> RemoveChannelAgent(const Text& uuid);

    // Tells all that is in the channel, each time. A client that still watches refuses that, so whoever has
    // lost his connection is removed first.
    Ref<ChannelObserver> AddObserver(const AddChannelObserver& add);
    // Null when there is none.
    Ref<ChannelObserver> RemoveWorldObserver(const Text& uuid);

    // For all observers, at the end of the tick.
    void QueueChannelMessage(const Ref<Data::IChannelS2C>& sync) { pending_.Add(sync); }
    // The same at once.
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
    // Those among them that still lack the state of their agent.
    std::vector<std::pair<Ref<Data::ObjectEnterS2C>, Ref<ChannelAgent>>> newcomers_;
};

}  // namespace Varnis::Meta::Channel::Host

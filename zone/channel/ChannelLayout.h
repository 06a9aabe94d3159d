#pragma once

#include "protocol/messages/channel/Channels.schema.h"
#include "zone/channel/IClientAdapter.h"
#include "zone/channel/MetaObjectMap.h"
#include "zone/channel/MetaStage.h"

// Channels on the side of a client: the objects in the channels that it watches, and its own actors. The side
// of the server is in ChannelHost.h.
namespace Varnis::Meta::Channel::Slave {

using Layout::MetaObject;
using Layout::MetaObjectMap;
using Layout::MetaStage;

class ChannelLayout;
class ChannelNode;

// An object of a channel. Derived classes show it.
class ChannelAgent : public MetaObject {
public:
    explicit ChannelAgent(const Text& uuid) : UUID(uuid) {}

    const Text UUID;
    std::uint32_t ObjectID() const noexcept { return objectID_; }
    // Null after the object has left its channel.
    ChannelNode* Channel() const noexcept;

protected:
    // Called after HandleObjectMessage has got the first state of the object, if there is one.
    virtual void OnEnter(ChannelNode& /*channel*/, const Data::ObjectEnterS2C& /*enter*/) {}
    // Called after the object has left and was disposed of. Not called if the client stops watching the whole
    // channel.
    virtual void OnLeave(ChannelNode& /*channel*/, const Data::ObjectLeaveS2C& /*leave*/) {}
    // Handles a message of the server about this object. False if the kind of message is unknown, which is
    // logged.
    virtual bool HandleObjectMessage(const Ref<Data::IObjectMessage>& /*msg*/) { return false; }

private:
    friend ChannelLayout;

    std::uint32_t objectID_ = 0;
};

// A channel that is watched, with its objects by their ids.
class ChannelNode : public MetaObjectMap<std::uint32_t, ChannelAgent> {
public:
    explicit ChannelNode(const Data::ObserverEnterChannelS2C& enter)
        : ChannelID(enter.channelID), Info(enter.channelInfo) {
        Name = Info->Name;
    }

    const std::int32_t ChannelID;
    const Ref<const Data::ChannelInfo> Info;
};

// An object that belongs to the client.
class ChannelActor : public MetaObject {
public:
    explicit ChannelActor(const Text& uuid) : UUID(uuid) {}

    const Text UUID;
    // Null after the actor has left, even if the current tick still updates it.
    ChannelLayout* Layout() const noexcept;
    // The same object as all clients see it. Null while its channel is not watched.
    const Ref<ChannelAgent>& Agent() const noexcept { return agent_; }

    // Sends a message to the server at the end of this tick, together with the others of the tick.
    void QueueClientC2S(const Ref<Data::IChannelC2S>& post) { pendingC2S_->messages->Add(post); }

protected:
    virtual void OnEnter(ChannelLayout& /*layout*/, const Data::ActorEnterChannelS2C& /*enter*/) {}
    virtual void OnLeave(ChannelLayout& /*layout*/, const Data::ActorLeaveChannelS2C& /*leave*/) {}
    virtual void OnAgentChange(const Ref<ChannelAgent>& /*agent*/) {}
    // Sends the queued messages. An override that queues messages does so before it calls this function.
    void OnEndUpdate(std::int32_t intervalMS) override;

private:
    friend ChannelLayout;

    void Bind(const Ref<ChannelAgent>& agent);

    // The channel that the actor has entered, and its object there.
    std::int32_t channelID_ = 0;
    std::uint32_t objectID_ = 0;
    Ref<ChannelAgent> agent_;
    const Ref<Data::ClientPostChannelC2S> pendingC2S_ = NewPost();

    static Ref<Data::ClientPostChannelC2S> NewPost();
};

// All channels that a client watches, and its actors. Derived classes make objects and actors of their own.
// Errors in messages of the server are raised to the adapter; messages about unknown channels or objects are
// logged and ignored.
class ChannelLayout : public MetaStage {
public:
    // `adapter` must outlive the layout.
    explicit ChannelLayout(IClientAdapter& adapter);

    IClientAdapter& Adapter;

    Event<const Ref<ChannelAgent>&> OnObjectEnter;
    Event<const Ref<ChannelAgent>&> OnObjectLeave;
    Event<const Ref<ChannelActor>&> OnActorEnter;
    Event<const Ref<ChannelActor>&> OnActorLeave;

    // Null if there is none.
    Ref<ChannelNode> GetChannel(std::int32_t channelID) const { return channels_->GetChild(channelID); }
    Ref<ChannelActor> GetActor(const Text& uuid) const { return actors_->GetChild(uuid); }
    Ref<ChannelAgent> GetAgent(const Text& uuid) const { return agents_.Get(uuid); }

    template <class Action>
    void ForEachChannel(Action&& action) const {
        channels_->ForEachChildren<ChannelNode>(action);
    }
    template <class Action>
    void ForEachActor(Action&& action) const {
        actors_->ForEachChildren<ChannelActor>(action);
    }
    // Visits the agents of all channels.
    template <class Action>
    void ForEachWorldObject(Action&& action) const {
        channels_->ForEachChildren<ChannelAgent>(action, true);
    }

protected:
    virtual Ref<ChannelNode> CreateChannelNode(const Data::ObserverEnterChannelS2C& enter);
    virtual Ref<ChannelAgent> CreateChannelObject(ChannelNode& channel, const Data::ObjectEnterS2C& enter);
    virtual Ref<ChannelActor> CreateActor(const Data::ActorEnterChannelS2C& enter);

    // Handles one message of a channel. An override leaves what it does not know to this function.
    virtual void handle_ChannelUpdate(ChannelNode& channel, const Ref<Object>& notify);

    // These raise the events.
    virtual void InvokeObjectEnter(const Ref<ChannelAgent>& agent) { OnObjectEnter(agent); }
    virtual void InvokeObjectLeave(const Ref<ChannelAgent>& agent) { OnObjectLeave(agent); }
    virtual void InvokeActorEnter(const Ref<ChannelActor>& actor) { OnActorEnter(actor); }
    virtual void InvokeActorLeave(const Ref<ChannelActor>& actor) { OnActorLeave(actor); }

    void OnDisposingEvents() override;

    // Listens until the layout is disposed of.
    template <class T, class Action>
    void Listen(Action action) {
        Adapter.Listen<T>([this, alive = Alive(), action = std::move(action)](const Ref<T>& message) {
            if (!alive.expired() && !IsDisposed()) action(*message);
        });
    }

private:
    void DoActorEnter(const Data::ActorEnterChannelS2C& enter);
    void DoActorLeave(const Data::ActorLeaveChannelS2C& leave);
    void DoObserverEnter(const Data::ObserverEnterChannelS2C& enter);
    void DoObserverLeave(const Data::ObserverLeaveChannelS2C& leave);
    void DoChannelPost(const Data::ChannelPostObserverS2C& post);
    void DoObjectMessage(ChannelNode& channel, const Ref<Object>& message);
    void DoObjectEnter(ChannelNode& channel, const Data::ObjectEnterS2C& enter);
    void DoObjectLeave(ChannelNode& channel, const Ref<Data::ObjectLeaveS2C>& leave);
    void RemoveAgent(const Ref<ChannelAgent>& agent);
    void WarnOfNobody(std::uint32_t objectID, const Ref<Object>& message) const;

    // Children are ticked in this order: the actors come last, since they may look at objects in channels.
    const Ref<MetaObjectMap<std::int32_t, ChannelNode>> channels_;
    const Ref<MetaObjectMap<Text, ChannelActor>> actors_;
    // The agents of all channels, by uuid. An object that changes the channel may be in both for a moment;
    // then this is the agent that came last.
    HashMap<Text, Ref<ChannelAgent>> agents_;
};

}  // namespace Varnis::Meta::Channel::Slave

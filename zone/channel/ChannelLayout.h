#pragma once

#include "protocol/messages/channel/Channels.schema.h"
#include "zone/channel/IClientAdapter.h"
#include "zone/channel/MetaObjectMap.h"
#include "zone/channel/MetaStage.h"

// Channels as a client sees them: the objects of those that it watches, and its own actors in them. The other
// end is in ChannelHost.h.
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
    // Null when it is in none any more.
    ChannelNode* Channel() const noexcept;

protected:
    // After the state that it comes with, which HandleObjectMessage got.
    virtual void OnEnter(ChannelNode& /*channel*/, const Data::ObjectEnterS2C& /*enter*/) {}
    // It is disposed of already. Not for those whose channel is watched no more.
    virtual void OnLeave(ChannelNode& /*channel*/, const Data::ObjectLeaveS2C& /*leave*/) {}
    // What the host says about it. False when it does not know such messages.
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

// An object that is the client's own.
class ChannelActor : public MetaObject {
public:
    explicit ChannelActor(const Text& uuid) : UUID(uuid) {}

    const Text UUID;
    // Null when it has left; the tick in which it does still goes through it.
    ChannelLayout* Layout() const noexcept;
    // It, as all see it; null as long as its channel is not watched.
    const Ref<ChannelAgent>& Agent() const noexcept { return agent_; }

    // Goes to the host at the end of this tick, with all that was posted in it.
    void QueueClientC2S(const Ref<Data::IChannelC2S>& post) { pendingC2S_->messages->Add(post); }

protected:
    virtual void OnEnter(ChannelLayout& /*layout*/, const Data::ActorEnterChannelS2C& /*enter*/) {}
    virtual void OnLeave(ChannelLayout& /*layout*/, const Data::ActorLeaveChannelS2C& /*leave*/) {}
    virtual void OnAgentChange(const Ref<ChannelAgent>& /*agent*/) {}
    // Sends what is posted. Whoever posts here does it before.
    void OnEndUpdate(std::int32_t intervalMS) override;

private:
    friend ChannelLayout;

    void Bind(const Ref<ChannelAgent>& agent);

    // Where it has entered.
    std::int32_t channelID_ = 0;
    std::uint32_t objectID_ = 0;
    Ref<ChannelAgent> agent_;
    const Ref<Data::ClientPostChannelC2S> pendingC2S_ = NewPost();

    static Ref<Data::ClientPostChannelC2S> NewPost();
};

// All channels that a client watches, and its actors. Derived classes make objects and actors of their own.
// Errors in what the host sends reach the adapter; what only names something unknown is logged and left out.
class ChannelLayout : public MetaStage {
public:
    // Outlives it.
    explicit ChannelLayout(IClientAdapter& adapter);

    IClientAdapter& Adapter;

    Event<const Ref<ChannelAgent>&> OnObjectEnter;
    Event<const Ref<ChannelAgent>&> OnObjectLeave;
    Event<const Ref<ChannelActor>&> OnActorEnter;
    Event<const Ref<ChannelActor>&> OnActorLeave;

    // These give null when there is none.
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
    // The agents of all channels.
    template <class Action>
    void ForEachWorldObject(Action&& action) const {
        channels_->ForEachChildren<ChannelAgent>(action, true);
    }

protected:
    virtual Ref<ChannelNode> CreateChannelNode(const Data::ObserverEnterChannelS2C& enter);
    virtual Ref<ChannelAgent> CreateChannelObject(ChannelNode& channel, const Data::ObjectEnterS2C& enter);
    virtual Ref<ChannelActor> CreateActor(const Data::ActorEnterChannelS2C& enter);

    // Raise the events.
    virtual void InvokeObjectEnter(const Ref<ChannelAgent>& agent) { OnObjectEnter(agent); }
    virtual void InvokeObjectLeave(const Ref<ChannelAgent>& agent) { OnObjectLeave(agent); }
    virtual void InvokeActorEnter(const Ref<ChannelActor>& actor) { OnActorEnter(actor); }
    virtual void InvokeActorLeave(const Ref<ChannelActor>& actor) { OnActorLeave(actor); }

    void OnDisposingEvents() override;

    // Listens as long as there is this layout.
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
    void DoChannelMessage(ChannelNode& channel, const Ref<Object>& message);
    void DoObjectMessage(ChannelNode& channel, const Ref<Object>& message);
    void DoObjectEnter(ChannelNode& channel, const Data::ObjectEnterS2C& enter);
    void DoObjectLeave(ChannelNode& channel, const Ref<Data::ObjectLeaveS2C>& leave);
    void RemoveAgent(const Ref<ChannelAgent>& agent);
    void WarnOfNobody(std::uint32_t objectID, const Ref<Object>& message) const;

    // The actors are ticked behind all that they may look at.
    const Ref<MetaObjectMap<std::int32_t, ChannelNode>> channels_;
    const Ref<MetaObjectMap<Text, ChannelActor>> actors_;
    // Those of all channels. Of an object that changes the channel, and is in both for a moment, the one that
    // came last.
    HashMap<Text, Ref<ChannelAgent>> agents_;
};

}  // namespace Varnis::Meta::Channel::Slave

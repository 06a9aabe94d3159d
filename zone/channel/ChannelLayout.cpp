/*
 * Keeps a client's copy of the channels that it watches, and its own actors. Messages come in
 * through the listeners of the constructor: enter and leave messages change the tree of nodes, and
 * channel posts are split up for handle_ChannelUpdate. An agent is held under its object id in its
 * channel and under its uuid in agents_, which decides the agent that an actor is bound to. What
 * actors queue goes out when their update ends.
 */
#include "zone/channel/ChannelLayout.h"

namespace Varnis::Meta::Channel::Slave {

using namespace Data;

ChannelNode* ChannelAgent::Channel() const noexcept {
    return static_cast<ChannelNode*>(Parent());
}

// ---- Actors

ChannelLayout* ChannelActor::Layout() const noexcept {
    return static_cast<ChannelLayout*>(Root());
}

Ref<ClientPostChannelC2S> ChannelActor::NewPost() {
    auto post = MakeRef<ClientPostChannelC2S>();
    post->messages = MakeRef<ArrayList<Ref<IChannelC2S>>>();
    return post;
}

// Also called with null, when no agent has the uuid of the actor. agent_ is set first, so that
// Agent() gives the new one inside OnAgentChange.
void ChannelActor::Bind(const Ref<ChannelAgent>& agent) {
    agent_ = agent;
    OnAgentChange(agent);
}

void ChannelActor::OnEndUpdate(std::int32_t /*intervalMS*/) {
    // An actor that is removed during a tick may still be updated in it. It has no root then, and
    // its queue stays unsent.
    ChannelLayout* const layout = Layout();
    if (layout == nullptr || pendingC2S_->messages->Count() == 0) return;
    try {
        layout->Adapter.Send(pendingC2S_);
    } catch (...) {
        // A message that cannot be written now never can be, and must not stop later ones.
        pendingC2S_->messages->Clear();
        throw;
    }
    // The next tick fills the same post again, which works because Send has written it before it
    // returns.
    pendingC2S_->messages->Clear();
}

// ---- The layout

ChannelLayout::ChannelLayout(IClientAdapter& adapter)
    : Adapter(adapter),
      channels_(AddObject(MakeRef<MetaObjectMap<std::int32_t, ChannelNode>>())),
      actors_(AddObject(MakeRef<MetaObjectMap<Text, ChannelActor>>())) {
    Listen<ActorEnterChannelS2C>([this](const auto& enter) { DoActorEnter(enter); });
    Listen<ActorLeaveChannelS2C>([this](const auto& leave) { DoActorLeave(leave); });
    Listen<ObserverEnterChannelS2C>([this](const auto& enter) { DoObserverEnter(enter); });
    Listen<ObserverLeaveChannelS2C>([this](const auto& leave) { DoObserverLeave(leave); });
    Listen<ChannelPostObserverS2C>([this](const auto& post) { DoChannelPost(post); });
}

Ref<ChannelNode> ChannelLayout::CreateChannelNode(const ObserverEnterChannelS2C& enter) {
    return MakeRef<ChannelNode>(enter);
}
Ref<ChannelAgent> ChannelLayout::CreateChannelObject(ChannelNode& /*channel*/, const ObjectEnterS2C& enter) {
    return MakeRef<ChannelAgent>(enter.uuid);
}
Ref<ChannelActor> ChannelLayout::CreateActor(const ActorEnterChannelS2C& enter) {
    return MakeRef<ChannelActor>(enter.uuid);
}

void ChannelLayout::OnDisposingEvents() {
    OnObjectEnter.Clear();
    OnObjectLeave.Clear();
    OnActorEnter.Clear();
    OnActorLeave.Clear();
    MetaStage::OnDisposingEvents();
}

void ChannelLayout::DoActorEnter(const ActorEnterChannelS2C& enter) {
    // A second enter with the same uuid replaces the actor. The former one is disposed of without
    // OnLeave or OnActorLeave.
    actors_->TakeChild(enter.uuid, true);
    const Ref<ChannelActor> actor = CreateActor(enter);
    if (!actors_->AddChild(enter.uuid, actor)) return;
    actor->channelID_ = enter.channelID;
    actor->objectID_ = enter.objectID;
    actor->OnEnter(*this, enter);
    // If the object is not in a watched channel yet, this binds null, and DoObjectEnter binds the
    // agent later.
    actor->Bind(GetAgent(enter.uuid));
    InvokeActorEnter(actor);
}

void ChannelLayout::DoActorLeave(const ActorLeaveChannelS2C& leave) {
    // For example, an actor that is now object 3 of channel 6 ignores a late leave for object 10
    // of channel 5.
    const Ref<ChannelActor> actor = GetActor(leave.uuid);
    // The actor may have entered again in the meantime.
    if (actor == nullptr || actor->channelID_ != leave.channelID || actor->objectID_ != leave.objectID)
        return;
    // The removal comes last, so that the hook and the event can still use Layout().
    actor->OnLeave(*this, leave);
    InvokeActorLeave(actor);
    actor->RemoveFromParent(true);
}

void ChannelLayout::DoObserverEnter(const ObserverEnterChannelS2C& enter) {
    const Ref<ChannelNode> node = CreateChannelNode(enter);
    // The node joins before its objects do, so that their hooks and events can reach the layout
    // through it.
    if (!channels_->AddChild(enter.channelID, node))
        throw Exception("This channel is watched already: " + std::to_string(enter.channelID));
    if (enter.objects == nullptr) return;
    for (const Ref<ObjectEnterS2C>& object : *enter.objects) DoObjectEnter(*node, *object);
}

void ChannelLayout::DoObserverLeave(const ObserverLeaveChannelS2C& leave) {
    // The node is not disposed of here, so Channel() still works for its agents while their leave
    // events are raised.
    const Ref<ChannelNode> node = channels_->TakeChild(leave.channelID, false);
    if (node == nullptr) throw Exception("This channel is not watched: " + std::to_string(leave.channelID));
    node->ForEachChildren<ChannelAgent>([this](const Ref<ChannelAgent>& agent) {
        RemoveAgent(agent);
        agent->Dispose();
    });
    node->Dispose();
}

void ChannelLayout::DoChannelPost(const ChannelPostObserverS2C& post) {
    const Ref<ChannelNode> channel = GetChannel(post.channelID);
    if (channel == nullptr) {
        Log()->WarnFormat("Can Not Find Channel:{0}", post.channelID);
        return;
    }
    if (post.messages == nullptr) return;
    for (const Ref<IChannelS2C>& message : *post.messages)
        handle_ChannelUpdate(*channel, message.As<Object>());
}

void ChannelLayout::handle_ChannelUpdate(ChannelNode& channel, const Ref<Object>& notify) {
    if (notify.As<IObjectMessage>() != nullptr)
        DoObjectMessage(channel, notify);
    else if (const auto enter = notify.As<ObjectEnterS2C>())
        DoObjectEnter(channel, *enter);
    else if (const auto leave = notify.As<ObjectLeaveS2C>())
        DoObjectLeave(channel, leave);
    else
        Log()->WarnFormat("No Handler Mesage :{0}", notify);
}

void ChannelLayout::DoObjectMessage(ChannelNode& channel, const Ref<Object>& message) {
    const auto toObject = message.Cast<IObjectMessage>();
    const Ref<ChannelAgent> agent = channel.GetChild(toObject->ObjectID());
    if (agent == nullptr)
        WarnOfNobody(toObject->ObjectID(), message);
    else if (!agent->HandleObjectMessage(toObject))
        Log()->WarnFormat("No Handler Object Mesage :{0}", message);
}

void ChannelLayout::DoObjectEnter(ChannelNode& channel, const ObjectEnterS2C& enter) {
    const Ref<ChannelAgent> agent = CreateChannelObject(channel, enter);
    agent->objectID_ = enter.objectID;
    if (!channel.AddChild(enter.objectID, agent)) {
        Log()->Warn("Can Not Add Object: " + enter.uuid.Str());
        return;
    }
    // Takes the place of an agent with the same uuid in another channel. That one stays a child of
    // its channel.
    agents_.Put(enter.uuid, agent);
    if (enter.sync != nullptr) agent->HandleObjectMessage(enter.sync);
    agent->OnEnter(channel, enter);
    InvokeObjectEnter(agent);
    if (const Ref<ChannelActor> actor = GetActor(enter.uuid)) actor->Bind(agent);
}

void ChannelLayout::DoObjectLeave(ChannelNode& channel, const Ref<ObjectLeaveS2C>& leave) {
    // This disposes of the agent and clears its parent, so OnLeave gets the channel as an
    // argument.
    const Ref<ChannelAgent> agent = channel.TakeChild(leave->objectID, true);
    if (agent == nullptr) {
        WarnOfNobody(leave->objectID, leave);
        return;
    }
    agent->OnLeave(channel, *leave);
    RemoveAgent(agent);
}

// The agent must be out of channels_ before this call, or the search could find it again. Say an
// object is in channel 1 and then enters channel 2, so that agents_ holds the agent of 2. If it
// leaves 1 first, that entry and the actor stay as they are. If it leaves 2 first, the search
// finds the agent of 1, and the actor is bound to that.
void ChannelLayout::RemoveAgent(const Ref<ChannelAgent>& agent) {
    if (GetAgent(agent->UUID) == agent) {
        agents_.RemoveByKey(agent->UUID);
        if (const auto other = channels_->FindChild<ChannelAgent>(
                [&](const Ref<ChannelAgent>& one) { return one->UUID == agent->UUID; }, true))
            agents_.Put(other->UUID, other);
    }
    // During this event the actor is still bound to the agent that leaves.
    InvokeObjectLeave(agent);
    const Ref<ChannelActor> actor = GetActor(agent->UUID);
    if (actor != nullptr && actor->Agent() == agent) actor->Bind(GetAgent(agent->UUID));
}

void ChannelLayout::WarnOfNobody(std::uint32_t objectID, const Ref<Object>& message) const {
    Log()->WarnFormat("Can Not Find Object:{0} Handler Type:{1} Message:{2}", objectID,
                      message->GetType().FullName(), message);
}

}  // namespace Varnis::Meta::Channel::Slave

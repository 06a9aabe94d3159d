#include "zone/channel/ChannelHost.h"

namespace Varnis::Meta::Channel::Host {

using namespace Data;

// ---- Members

void ChannelObject::PostSessionS2C(const Ref<Object>& update) const {
    if (session_ != nullptr) session_->PostS2C(update);
}

void ChannelObject::BindSession(const Ref<ISession>& session) {
    session_ = session;
    heard_ = nullptr;
    if (session == nullptr) return;
    heard_ = session->HandleC2S.Subscribe([this](const Ref<Object>& post) {
        // The post may remove this object.
        const auto self = shared_from_this();
        HandleSessionC2S(post);
    });
}

void ChannelObject::HandleSessionC2S(const Ref<Object>& post) {
    if (const auto posts = post.As<SessionPostChannelC2S>()) HandlePosts(posts->messages);
}

void ChannelObject::HandlePosts(const Ref<ArrayList<Ref<IChannelC2S>>>& posts) {
    if (posts == nullptr) return;
    for (const Ref<IChannelC2S>& post : *posts)
        if (!IsDisposed()) HandleChannelC2S(post);
}

void ChannelObject::Disposing() {
    heard_ = nullptr;
    MetaObject::Disposing();
}

ChannelAgent::ChannelAgent(const Text& uuid, ChannelNode& channel)
    : ChannelObject(uuid), ObjectID(channel.GenChannelAgentID()) {}

ChannelNode* ChannelAgent::Channel() const noexcept {
    return static_cast<ChannelNode*>(Root());
}

void ChannelAgent::OnEnter(const AddChannelAgent& add) {
    add_ = add;
    BindSession(add.session);
    if (add.update != nullptr) HandlePosts(add.update->messages);
}

void ChannelAgent::HandleSessionC2S(const Ref<Object>& post) {
    if (const auto posts = post.As<ClientPostChannelC2S>())
        HandlePosts(posts->messages);
    else
        ChannelObject::HandleSessionC2S(post);
}

// ---- The channel

ChannelNode::ChannelNode(const Ref<ChannelInfo>& info, std::int32_t channelID)
    : ChannelID(channelID),
      Info(info),
      observers_(AddObject(MakeRef<MetaObjectMap<Text, ChannelObserver>>())),
      agents_(AddObject(MakeRef<MetaObjectMap<Text, ChannelAgent>>())) {}

Ref<ChannelAgent> ChannelNode::CreateWorldAgent(const Host::AddChannelAgent& add) {
    return MakeRef<ChannelAgent>(add.uuid, *this);
}
Ref<ChannelObserver> ChannelNode::CreateWorldObserver(const AddChannelObserver& add) {
    return MakeRef<ChannelObserver>(add.uuid);
}

std::uint32_t ChannelNode::GenChannelAgentID() {
    do {
        ++lastAgentID_;
    } while (lastAgentID_ == 0 || agentsByID_.ContainsKey(lastAgentID_));
    return lastAgentID_;
}

namespace {

Ref<ObjectEnterS2C> NameOf(const ChannelAgent& agent) {
    auto enter = MakeRef<ObjectEnterS2C>();
    enter->uuid = agent.UUID;
    enter->objectID = agent.ObjectID;
    return enter;
}

}  // namespace

Ref<ChannelAgent> ChannelNode::AddChannelAgent(const Host::AddChannelAgent& add) {
    Ref<ChannelAgent> agent;
    const bool isNew =
        agents_->TryCreateOrGet(add.uuid, agent, [&](const Text&) { return CreateWorldAgent(add); });
    if (isNew) {
        agentsByID_.Add(agent->ObjectID, agent);
        // Queued now, so that messages which the agent queues while it enters come after this one.
        newcomers_.emplace_back(NameOf(*agent), agent);
        QueueChannelMessage(newcomers_.back().first);
    }
    agent->OnEnter(add);
    if (isNew && !agent->IsDisposed()) OnObjectEnter(agent, add);
    // The first posts of the client, or a listener, may have removed the agent.
    if (agent->IsDisposed()) return agent;
    auto enter = MakeRef<ActorEnterChannelS2C>();
    enter->uuid = agent->UUID;
    enter->channelID = ChannelID;
    enter->objectID = agent->ObjectID;
    enter->sync = agent->GetObjectStateS2C();
    agent->PostSessionS2C(enter);
    return agent;
}

Ref<ChannelAgent> ChannelNode::RemoveChannelAgent(const Text& uuid) {
    const Ref<ChannelAgent> agent = agents_->TakeChild(uuid, false);
    if (agent == nullptr) return nullptr;
    agentsByID_.RemoveByKey(agent->ObjectID);
    agent->OnLeave(*this);
    // Later messages of the client are ignored.
    agent->heard_ = nullptr;

    auto objectLeave = MakeRef<ObjectLeaveS2C>();
    objectLeave->objectID = agent->ObjectID;
    QueueChannelMessage(objectLeave);
    auto actorLeave = MakeRef<ActorLeaveChannelS2C>();
    actorLeave->uuid = uuid;
    actorLeave->channelID = ChannelID;
    actorLeave->objectID = agent->ObjectID;
    agent->PostSessionS2C(actorLeave);
    // Raised after the messages were sent, since a listener may let the same agent enter again.
    OnObjectLeave(agent);
    agent->Dispose();
    return agent;
}

Ref<ChannelObserver> ChannelNode::AddObserver(const AddChannelObserver& add) {
    // The new observer learns of these changes from the list of objects, so they must not reach it again.
    FlushChannelMessage();
    Ref<ChannelObserver> observer;
    const bool isNew =
        observers_->TryCreateOrGet(add.uuid, observer, [&](const Text&) { return CreateWorldObserver(add); });
    observer->OnEnter(add);
    if (isNew) OnObserverEnter(observer, add);

    auto enter = MakeRef<ObserverEnterChannelS2C>();
    enter->channelID = ChannelID;
    enter->channelInfo = Info;
    enter->objects = MakeRef<ArrayList<Ref<ObjectEnterS2C>>>();
    agents_->ForEachChildren<ChannelAgent>([&](const Ref<ChannelAgent>& agent) {
        const Ref<ObjectEnterS2C> object = NameOf(*agent);
        object->sync = agent->GetObjectStateS2C();
        enter->objects->Add(object);
    });
    observer->PostSessionS2C(enter);
    return observer;
}

Ref<ChannelObserver> ChannelNode::RemoveWorldObserver(const Text& uuid) {
    const Ref<ChannelObserver> observer = observers_->TakeChild(uuid, false);
    if (observer == nullptr) return nullptr;
    observer->OnLeave(*this);
    OnObserverLeave(observer);
    auto leave = MakeRef<ObserverLeaveChannelS2C>();
    leave->channelID = ChannelID;
    observer->PostSessionS2C(leave);
    return observer;
}

void ChannelNode::Broadcast(const Ref<Object>& msg) const {
    observers_->ForEachChildren<ChannelObserver>(
        [&](const Ref<ChannelObserver>& observer) { observer->PostSessionS2C(msg); });
}

void ChannelNode::FlushChannelMessage() {
    // New agents are described as they are by now. Asking for their state may queue more messages.
    for (const auto& [object, agent] : std::exchange(newcomers_, {}))
        object->sync = agent->GetObjectStateS2C();
    if (pending_.Count() == 0) return;
    auto post = MakeRef<ChannelPostObserverS2C>();
    post->channelID = ChannelID;
    post->messages = MakeRef<ArrayList<Ref<IChannelS2C>>>(std::exchange(pending_, {}));
    Broadcast(post);
}

void ChannelNode::OnEndUpdate(std::int32_t /*intervalMS*/) {
    FlushChannelMessage();
}

void ChannelNode::OnDisposingEvents() {
    OnObjectEnter.Clear();
    OnObjectLeave.Clear();
    OnObserverEnter.Clear();
    OnObserverLeave.Clear();
    MetaStage::OnDisposingEvents();
}

}  // namespace Varnis::Meta::Channel::Host

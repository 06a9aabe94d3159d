#include "zone/host/WorldChannel.h"

#include <map>
#include <utility>

#include "gate/server/News.h"
#include "protocol/messages/gate/ZoneMessages.schema.h"

namespace Varnis::Game3D::Host {

using namespace Gate::Server;
using namespace Gate::Data::Protocol;
using namespace Meta::Channel::Data;
using Gate::Data::ObjectSyncState;
using Meta::Channel::Host::ChannelAgent;
using Meta::Channel::Host::ChannelNode;

namespace {

constexpr std::int32_t kTickMS = 50;
// Everybody in the channel hears it.
constexpr std::size_t kLongestAction = 100;

}  // namespace

// ---- Objects

Ref<IObjectMessage> WorldMember::GetObjectStateS2C() {
    TellChanges();
    auto sync = MakeRef<ObjectSyncState>();
    State.Tell(*sync, ObjectID);
    return sync;
}

void WorldMember::HandleChannelC2S(const Ref<IChannelC2S>& update) {
    const auto sync = update.As<ObjectSyncState>();
    if (sync == nullptr) return;
    Gate::Data::ObjectState changed = State;
    changed.Take(*sync);
    if (changed.IsFinite() && changed.StateAction.View().size() <= kLongestAction) State = changed;
}

void WorldMember::OnEndUpdate(std::int32_t intervalMS) {
    TellChanges();
    ChannelAgent::OnEndUpdate(intervalMS);
}

void WorldMember::TellChanges() {
    if (Channel() != nullptr && State.Tell(*told_, ObjectID))
        Channel()->QueueChannelMessage(MakeRef<ObjectSyncState>(*told_));
}

Ref<ChannelAgent> WorldChannel::CreateWorldAgent(const Meta::Channel::Host::AddChannelAgent& add) {
    return MakeRef<WorldMember>(add.uuid, *this);
}

// ---- Players

namespace {

// The way to a player's client, whether it is connected or not. What is posted meanwhile is lost.
class ClientSession : public Meta::Channel::Host::ISession {
public:
    ClientSession(Players& players, const Text& player) : players_(players), player_(player) {}

    void PostS2C(const Ref<Object>& msg) override {
        const Player* const player = isOver_ ? nullptr : players_.Find(player_);
        if (player != nullptr) player->Push(msg);
    }
    // The player has another client now.
    void End() { isOver_ = true; }

private:
    Players& players_;
    const Text player_;
    bool isOver_ = false;
};

// Who is in the channel.
class Visitors {
public:
    explicit Visitors(Lobby& lobby) : lobby_(lobby) {}

    void Open(const Ref<ChannelNode>& channel) {
        channel_ = channel;
        Tick();
    }

    void Enter(const Player& player, const Ref<ClientPostChannelC2S>& update) {
        Ref<ClientSession>& session = sessions_[player.Id()];
        if (session == nullptr) session = MakeRef<ClientSession>(lobby_.Players, player.Id());
        // A client that still watches forgets all before it is told anew.
        channel_->RemoveWorldObserver(player.Id());
        channel_->AddChannelAgent({{player.Id(), session}, update});
        channel_->AddObserver({{player.Id(), session}});
    }

    void Leave(const Text& player) {
        if (sessions_.erase(player) == 0) return;
        channel_->RemoveWorldObserver(player);
        channel_->RemoveChannelAgent(player);
    }

    void GoOn(const Player& player, bool hasSameClient) {
        const auto session = sessions_.find(player.Id());
        if (session == sessions_.end()) return;
        if (hasSameClient) {
            Enter(player, nullptr);
        } else {
            session->second->End();
            Leave(player.Id());
        }
    }

    void Hear(const Player& player, const Ref<ClientPostChannelC2S>& post) {
        const auto found = sessions_.find(player.Id());
        if (found == sessions_.end()) return;
        // The post may end it.
        const Ref<ClientSession> session = found->second;
        session->HandleC2S(post);
    }

    std::int32_t ChannelID() const { return channel_->ChannelID; }

private:
    void Tick() {
        channel_->MainUpdate(kTickMS);
        lobby_.Clock.After(TimeSpan::FromMilliseconds(kTickMS), [this] { Tick(); });
    }

    Lobby& lobby_;
    Ref<ChannelNode> channel_;
    std::map<Text, Ref<ClientSession>> sessions_;
};

std::int32_t Enter(Player& player, const ClientEnterChannelRequest& request, ClientEnterChannelResponse&) {
    auto& visitors = player.Lobby().Get<Visitors>();
    visitors.Enter(player, request.update);
    auto notify = MakeRef<ClientEnterChannelNotify>();
    notify->actorChannelID = visitors.ChannelID();
    player.Push(notify);
    return OK;
}

std::int32_t Leave(Player& player, const ClientLeaveChannelRequest&, ClientLeaveChannelResponse&) {
    auto& visitors = player.Lobby().Get<Visitors>();
    visitors.Leave(player.Id());
    auto notify = MakeRef<ClientLeaveChannelNotify>();
    notify->channelID = visitors.ChannelID();
    player.Push(notify);
    return OK;
}

}  // namespace

void AddChannel(Services& services, const Ref<ChannelNode>& channel) {
    Lobby& lobby = services.Lobby;
    auto& visitors = lobby.Get<Visitors>();
    visitors.Open(channel);
    services.Handle(Enter);
    services.Handle(Leave);
    services.Hear(
        [&visitors](Player& player, const Ref<ClientPostChannelC2S>& post) { visitors.Hear(player, post); });
    lobby.On<EnteredGame>().Add([&visitors](Player& player, const EnteredGame& entered) {
        visitors.GoOn(player, entered.ComesBack);
    });
    lobby.On<Gone>().Add([&visitors](Player& player, const Gone&) { visitors.Leave(player.Id()); });
}

}  // namespace Varnis::Game3D::Host

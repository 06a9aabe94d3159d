#include "zone/host/WorldChannel.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "gate/server/News.h"
#include "protocol/messages/gate/GateZones.schema.h"

namespace Varnis::Game3D::Host {

using namespace Gate::Server;
using namespace Gate::Data::Protocol;
using namespace Meta::Channel::Data;
using Gate::Data::ObjectSyncState;
using Meta::Channel::Host::ChannelAgent;
using Meta::Channel::Host::ChannelNode;

namespace {

constexpr std::int32_t kTickMS = 50;
// In bytes. Limited, since everybody in the channel gets this text.
constexpr std::size_t kLongestAction = 100;
// How many clients of one account are remembered.
constexpr std::size_t kMostClients = 4;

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

// The connection to a client, whether it is open or not. Messages that are posted while it is closed are
// lost.
class ClientSession : public Meta::Channel::Host::ISession {
public:
    ClientSession(Players& players, const Player& player)
        : Client(player.Client()), Role(player.Id()), players_(players) {}

    const Text Client;
    const Text Role;

    void PostS2C(const Ref<Object>& msg) override {
        if (isOver_)
            farewell_.push_back(msg);
        else if (const Player* const player = players_.Find(Role))
            player->Push(msg);
    }
    // Messages that are posted from now on wait for TellFarewell.
    void End() { isOver_ = true; }
    bool IsOver() const noexcept { return isOver_; }
    void TellFarewell(const Player& reader) const {
        for (const Ref<Object>& msg : farewell_) reader.Push(msg);
    }

private:
    Players& players_;
    bool isOver_ = false;
    std::vector<Ref<Object>> farewell_;
};

// The players in the channel.
class Visitors {
public:
    explicit Visitors(Lobby& lobby) : lobby_(lobby) {}

    void Open(const Ref<ChannelNode>& channel) {
        channel_ = channel;
        lobby_.Clock.Every(TimeSpan::FromMilliseconds(kTickMS), [this] { channel_->MainUpdate(kTickMS); });
    }

    void Enter(const Player& player, const Ref<ClientPostChannelC2S>& update) {
        Ref<ClientSession> session = SessionOf(player);
        if (session == nullptr || session->IsOver()) {
            auto& sessions = sessions_[player.Role->account_uuid];
            std::erase(sessions, session);
            // At most one of the sessions is in the channel, and that is the last one. So the first can be
            // dropped.
            if (sessions.size() == kMostClients) sessions.erase(sessions.begin());
            session = sessions.emplace_back(MakeRef<ClientSession>(lobby_.Players, player));
        }
        // A client that still watches has to forget the channel before it is told everything again.
        channel_->RemoveWorldObserver(player.Id());
        channel_->AddChannelAgent({{player.Id(), session}, update});
        channel_->AddObserver({{player.Id(), session}});
    }

    void Leave(const Player& player) {
        const Ref<ClientSession> session = SessionOf(player);
        if (session == nullptr || session->IsOver()) return;
        End(*session);
        session->TellFarewell(player);
    }

    // The client of this player hears of it when it comes back.
    void Forget(const Player& player) {
        if (const auto found = sessions_.find(player.Role->account_uuid); found != sessions_.end())
            for (const Ref<ClientSession>& session : found->second)
                if (session->Role == player.Id()) End(*session);
    }

    // A player has entered the game, perhaps with another role than before.
    void GoOn(const Player& player) {
        const Ref<ClientSession> own = SessionOf(player);
        if (own == nullptr) return;
        if (own->IsOver())
            // Told again even if it was told before, since that may have been lost with the connection.
            own->TellFarewell(player);
        else
            Enter(player, nullptr);
    }

    void Hear(const Player& player, const Ref<ClientPostChannelC2S>& post) {
        // The post may end the session.
        if (const Ref<ClientSession> session = SessionOf(player)) session->HandleC2S(post);
    }

    std::int32_t ChannelID() const { return channel_->ChannelID; }

private:
    // Null if the client of this player has never been here.
    Ref<ClientSession> SessionOf(const Player& player) const {
        const auto found = sessions_.find(player.Role->account_uuid);
        if (found == sessions_.end()) return nullptr;
        const auto own = std::ranges::find(found->second, player.Client(), &ClientSession::Client);
        return own != found->second.end() ? *own : nullptr;
    }

    void End(ClientSession& session) {
        if (session.IsOver()) return;
        session.End();
        channel_->RemoveWorldObserver(session.Role);
        channel_->RemoveChannelAgent(session.Role);
    }

    Lobby& lobby_;
    Ref<ChannelNode> channel_;
    // The clients of each account that were here. They are kept after their end, since a client may have
    // missed the message about it.
    std::map<Text, std::vector<Ref<ClientSession>>> sessions_;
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
    visitors.Leave(player);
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
    lobby.On<EnteredGame>().Add([&visitors](Player& player, const EnteredGame&) { visitors.GoOn(player); });
    lobby.On<Gone>().Add([&visitors](Player& player, const Gone&) { visitors.Forget(player); });
}

}  // namespace Varnis::Game3D::Host

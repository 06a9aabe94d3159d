#include "gate/server/ChatHub.h"

#include <algorithm>

#include "framework/core/util/OneLine.h"
#include "framework/reflect/json/PlainJson.h"
#include "gate/server/ChatBox.schema.h"
#include "gate/server/Clubs.h"
#include "gate/server/Friends.h"
#include "gate/server/News.h"
#include "gate/server/PerRole.h"
#include "gate/server/Words.h"
#include "protocol/messages/ChatChannels.h"

using namespace Varnis;
using namespace Varnis::Messaging;
namespace ChatChannels = Kavra::Data::ChatChannels;

namespace Gate::Server {

namespace {

constexpr std::size_t kMostKept = 100;
constexpr std::size_t kMostAtOnce = 10;
constexpr std::int64_t kAtOnceSeconds = 10;

// When each player has written his last messages.
struct Written : PerRole<std::deque<DateTime>> {
    using PerRole::PerRole;
};

// What readers see of the sender, as JSON.
std::string Describe(const Player& player) {
    const QuenRoleInfo& role = *player.Role;
    HashMap<Text, Value> members;
    members.Add("uuid", role.uuid);
    members.Add("name", role.name);
    members.Add("iconId", role.iconId);
    members.Add("iconFrameId", role.iconFrameId);
    members.Add("nameColorId", role.nameColorId);
    return JsonUtil::ToPlainJson(MakeRef<HashMap<Text, Value>>(std::move(members)));
}

bool MayHear(const Player& player, const Text& channel) {
    const Text& club = player.Role->club_uuid;
    return channel == ChatChannels::OfLobby(ChatHub::ServerId) ||
           (!club.IsNullOrEmpty() && channel == ChatChannels::OfClub(club.View()));
}

// The oldest message of whoever has written most, so that nobody can push out what others have written.
void DropOne(ArrayList<Ref<ChatMessage>>& messages) {
    const auto all = messages.AsSpan();
    const auto most = std::ranges::max_element(all, {}, [&](const Ref<ChatMessage>& one) {
        return std::ranges::count(all, one->Sender, &ChatMessage::Sender);
    });
    messages.RemoveAt(static_cast<int>(most - all.begin()));
}

template <class RSP>
Ref<RSP> Refuse(const char* reason, std::int32_t code = Protocol::Response::CODE_ERROR) {
    auto answer = MakeRef<RSP>();
    answer->s2c_code = code;
    answer->s2c_msg = reason;
    return answer;
}

}  // namespace

ChatHub::ChatHub(Lobby& lobby) : lobby_(lobby) {
    lobby.On<LeftGame>().Add([this](const Player& player, const LeftGame&) { SendAway(player.Id()); });
    lobby.On<RoleEnds>().Add([this](const Player& player, const RoleEnds&) { SendAway(player.Id()); });
}

// ---- Who is there

void ChatHub::Enter(Connection& connection, const EnterRequest& request) {
    Player* const player = lobby_.Players.Find(request.User);
    Account* const account =
        player != nullptr ? lobby_.Players.FindByUuid(player->Role->account_uuid) : nullptr;
    if (account == nullptr || request.Token.IsNullOrEmpty() || account->SessionToken != request.Token) {
        connection.Acknowledge(Refuse<EnterResponse>("The token is not that of this role."));
        return;
    }
    // Whoever enters gets all that friends have written meanwhile, which counts like an answer.
    if (!player->IsInGame() || !account->Packages.IsFree()) {
        connection.Acknowledge(
            Refuse<EnterResponse>("This role may not enter yet.", EnterResponse::CODE_NOT_IN_GAME));
        return;
    }
    SendAway(player->Id());
    guests_.emplace(player->Id(), Guest{*player, connection, {}});
    connection.CountFor(account->Packages);
    connection.Trust();
    connection.OnMessage = [this, id = player->Id(), account, &connection](Wire::RecvMessage& message) {
        Guest* const guest = Find(id, connection);
        if (guest == nullptr) return;
        // The work counts together with that of the player's requests to the game.
        const Bill bill([&](auto work) {
            account->Work.Spend(work.count());
            connection.PauseUntil(account->Work.FreeAt());
        });
        const Ref<Object> answer = Answer(*guest, message.ReadBody());
        if (answer != nullptr) connection.Respond(message.MsgSendID, answer);
    };
    connection.OnClosed = [this, id = player->Id(), &connection] {
        if (Find(id, connection) != nullptr) guests_.erase(id);
    };
    connection.Acknowledge(MakeRef<EnterResponse>());
    for (const auto& message : *player->Get<ChatBox>().Messages) connection.Push(message, true);
}

ChatHub::Guest* ChatHub::Find(const Text& roleId, const Connection& connection) {
    const auto found = guests_.find(roleId);
    return found != guests_.end() && &found->second.Line == &connection ? &found->second : nullptr;
}

void ChatHub::SendAway(const Text& roleId) {
    const auto guest = guests_.extract(roleId);
    if (guest) guest.mapped().Line.Close();
}

// ---- What they want

Ref<Object> ChatHub::Answer(Guest& guest, const Ref<Object>& message) {
    if (const auto send = message.As<SendRequest>()) return Write(guest, *send);
    if (const auto join = message.As<JoinRequest>()) return Join(guest, join->Channel);
    if (const auto history = message.As<HistoryRequest>()) return History(guest, history->Channel);
    if (const auto leave = message.As<LeaveNotify>()) guest.Channels.erase(leave->Channel);
    if (const auto read = message.As<ReadNotify>()) {
        auto& waiting = *guest.Player.Get<ChatBox>().Messages;
        for (const Ref<ChatMessage>& one : waiting.ToArray())
            if (one->Sender == read->Sender && one->Number <= read->Number) waiting.Remove(one);
    }
    return nullptr;
}

Ref<Object> ChatHub::Join(Guest& guest, const Text& channel) const {
    if (!MayHear(guest.Player, channel)) return Refuse<JoinResponse>("This is not his channel.");
    guest.Channels.insert(channel);
    return MakeRef<JoinResponse>();
}

Ref<Object> ChatHub::History(const Guest& guest, const Text& channel) {
    if (!MayHear(guest.Player, channel)) return Refuse<HistoryResponse>("This is not his channel.");
    auto answer = MakeRef<HistoryResponse>();
    answer->Messages = MakeRef<ArrayList<Ref<ChatMessage>>>();
    const auto history = histories_.find(channel);
    if (history != histories_.end())
        for (const auto& message : history->second) answer->Messages->Add(message);
    return answer;
}

Ref<Object> ChatHub::Write(Guest& guest, const SendRequest& request) {
    const bool isPrivate = request.Type == ChatType::Private;
    Player* const receiver = isPrivate ? lobby_.Players.Find(request.Receiver) : nullptr;
    if (isPrivate && std::ranges::count(Friends::Of(guest.Player), receiver) == 0)
        return Refuse<SendResponse>("This is no friend.");
    if (!isPrivate && !(guest.Channels.contains(request.Receiver) && MayHear(guest.Player, request.Receiver)))
        return Refuse<SendResponse>("He is not in this channel.");

    auto message = MakeRef<ChatMessage>();
    message->Type = isPrivate ? ChatType::Private : ChatType::Room;
    message->Sender = guest.Player.Id();
    message->Receiver = request.Receiver;
    message->Time = static_cast<std::uint32_t>(lobby_.Clock.Seconds());
    message->Content = OneLine(request.Content, ChatMessage::LongestContent);
    if (!Words::CanBeSeen(message->Content)) return Refuse<SendResponse>("There is nothing to read.");
    if (IsTooFast(guest.Player)) return Refuse<SendResponse>("Nobody reads so fast.");
    message->Extra = Describe(guest.Player);
    if (isPrivate)
        ToFriend(*receiver, message);
    else
        ToChannel(guest, message);
    lobby_.On<ChatWritten>()(guest.Player, ChatWritten{});
    auto answer = MakeRef<SendResponse>();
    answer->Message = message;
    return answer;
}

bool ChatHub::IsTooFast(const Player& player) {
    std::deque<DateTime>& written = lobby_.Get<Written>()[player.Id()];
    const DateTime now = lobby_.Clock.Now();
    while (!written.empty() && now - written.front() >= TimeSpan::FromSeconds(kAtOnceSeconds))
        written.pop_front();
    if (written.size() >= kMostAtOnce) return true;
    written.push_back(now);
    return false;
}

// ---- Who hears it

void ChatHub::ToFriend(Player& receiver, const Ref<ChatMessage>& message) {
    auto& box = receiver.Get<ChatBox>();
    // Clients skip numbers that they know. Since numbers follow the clock, they are also greater than those
    // that a killed server has given out and not saved.
    message->Number = box.LastNumber = std::max(box.LastNumber + 1, lobby_.Clock.Seconds());
    box.Messages->Add(message);
    if (box.Messages->Count() > static_cast<int>(kMostKept)) DropOne(*box.Messages);
    const auto guest = guests_.find(receiver.Id());
    if (guest != guests_.end()) guest->second.Line.Push(message);
}

void ChatHub::ToChannel(const Guest& sender, const Ref<ChatMessage>& message) {
    const Text& channel = message->Receiver;
    if (!histories_.contains(channel))
        std::erase_if(histories_, [&](const auto& history) {
            const std::string_view club = ChatChannels::ClubOf(history.first);
            return !club.empty() && Clubs::Find(lobby_, club) == nullptr;
        });
    auto& history = histories_[channel];
    history.push_back(message);
    if (history.size() > kMostKept) history.pop_front();
    // A player who has left a club gets nothing more from it, whatever his client has joined.
    for (auto& [roleId, guest] : guests_)
        if (&guest != &sender && guest.Channels.contains(channel) && MayHear(guest.Player, channel))
            guest.Line.Push(message);
}

}  // namespace Gate::Server

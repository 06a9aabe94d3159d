#pragma once

#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "framework/messaging/Chat.schema.h"
#include "gate/server/Connection.h"
#include "gate/server/Lobby.h"

namespace Gate::Server {

// A player has written something that others can read.
struct ChatWritten {};

// The chat of the players: with everybody in the lobby, with their club, and with a friend, for whom a
// message is kept until he has read it. Clients open a second connection for it, to the port of the game
// server, which lasts as long as their role is in the game. Who has written a message and who may read it is
// decided here, never by clients.
class ChatHub {
public:
    // The id by which clients know this server. The channel of the whole lobby is named after it.
    static constexpr const char* ServerId = "1";

    explicit ChatHub(Lobby& lobby);

    // Answers the handshake. When a role enters a second time, the newer connection stays.
    void Enter(Connection& connection, const Varnis::Messaging::EnterRequest& request);

private:
    using ChatMessage = Varnis::Messaging::ChatMessage;
    struct Guest {
        Server::Player& Player;
        Connection& Line;
        std::set<Text> Channels;
    };

    // Null when the role is not in the chat by this connection.
    Guest* Find(const Text& roleId, const Connection& connection);
    void SendAway(const Text& roleId);
    // Null for messages that need no answer.
    Ref<Object> Answer(Guest& guest, const Ref<Object>& message);
    Ref<Object> Join(Guest& guest, const Text& channel) const;
    Ref<Object> History(const Guest& guest, const Text& channel);
    Ref<Object> Write(Guest& guest, const Varnis::Messaging::SendRequest& request);
    void ToFriend(Player& receiver, const Ref<ChatMessage>& message);
    void ToChannel(const Guest& sender, const Ref<ChatMessage>& message);
    // True after ten messages in ten seconds. They count for the player, not for the connection.
    bool IsTooFast(const Player& player);

    Lobby& lobby_;
    std::map<Text, Guest> guests_;
    std::map<Text, std::deque<Ref<ChatMessage>>> histories_;
};

}  // namespace Gate::Server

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

// The news that somebody has written what others can read.
struct ChatWritten {};

// Where players write to each other: to everybody in the lobby, to their club, and to a friend, for whom it
// waits until he has read it. They come by connections of their own to the port of the game server, and only
// for as long as their role is in the game. Whose message it is, and who may hear it, the hub says; nothing
// of that is up to clients.
class ChatHub {
public:
    // By which clients know this server, and the channel of all who are there.
    static constexpr const char* ServerId = "1";

    explicit ChatHub(Lobby& lobby);

    // The answer to the handshake. Nobody is there twice; the newer one stays.
    void Enter(Connection& connection, const Varnis::Messaging::EnterRequest& request);

private:
    using ChatMessage = Varnis::Messaging::ChatMessage;
    struct Guest {
        Server::Player& Player;
        Connection& Line;
        std::set<Text> Channels;
    };

    // Null for who is not there by this connection.
    Guest* Find(const Text& roleId, const Connection& connection);
    void SendAway(const Text& roleId);
    // Null for messages that need no answer.
    Ref<Object> Answer(Guest& guest, const Ref<Object>& message);
    Ref<Object> Join(Guest& guest, const Text& channel) const;
    Ref<Object> History(const Guest& guest, const Text& channel);
    Ref<Object> Write(Guest& guest, const Varnis::Messaging::SendRequest& request);
    void ToFriend(Player& receiver, const Ref<ChatMessage>& message);
    void ToChannel(const Guest& sender, const Ref<ChatMessage>& message);
    // Ten messages in ten seconds, also by several connections one after the other.
    bool IsTooFast(const Player& player);

    Lobby& lobby_;
    std::map<Text, Guest> guests_;
    std::map<Text, std::deque<Ref<ChatMessage>>> histories_;
};

}  // namespace Gate::Server

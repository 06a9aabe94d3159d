#pragma once

#include <cstdint>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/messaging/ChannelHistory.h"
#include "framework/net/wire/WireClient.h"

namespace Varnis::Messaging {

// A player's end of the chat: channels, private messages, and what was said before.
//
//     ChatClient chat({.Entrance = [&] { return DoorOfTheGameServer(); }, .Folder = folder});
//     chat.OnMessage = [](const Ref<ChatMessage>& message) { Show(*message); };
//     chat.Login(roleId, [&](const std::string& error) {
//         if (error.empty()) chat.Join("lobby_1", [](const std::string& error) { … });
//     });
//     chat.Update();  // in every frame
//
// From Login to Logout the client keeps the connection by itself: after a break it connects again and joins
// its channels again. All calls belong on the main thread, and every callback runs there, in Update. The
// `error` of a callback is empty if all went well. Received texts are cut to one line of limited length.
class ChatClient {
public:
    // The address of the hub, and the token that proves to the hub who the player is.
    struct Door {
        std::string Host;
        std::int32_t Port = 0;
        std::string Token;
    };
    struct Settings {
        // Called for each new connection. Returns nothing while the player cannot enter the hub.
        std::function<std::optional<Door>()> Entrance;
        // The folder of the local histories. With an empty path there are none.
        std::filesystem::path Folder = {};
        // The application's key and secret, for hubs that check them.
        std::string AppKey = {};
        std::string AppSecret = {};
    };
    using Messages = std::vector<Ref<ChatMessage>>;
    using Done = std::function<void(const std::string& error)>;
    using Sent = std::function<void(const std::string& error, const Ref<ChatMessage>& message)>;
    using Found = std::function<void(const std::string& error, const Messages& messages)>;

    // The error of a request that got no answer. The hub may have received the request all the same.
    static constexpr const char* Lost = "There is no connection.";

    explicit ChatClient(Settings settings);

    // Called for each message in a joined channel, and for private ones to this player. The player's own
    // messages come back through Send instead. Unread private messages come again after each login.
    std::function<void(const Ref<ChatMessage>& message)> OnMessage;

    // Calls `done` once the hub has accepted or refused the player; a refused player is logged out. Without a
    // connection, or while the hub does not see the player in the game yet, the client tries again.
    void Login(std::string user, Done done);
    // Takes effect at once. Callbacks that are still waiting are never called.
    void Logout();
    bool IsLoggedIn() const noexcept { return !user_.empty(); }

    // Needs a login. From now on this machine also records the messages of the channel. `joined` is called
    // whenever the hub has let the player in or refused him: also after each break, when he may have missed
    // messages.
    void Join(const std::string& channel, Done joined);
    void Leave(const std::string& channel);
    // True from the call of Join on, until Leave or until the hub refuses the player.
    bool IsIn(const std::string& channel) const { return channels_.contains(channel); }
    // Marks all private messages of this sender as read: they go from the hub into the local history. False
    // if there was nothing unread.
    bool MarkRead(const std::string& sender);
    // Private messages that the player has not read.
    const Messages& Unread() const noexcept { return unread_; }
    // `done` gets the message as the others see it.
    void Send(ChatType type, const std::string& receiver, const std::string& text, Sent done);

    // Gives the messages that this machine recorded before this login, the oldest first; a second call gives
    // none. `done` is called before the next message arrives. For private messages, `channel` is the player's
    // own id.
    void FindLocalHistory(const std::string& channel, Found done);
    // Gives the messages that the hub remembers.
    void FindHistory(const std::string& channel, Found done);

    void Update();

private:
    void Connect();
    void OnAnswerAtTheDoor(const std::string& token, const WireClient::WireException* error,
                           const Ref<Object>& answer);
    void AskToJoin(const std::string& channel);
    void Take(const Ref<ChatMessage>& message);
    // False for a message that has arrived before.
    bool TakePrivate(const Ref<ChatMessage>& message);
    void TellRead(const ChatMessage& last);
    void OpenHistory(const std::string& channel);
    void Remember(const ChatMessage& message);
    void SaveHistories();
    void GiveAnswers();
    // `done` gets either an error or a successful answer.
    template <class RSP>
    void Ask(const Ref<Object>& request,
             std::function<void(const std::string& error, const Ref<RSP>& answer)> done);

    const Settings settings_;
    WireClient::WireClient wire_;
    // Callbacks that need no answer from the hub. The next Update calls them.
    std::deque<std::function<void()>> answers_;

    std::string user_;
    // Counts logins and logouts, so that answers to an earlier login are ignored.
    int login_ = 0;
    Done entered_;  // null once the hub has let the player in
    bool isIn_ = false;
    bool isConnecting_ = false;
    std::int64_t nextAttemptMS_ = 0;
    std::int64_t pauseMS_ = 0;
    std::int64_t nextSaveMS_ = 0;
    std::int64_t lastNumber_ = 0;
    Messages unread_;
    // The channels that the player wants to be in, each with the callback of Join.
    std::map<std::string, Done> channels_;
    std::map<std::string, std::unique_ptr<ChannelHistory>> histories_;
};

}  // namespace Varnis::Messaging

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
// From the login to the log-out it keeps the connection by itself: after a break it is back, and in its
// channels, without another call. Everything is for the main thread, and every callback runs there, in
// Update. Their errors are empty when all went well. What arrives is plain, whoever has sent it.
class ChatClient {
public:
    // Where the hub is, and what proves to it who comes.
    struct Door {
        std::string Host;
        std::int32_t Port = 0;
        std::string Token;
    };
    struct Settings {
        // Asked for each new connection. Nothing for as long as there is no way in.
        std::function<std::optional<Door>()> Entrance;
        // Of the local histories. An empty path keeps none.
        std::filesystem::path Folder = {};
        // Of the application, for hubs that want to know it.
        std::string AppKey = {};
        std::string AppSecret = {};
    };
    using Messages = std::vector<Ref<ChatMessage>>;
    using Done = std::function<void(const std::string& error)>;
    using Sent = std::function<void(const std::string& error, const Ref<ChatMessage>& message)>;
    using Found = std::function<void(const std::string& error, const Messages& messages)>;

    // The error of what has got no answer. It may have arrived all the same.
    static constexpr const char* Lost = "There is no connection.";

    explicit ChatClient(Settings settings);

    // Whoever writes, in a channel or to this player alone. His own messages come to him by Send. Private
    // ones come anew with each login, until he has read them.
    std::function<void(const Ref<ChatMessage>& message)> OnMessage;

    // `done` hears when he is in, or that the hub does not want him. Then he is logged out. A hub that waits
    // for him to be in the game is asked again.
    void Login(std::string user, Done done);
    // At once. Whoever waits for something hears nothing more.
    void Logout();
    bool IsLoggedIn() const noexcept { return !user_.empty(); }

    // For who is logged in. From now on this machine remembers what is said there.
    void Join(const std::string& channel, Done done);
    void Leave(const std::string& channel);
    // Also on the way there. Whoever is refused is not, also when he comes back after a break.
    bool IsIn(const std::string& channel) const { return channels_.contains(channel); }
    // What this friend has written. From now on this machine remembers it, and no longer the hub. False when
    // there was nothing new.
    bool MarkRead(const std::string& sender);
    // Private messages that he has not read.
    const Messages& Unread() const noexcept { return unread_; }
    // `done` gets the message as others see it.
    void Send(ChatType type, const std::string& receiver, const std::string& text, Sent done);

    // The newest messages that this machine remembers from before this login, the oldest one first; none the
    // second time. They come before the channel's next message. Those with friends go by the user.
    void FindLocalHistory(const std::string& channel, Found done);
    // Those that the hub remembers.
    void FindHistory(const std::string& channel, Found done);

    void Update();

private:
    void Connect();
    void OnAnswerAtTheDoor(const std::string& token, const WireClient::WireException* error,
                           const Ref<Object>& answer);
    void AskToJoin(const std::string& channel);
    void Take(const Ref<ChatMessage>& message);
    // False for one that he has had before.
    bool TakePrivate(const Ref<ChatMessage>& message);
    void TellRead(const ChatMessage& last);
    void OpenHistory(const std::string& channel);
    void Remember(const ChatMessage& message);
    void SaveHistories();
    void GiveAnswers();
    // `done` gets an error, or an answer that grants what was asked for.
    template <class RSP>
    void Ask(const Ref<Object>& request,
             std::function<void(const std::string& error, const Ref<RSP>& answer)> done);

    const Settings settings_;
    WireClient::WireClient wire_;
    // Those that did not need the hub.
    std::deque<std::function<void()>> answers_;

    std::string user_;
    int login_ = 0;  // whoever has an earlier number has been logged out
    Done entered_;   // until he is in for the first time
    bool isIn_ = false;
    bool isConnecting_ = false;
    std::int64_t nextAttemptMS_ = 0;
    std::int64_t pauseMS_ = 0;
    std::int64_t nextSaveMS_ = 0;
    std::int64_t lastNumber_ = 0;
    Messages unread_;
    // Where he wants to be, and who waits until he is.
    std::map<std::string, Done> channels_;
    std::map<std::string, std::unique_ptr<ChannelHistory>> histories_;
};

}  // namespace Varnis::Messaging

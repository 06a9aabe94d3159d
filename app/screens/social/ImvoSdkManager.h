#pragma once

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "app/core/ClientFollower.h"
#include "app/core/Upstairs.h"
#include "framework/messaging/ChatClient.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "tables/sheets/UnkindWords.h"

namespace Quen {

// The chat with the lobby, the player's club, and friends. From the first call of Instance on, app/core
// reaches it through Upstairs. The hub calls Login; a log-out forgets all messages. Who comes into a club is
// in its channel from then on, and hears nothing more of it when he leaves.
//
// A new message raises OnChatChange. When many arrive within a quarter of a second, the event comes once for
// each receiver. All texts are one paragraph, and banned words are masked.
class ImvoSdkManager : public Singleton<ImvoSdkManager>, public IMessages, public Varnis::ListenerOwner {
public:
    using Messages = std::deque<Varnis::Ref<ImChatMessage>>;
    // Each list keeps only the last messages.
    static constexpr std::size_t MostMessages = 500;

    ~ImvoSdkManager() override;

    void InitSdk() override;
    void Disposed() override { Logout(); }
    void Login(const std::string& uuid) override;
    void Logout();

    std::string GetLobbyChannelId() override;
    // Empty when the player is in no club.
    static std::string GetClubChannelId();

    // `receiver` is a channel, or the role id of a friend. Returns false when there is no connection, after a
    // message to the player. A refusal by the server is only logged.
    Varnis::Task<bool> SendTextMessage(const std::string& receiver, const std::string& text, ImChatType type);

    // Oldest first; null when there are none. The list can change at any time, so copy what you keep.
    const Messages* GetMessageList(const std::string& channel) const { return Find(messages_, channel); }
    // The messages of both sides with one friend.
    const Messages* GetPrivateMessages(const std::string& uuid) const { return Find(private_, uuid); }
    // The newest messages of all lists together, oldest first.
    std::vector<Varnis::Ref<ImChatMessage>> GetAllMessageList() override;
    // Role ids of the players who have sent private messages that are not read yet.
    std::set<std::string> UnreadSenders() const;
    bool HasUnread() const { return !UnreadSenders().empty(); }
    // Marks all messages of this friend as read.
    void MarkRead(const std::string& sender);

    // Stores a message and reports it. Usually called by the connection.
    void OnReceiveMessage(const Varnis::Messaging::ChatMessage& message);

protected:
    void Init() override;

private:
    using Lists = std::map<std::string, Messages, std::less<>>;
    using ChatMessage = Varnis::Messaging::ChatMessage;

    static const Messages* Find(const Lists& lists, const std::string& id);
    static void Add(Lists& lists, const std::string& id, const Varnis::Ref<ImChatMessage>& message);

    // Joins the channel of the current club, and leaves the former one.
    void CheckOrEnterClubChannel();
    void OnRoleInfoChange(const Varnis::Ref<Kavra::Data::Info::ServerRoleInfoNotify>&) {
        CheckOrEnterClubChannel();
    }
    void JoinChannel(const std::string& channel);
    // Adds what was said in the channel while the player was not in it, as far as the server keeps it.
    void LoadServerHistory(const std::string& channel);
    void Keep(const Varnis::Ref<ImChatMessage>& message);
    Varnis::Ref<ImChatMessage> Show(const ChatMessage& message) const;
    void Update();

    // Initialised here so that it is made first and ends last: the destructor uses it.
    Upstairs& upstairs_ = Upstairs::Instance();
    std::unique_ptr<Varnis::Messaging::ChatClient> sdk_;
    Kavra::Data::UnkindWords unkindWords_;
    Varnis::Subscription update_;
    ClientFollower client_;
    std::string clubChannel_;
    Lists messages_;  // by receiver
    Lists private_;   // by sender and by receiver
    // Changes that OnChatChange has not reported yet, by receiver: a single message, or null for several.
    std::map<std::string, Varnis::Ref<ImChatMessage>> changes_;
    double nextTelling_ = 0;  // seconds of real time, at which the next changes are reported
};

}  // namespace Quen

#pragma once

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "app/core/Upstairs.h"
#include "framework/messaging/ChatClient.h"
#include "tables/sheets/UnkindWords.h"

namespace Quen {

// What players write to each other: the lobby, the own club, and friends. From the first Instance on, bars
// and strips find it upstairs. The hub in the lobby logs in, a log-out forgets everything.
//
// Each new message raises OnChatChange. Where many write, several of them do so together: nobody reads faster
// than that. Their texts are one paragraph without banned words, whoever has sent them.
class ImvoSdkManager : public Singleton<ImvoSdkManager>, public IMessages {
public:
    using Messages = std::deque<Varnis::Ref<ImChatMessage>>;
    // So many stay of each list.
    static constexpr std::size_t MostMessages = 500;

    ~ImvoSdkManager() override;

    void InitSdk() override;
    void Disposed() override { Logout(); }
    void Login(const std::string& uuid) override;
    void Logout();

    std::string GetLobbyChannelId() override;
    // Empty without a club.
    static std::string GetClubChannelId();
    // After a change of the club, for whoever shows its messages.
    void CheckOrEnterClubChannel();

    // To a channel, or to a friend by the uuid of his role. What the hub refuses is gone without a word.
    // When there is no way to it, the player is told, and this gives false.
    Varnis::Task<bool> SendTextMessage(const std::string& receiver, const std::string& text, ImChatType type);

    // In the order in which they came, and null when there are none. Copy what you keep.
    const Messages* GetMessageList(const std::string& channel) const { return Find(messages_, channel); }
    // With one friend, in both directions.
    const Messages* GetPrivateMessages(const std::string& uuid) const { return Find(private_, uuid); }
    // The newest of each list, as many as strips and bars show at most.
    std::vector<Varnis::Ref<ImChatMessage>> GetAllMessageList() override;
    // Who has written to this player alone what he has not read yet, each of them once.
    std::set<std::string> UnreadSenders() const;
    bool HasUnread() const { return !UnreadSenders().empty(); }
    // He sees what this friend has written.
    void MarkRead(const std::string& sender);
    // Adds what was said in a channel before this player came, as far as the hub remembers it.
    void LoadServerHistory(const std::string& channel);

    // Keeps what somebody has written. The connection calls it, and whoever shows how a chat looks.
    void OnReceiveMessage(const Varnis::Messaging::ChatMessage& message);

protected:
    void Init() override;

private:
    using Lists = std::map<std::string, Messages, std::less<>>;
    using ChatMessage = Varnis::Messaging::ChatMessage;

    static const Messages* Find(const Lists& lists, const std::string& id);
    static void Add(Lists& lists, const std::string& id, const Varnis::Ref<ImChatMessage>& message);

    void JoinChannel(const std::string& channel);
    void Keep(const Varnis::Ref<ImChatMessage>& message);
    Varnis::Ref<ImChatMessage> Show(const ChatMessage& message) const;
    void Update();

    // Made before, so that it ends after this.
    Upstairs& upstairs_ = Upstairs::Instance();
    std::unique_ptr<Varnis::Messaging::ChatClient> sdk_;
    Kavra::Data::UnkindWords unkindWords_;
    Varnis::Subscription update_;
    std::string clubChannel_;
    Lists messages_;  // by their receivers
    Lists private_;   // by either of the two
    // What nobody has been told yet: one message, or null for several.
    std::map<std::string, Varnis::Ref<ImChatMessage>> changes_;
    double nextTelling_ = 0;  // in seconds of real time
};

}  // namespace Quen

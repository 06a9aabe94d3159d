#pragma once

#include <vector>

#include "app/core/ChatMessages.h"
#include "app/core/ClientFollower.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// A strip in the lobby with the last messages that are for everybody.
class LobbyChat : public Varnis::ListenerOwner {
public:
    static constexpr std::size_t kMostMessages = 20;

    // Shows the messages in this list from now on.
    void Begin(const Kui::Ref<Kui::List>& list);
    void Stop() { client_.Stop(); }
    // Fills the list with the last messages. While the list is not visible, it does not follow new ones.
    void ShowAgain();

private:
    using Message = Varnis::Ref<ImChatMessage>;

    void OnRefreshChat(const Varnis::Ref<ChatEventArgs>& args);
    void Fill(std::vector<Message> shown);
    void ShowMessage(const Message& message, Kui::Component& row) const;

    Rows<Message> messages_;
    ClientFollower client_;
};

}  // namespace Quen

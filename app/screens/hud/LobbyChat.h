#pragma once

#include <vector>

#include "app/core/ChatMessages.h"
#include "app/core/ClientFollower.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// The strip in the lobby with what was written last. Private messages are nobody's business there.
class LobbyChat : public Varnis::ListenerOwner {
public:
    static constexpr std::size_t kMostMessages = 20;

    // From now on it fills this list.
    void Begin(const Kui::Ref<Kui::List>& list);
    void Stop() { client_.Stop(); }
    // As long as nobody sees it, it follows nothing. Behind that it shows what was written last.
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

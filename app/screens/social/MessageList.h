#pragma once

#include <functional>
#include <string>

#include "app/screens/social/ImvoSdkManager.h"
#include "framework/uikit/lists/List.h"

namespace Quen {

// A list with the messages of one channel, or of one friend. It follows them as long as one sees the newest,
// or writes. Whoever reads older ones stays where he is, and nothing that he reads goes.
class MessageList {
public:
    using Messages = ImvoSdkManager::Messages;

    void Begin(const Kui::Ref<Kui::List>& list,
               std::function<void(const ImChatMessage&, Kui::Component&)> show);

    // All that there are, or null for none. Another channel begins with its newest ones.
    void Show(const std::string& channel, const Messages* messages, bool goesToEnd = false);
    // As if nothing had been shown yet.
    void Forget();
    bool IsEmpty() const noexcept { return shown_.empty(); }

private:
    bool IsAtEnd() const;

    Kui::Ref<Kui::List> list_;
    Varnis::Subscription showing_;
    std::string channel_;
    Messages shown_;
};

}  // namespace Quen

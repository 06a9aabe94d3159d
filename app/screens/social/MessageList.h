#pragma once

#include <functional>
#include <string>

#include "app/screens/social/ImvoSdkManager.h"
#include "framework/uikit/lists/List.h"

namespace Quen {

// A list with the messages of one channel or friend. While its end is visible, or when the player writes, it
// scrolls to new messages. A player who reads older ones is not disturbed, and these do not disappear.
class MessageList {
public:
    using Messages = ImvoSdkManager::Messages;

    void Begin(const Kui::Ref<Kui::List>& list,
               std::function<void(const ImChatMessage&, Kui::Component&)> show);

    // `messages` are all of the channel, or null for none. For another channel the list starts at the end.
    // `goesToEnd` scrolls there in any case.
    void Show(const std::string& channel, const Messages* messages, bool goesToEnd = false);
    // Empties the list. The next Show starts at the end.
    void Forget();
    bool IsEmpty() const noexcept { return shown_.empty(); }
    // Whether newer messages are out of view, or wait for the player to come to the end.
    bool HasMoreBelow() const { return areWaiting_ || !IsAtEnd(); }

private:
    bool IsAtEnd() const;

    Kui::Ref<Kui::List> list_;
    Varnis::Subscription showing_;
    std::string channel_;
    Messages shown_;
    bool areWaiting_ = false;
};

}  // namespace Quen

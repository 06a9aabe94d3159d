#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/core/ChatMessages.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// A list with the messages of one channel, or of one friend. It follows them as long as one sees the newest,
// or writes. Whoever reads older ones stays where he is, and nothing that he reads goes.
class MessageList {
public:
    using Message = Varnis::Ref<ImChatMessage>;
    using Messages = std::vector<Message>;

    void Begin(const Kui::Ref<Kui::List>& list, std::function<void(const Message&, Kui::Component&)> show);

    // All that there are, or null for none. Another channel begins with its newest ones.
    void Show(const std::string& channel, const Messages* messages, bool goesToEnd = false);
    // As if nothing had been shown yet.
    void Forget();
    bool IsEmpty() const noexcept { return rows_.Data().empty(); }

private:
    // So many are kept for whoever reads. Others wait until he is through with them.
    static constexpr std::size_t kMost = 1000;

    bool IsAtEnd() const;

    Rows<Message> rows_;
    std::string channel_;
};

}  // namespace Quen

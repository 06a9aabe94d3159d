#include "app/screens/social/MessageList.h"

#include <algorithm>
#include <utility>

#include "app/ui/Utilities.h"
#include "framework/uikit/lists/Scroller.h"

namespace Quen {

void MessageList::Begin(const Kui::Ref<Kui::List>& list,
                        std::function<void(const Message&, Kui::Component&)> show) {
    rows_.Begin(list, std::move(show));
}

void MessageList::Forget() {
    channel_.clear();
    rows_.Fill({});
}

bool MessageList::IsAtEnd() const {
    constexpr float kNearly = 90;
    const auto& scroller = rows_.List()->Scrolling();
    return scroller->Range().Y - scroller->Goal().Y < kNearly;
}

void MessageList::Show(const std::string& channel, const Messages* messages, bool goesToEnd) {
    static const Messages kNone;
    const Messages& all = messages != nullptr ? *messages : kNone;
    const bool isOther = std::exchange(channel_, channel) != channel;
    const Messages& shown = rows_.Data();
    const auto known =
        isOther || shown.empty() ? all.rend() : std::find(all.rbegin(), all.rend(), shown.back());
    const auto isOwn = [](const Message& message) { return Utilities::IsSelf(message->SenderId); };
    const auto news = static_cast<std::size_t>(all.end() - known.base());
    if (!isOther && !goesToEnd && news == 0) return;
    if (isOther || goesToEnd || IsAtEnd() || std::any_of(known.base(), all.end(), isOwn)) {
        rows_.Fill(all);
        // One sees a single one arrive. Of many, one could read none on the way.
        rows_.List()->ScrollToRow(static_cast<int>(all.size()) - 1, !isOther && (goesToEnd || news == 1));
    } else if (shown.size() + news <= kMost) {
        Messages more = shown;
        more.insert(more.end(), known.base(), all.end());
        rows_.Fill(std::move(more));
    }
}

}  // namespace Quen

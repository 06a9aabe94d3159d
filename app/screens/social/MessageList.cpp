#include "app/screens/social/MessageList.h"

#include <algorithm>
#include <utility>

#include "app/ui/Utilities.h"
#include "framework/uikit/lists/Scroller.h"

namespace Quen {

void MessageList::Begin(const Kui::Ref<Kui::List>& list,
                        std::function<void(const ImChatMessage&, Kui::Component&)> show) {
    list_ = list;
    list_->SetVirtual();
    showing_ = list_->OnRender().Subscribe(
        [this, show = std::move(show)](int index, const Kui::Ref<Kui::Component>& row) {
            show(*shown_.at(static_cast<std::size_t>(index)), *row);
        });
}

void MessageList::Forget() {
    channel_.clear();
    shown_.clear();
    areWaiting_ = false;
    list_->SetCount(0);
}

bool MessageList::IsAtEnd() const {
    constexpr float kNearly = 90;
    return list_->Scrolling()->Range().Y - list_->Scrolling()->Goal().Y < kNearly;
}

void MessageList::Show(const std::string& channel, const Messages* messages, bool goesToEnd) {
    // So many messages are kept for a player who reads older ones. Further ones wait until the player scrolls
    // to the end.
    constexpr std::size_t kMostForReaders = 2 * ImvoSdkManager::MostMessages;
    static const Messages kNone;
    const Messages& all = messages != nullptr ? *messages : kNone;
    const bool isOther = std::exchange(channel_, channel) != channel;
    if (isOther) shown_.clear();
    const auto known = shown_.empty() ? all.rend() : std::find(all.rbegin(), all.rend(), shown_.back());
    const auto news = known.base();
    const auto count = static_cast<std::size_t>(all.end() - news);
    // What was missed while the player was cut off can come into the midst of the others.
    if (!isOther && !goesToEnd && count == 0 && shown_.size() >= all.size()) return;

    const auto isOwn = [](const auto& message) { return Utilities::IsSelf(message->SenderId); };
    const bool follows = isOther || goesToEnd || IsAtEnd() || std::any_of(news, all.end(), isOwn);
    areWaiting_ = !follows && shown_.size() + count > kMostForReaders;
    if (areWaiting_) return;
    if (follows)
        shown_ = all;
    else
        shown_.insert(shown_.end(), news, all.end());
    list_->SetCount(static_cast<int>(shown_.size()));
    // A single new message scrolls in visibly. Many would only flicker, so the list jumps.
    if (follows) list_->ScrollToRow(list_->Count() - 1, !isOther && (goesToEnd || count == 1));
}

}  // namespace Quen

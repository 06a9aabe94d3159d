#include "app/ui/tips/CommonFloatingItem.h"

#include <algorithm>
#include <utility>

#include "framework/uikit/nodes/Root.h"

namespace Quen {

void CommonFloatingItem::Constructed() {
    SetPivot({0.5f, 0.5f}, true);
    usualHeight_ = Size().Y;
}

void CommonFloatingItem::SetText(std::string text) {
    constexpr float kAround = 28;
    Label::SetText(std::move(text));
    SetSize({Size().X, std::max(usualHeight_, Child("title")->Size().Y + 2 * kAround)});
}

void CommonFloatingItem::Play(std::string content, OnComplete onComplete) {
    Kui::Tweens& tweens = Kui::Root::Current().Tweens();
    tweens.StopAll(*this);
    SetText(std::move(content));
    onComplete_ = std::move(onComplete);
    tweens.Call(kSeconds, [this] { End(); }).SetTarget(shared_from_this());
}

void CommonFloatingItem::End() {
    const auto self = Kui::Ref<Kui::Node>(shared_from_this()).As<CommonFloatingItem>();
    const OnComplete onComplete = onComplete_;
    Clear();
    if (onComplete) onComplete(self);
}

void CommonFloatingItem::Clear() {
    SetText("");
    onComplete_ = nullptr;
}

}  // namespace Quen

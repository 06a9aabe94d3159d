#include "app/ui/tips/CommonFloatingItem.h"

#include <utility>

#include "framework/uikit/nodes/Root.h"

namespace Quen {

void CommonFloatingItem::Play(std::string content, OnComplete onComplete) {
    Kui::Tweens& tweens = Kui::Root::Current().Tweens();
    tweens.StopAll(this);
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

#include "framework/uikit/nodes/Button.h"

#include <algorithm>
#include <utility>

#include "framework/uikit/nodes/Root.h"

namespace Kui {

void Button::SetSelected(bool isSelected) {
    if (isSelected == isSelected_ || IsDisposed()) return;
    isSelected_ = isSelected;
    ShowState();
}

void Button::SetEnabled(bool isEnabled) {
    if (isEnabled == isEnabled_ || IsDisposed()) return;
    isEnabled_ = isEnabled;
    SetTouchable(isEnabled);
    ShowState();
}

void Button::Click(bool showsPress) {
    if (IsDisposed()) return;
    if (showsPress) {
        isPressed_ = true;
        ShowState();
        const Ref<Node> self = shared_from_this();
        Kui::Root::Current().Tweens().Call(0.1, [this] { HearTouch(TouchPhase::Ended, {}); }).SetTarget(self);
    }
    HearClick();
    TellParentsOfClick();
    Raise(Events::Click);
}

void Button::HearTouch(TouchPhase phase, const Touch& touch) {
    // A finger that scrolls no longer presses the button.
    if (phase == TouchPhase::Moved && (!isPressed_ || !Stage() || Stage()->Touches().Clicks(touch.Finger)))
        return;
    isPressed_ = phase == TouchPhase::Began;
    ShowState();
}

void Button::HearClick() {
    if (mode_ == ButtonMode::Check) isSelected_ = !isSelected_;
    if (mode_ == ButtonMode::Choice) isSelected_ = true;
    ShowState();
    if (const auto parent = Parent()) parent->SelectPageOf(*this);
    if (mode_ != ButtonMode::Plain) Tell(Events::Changed);
}

void Button::Build(const NodePlan& plan) {
    Label::Build(plan);
    answersBack_ = plan.AnswersBack;
}

void Button::EnterStage(Kui::Root& root) {
    if (std::exchange(isPressed_, false)) ShowState();
    Label::EnterStage(root);
}

void Button::ShowState() {
    const auto controller = TryController("button");
    if (!controller) return;
    const auto& pages = controller->Pages();
    const auto find = [&](std::string_view page) {
        const auto found = std::ranges::find(pages, page);
        return found != pages.end() ? static_cast<int>(found - pages.begin()) : -1;
    };
    int page = -1;
    if (!isEnabled_) page = find("off");
    if (page < 0 && isPressed_) page = find("down");
    if (page < 0 && isSelected_) page = find("selected");
    controller->Select(std::max(page, 0));
}

}  // namespace Kui

#include "framework/uikit/nodes/Root.h"

#include <algorithm>
#include <utility>

#include "framework/uikit/events/RunningCall.h"

namespace Kui {

namespace {

Root* current = nullptr;

constexpr Vector2 DesignSize{1920, 1080};

}  // namespace

Root::Root(Fonts::Font& font) : fonts_(font), packages_(*this), touches_(*this), keys_(*this) {
    if (current) throw Varnis::InvalidOperationException("There is a root already.");
    current = this;
    stage_ = this;
    SetName("Root");
    SetScreen({.size = {1920, 1080}});
}

Root::~Root() {
    // Nodes that are held longer live on without a stage. They get no event about it.
    Forget(*this);
    current = nullptr;
}

void Root::Forget(Component& component) {
    component.stage_ = nullptr;
    for (const Ref<Node>& child : component.children_) {
        child->stage_ = nullptr;
        if (auto* const inner = dynamic_cast<Component*>(child.Get())) Forget(*inner);
    }
}

Root& Root::Current() {
    if (!current) throw Varnis::InvalidOperationException("There is no root of the interface.");
    return *current;
}

Root* Root::Find() noexcept {
    return current;
}

void Root::SetScreen(const ::Window::Screen& screen) {
    screenSize_ = {static_cast<float>(std::max(screen.size.X, 1)),
                   static_cast<float>(std::max(screen.size.Y, 1))};
    const float scale = std::min(screenSize_.X / DesignSize.X, screenSize_.Y / DesignSize.Y);
    const auto safe = screen.SafeArea();
    safeArea_ = {safe.x() / scale, static_cast<float>(screen.lostTop) / scale, safe.width() / scale,
                 safe.height() / scale};
    // In most frames the scale is the same, and nothing has to be drawn again.
    if (Scale() != Vector2(scale)) SetScale(Vector2(scale));
    SetSize(screenSize_ / scale);
}

void Root::KeepFullScreen(std::weak_ptr<Node> node) {
    ForgetEnded();
    fullScreen_.push_back(std::move(node));
}

// Nodes that were destroyed keep their memory as long as a weak pointer refers to them.
void Root::ForgetEnded() {
    std::erase_if(fullScreen_, [](const std::weak_ptr<Node>& weak) {
        const auto node = weak.lock();
        return !node || node->IsDisposed() || !node->isFullScreen_;
    });
}

void Root::HearResize(const Vector2& formerSize) {
    Component::HearResize(formerSize);
    ForgetEnded();
    for (const auto& weak : std::vector(fullScreen_))
        if (const auto node = weak.lock()) node->Resize(Size());
}

// ---- What arrives

void Root::Hear(const ::Window::Event& event) {
    const RunningCall call;
    const auto place = [&](const Vector2& pixel) { return pointer_ = {pixel.X, screenSize_.Y - pixel.Y}; };
    if (const auto* const finger = std::get_if<::Window::FingerChange>(&event)) {
        const Touch touch{finger->finger, place(finger->position)};
        switch (finger->phase) {
            case ::Window::FingerPhase::Began:
                return Begin(touch);
            case ::Window::FingerPhase::Ended:
                return touches_.End(touch);
            case ::Window::FingerPhase::Cancelled:
                return touches_.Cancel(touch.Finger);
            default:
                return touches_.Move(touch);
        }
    }
    if (const auto* const move = std::get_if<::Window::PointerMove>(&event))
        return touches_.Move({Touch::Mouse, place(move->position)});
    if (const auto* const wheel = std::get_if<::Window::WheelTurn>(&event)) {
        Ref<Node> node = NodeAt(pointer_);
        while (node && !node->HearWheel(wheel->notches)) node = node->Parent();
        return;
    }
    const auto* const key = std::get_if<::Window::KeyChange>(&event);
    if (key && key->key == ::Window::Key::MouseLeft)
        return key->isDown ? Begin({Touch::Mouse, pointer_}) : touches_.End({Touch::Mouse, pointer_});
    if (key && keys_.Hear(*key)) return;
    if (const auto* const change = std::get_if<::Window::FocusChange>(&event); change && !change->hasFocus)
        touches_.CancelAll();
    if (const Ref<Node> focus = Focus(); focus && focus->IsOnScreen()) focus->HearKeys(event);
}

// A touch of another node ends the editing of a text.
void Root::Begin(const Touch& touch) {
    keys_.HideRing();
    if (const Ref<Node> focus = Focus(); focus && focus->Caret() && NodeAt(touch.Place) != focus)
        SetFocus(nullptr);
    touches_.Begin(touch);
}

Ref<Node> Root::NodeAt(const Vector2& pixel) {
    Node* const hit = Hit(FromScreen(pixel));
    return hit ? Ref<Node>(hit->shared_from_this()) : nullptr;
}

bool Root::CanTouch(const Node& node) {
    Ref<Node> hit = NodeAt(node.ToScreen(node.Size() * 0.5f));
    while (hit && hit.Get() != &node) hit = hit->Parent();
    return static_cast<bool>(hit);
}

Ref<Node> Root::Focus() const {
    const auto node = focus_.lock();
    return node && !node->IsDisposed() ? Ref<Node>(node) : nullptr;
}

void Root::SetFocus(const Ref<Node>& node) {
    const Ref<Node> former = Focus();
    if (former == node) return;
    focus_ = node.Shared();
    if (former) {
        former->HearFocus(false);
        former->Tell(Events::FocusLost);
    }
    if (const Ref<Node> focus = Focus(); focus && focus == node) focus->HearFocus(true);
}

void Root::EndFocusIn(const Component& part) {
    keys_.ForgetIn(part);
    for (Ref<Node> node = Focus(); node; node = node->Parent())
        if (node.Get() == &part) return SetFocus(nullptr);
}

std::optional<Rectangle> Root::CaretOnScreen() const {
    const Ref<Node> focus = Focus();
    const auto caret = focus && focus->IsOnScreen() ? focus->Caret() : std::nullopt;
    return caret ? std::optional(focus->ToScreen()(*caret)) : std::nullopt;
}

void Root::SetClipboard(Kui::Clipboard* clipboard) noexcept {
    clipboard_ = clipboard ? clipboard : &ownClipboard_;
}

// ---- Frames

void Root::StepTransitions(double seconds) {
    // Transitions that begin meanwhile take their first step in the next frame.
    const std::size_t count = moving_.size();
    for (std::size_t i = 0; i < count; ++i) {
        const auto transition = moving_[i].lock();
        try {
            if (!transition || !transition->Step(seconds)) moving_[i].reset();
        } catch (...) {
            Log().Error("The end of the transition " + transition->Name() + " failed",
                        std::current_exception());
        }
    }
    std::erase_if(moving_, [](const auto& weak) { return weak.expired(); });
}

void Root::Step(double seconds, double realSeconds) {
    const RunningCall call;
    realSeconds_ += realSeconds;
    StepTransitions(seconds);
    tweens_.Step(seconds, realSeconds);
    std::erase_if(updated_, [](const auto& weak) { return weak.expired(); });
    for (std::size_t i = 0; i < updated_.size(); ++i)
        if (const auto component = updated_[i].lock(); component && component->IsOnScreen())
            component->Updating(seconds);
    touches_.WatchButtons();
    keys_.WatchFocus();
}

const Engine::Overlay& Root::Picture() {
    if (!std::exchange(isChanged_, false)) {
        canvas_.FollowObjects();
        return canvas_.Result();
    }
    canvas_.Begin(ToParent(), screenSize_);
    Draw(canvas_);
    keys_.DrawRing(canvas_);
    canvas_.End();
    // It takes a few frames to find out which letters are no longer shown and can give up their room.
    constexpr int MostRetries = 4;
    if (canvas_.LacksLetters() && retries_ < MostRetries) {
        ++retries_;
        isChanged_ = true;
    } else {
        retries_ = 0;
    }
    return canvas_.Result();
}

}  // namespace Kui

#include "framework/uikit/nodes/Window.h"

#include <utility>

namespace Kui {

void Window::SetContent(const Ref<Component>& content) {
    if (IsDisposed() || content == content_) return;
    SetCloseButton(nullptr);
    if (const Ref<Component> former = std::exchange(content_, content)) former->Dispose();
    if (!content) return;
    AddChild(content, 0);
    if (Size() == Vector2()) SetSize(content->Size());
    content->Follow(shared_from_this(), Relation::SameSize);
    SetCloseButton(content->CloseButton());
}

void Window::SetCloseButton(const Ref<Node>& button) {
    if (closeButton_) closeButton_->OnClick().Remove<&Window::Close>(this);
    closeButton_ = IsDisposed() ? nullptr : button;
    if (closeButton_) closeButton_->OnClick().Add<&Window::Close>(this);
}

void Window::Show() {
    if (!IsDisposed()) OnShown();
}

void Window::Hide() {
    if (!IsDisposed()) OnHide();
}

void Window::Disposing() {
    Component::Disposing();
    content_ = nullptr;
    closeButton_ = nullptr;
}

}  // namespace Kui

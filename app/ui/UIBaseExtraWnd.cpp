#include "app/ui/UIBaseExtraWnd.h"

namespace Quen {

Varnis::Task<> UIBaseExtraWnd::OnAwake() {
    co_await UIBaseWnd::OnAwake();
    // Windows call this behind waits of their own.
    if (IsDisposed()) co_return;
    InitComponents();
    RefreshFirstUI();
}

void UIBaseExtraWnd::Show() {
    UIBaseWnd::Show();
    BindButtonEvent();
    BindListenEvent();
    RefreshUI();
}

void UIBaseExtraWnd::Close() {
    const std::shared_ptr<Node> self = shared_from_this();
    UIBaseWnd::Close();
    ReleaseButtonEvent();
    ReleaseListenEvent();
}

void UIBaseExtraWnd::Disposing() {
    UIBaseWnd::Disposing();
    ReleaseButtonEvent();
    ReleaseListenEvent();
}

}  // namespace Quen

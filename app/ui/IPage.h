#pragma once

#include "app/ui/ScreenPart.h"

namespace Quen {

// A part of a window with a class of its own, such as a question or the content of a tab. It stands in a
// component of the window, and works in any window:
//
//     class BuyPage : public IPage {
//     public:
//         void Open(Goods goods) {
//             goods_ = std::move(goods);
//             Show();
//         }
//
//     protected:
//         void OnAwake() override {
//             OnTap("btn_ok", [this] { Hide(); });
//         }
//
//     private:
//         Goods goods_;
//     };
//
//     Page<BuyPage>("ShopBuyConfirmWnd").Open(goods);
//
// The closing button that the component's source names hides the page. The page is also hidden when the
// window closes.
class IPage : public ScreenPart, public Varnis::ListenerOwner {
public:
    const Kui::Ref<Kui::Component>& View() const override { return view_; }

    // Fills the page again if it is visible already.
    void Show();
    void Hide();

protected:
    virtual void OnHide() {}
    // The player has tapped the closing button. The window stays open.
    virtual void OnCloseButton() { Hide(); }
    UIBaseWnd& Wnd() const noexcept { return *window_; }

private:
    friend class ScreenPart;

    UIBaseWnd& OwnWindow() override { return *window_; }

    UIBaseWnd* window_ = nullptr;
    Kui::Ref<Kui::Component> view_;
};

}  // namespace Quen

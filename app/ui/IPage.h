#pragma once

#include "app/ui/ScreenPart.h"

namespace Quen {

// A part of a window with a class of its own, as a question or what belongs to a tab. It stands in a
// component of the window, and does not know whose it is:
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
// What its source names as its closing button hides it. It is hidden, too, when the window closes.
class IPage : public ScreenPart, public Varnis::ListenerOwner {
public:
    const Kui::Ref<Kui::Component>& View() const override { return view_; }

    // Also when it shows already: it is filled again.
    void Show();
    void Hide();

protected:
    virtual void OnHide() {}
    // It goes, the window stays.
    virtual void OnCloseButton() { Hide(); }
    UIBaseWnd& Wnd() const noexcept { return *window_; }

private:
    friend class ScreenPart;

    UIBaseWnd& OwnWindow() override { return *window_; }

    UIBaseWnd* window_ = nullptr;
    Kui::Ref<Kui::Component> view_;
};

}  // namespace Quen

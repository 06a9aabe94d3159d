#pragma once

#include <string>

#include "app/ui/UIBaseWnd.h"

namespace Quen {

template <class T = void>
class OldPage;

// A part of a window that lives in one of its components. Its window calls it.
template <>
class OldPage<void> {
public:
    virtual ~OldPage() = default;

    virtual void Init(const Kui::Ref<Kui::Component>& view, UIBaseWnd& wnd) = 0;
    virtual void Dispose() = 0;
    virtual void Update() {}
};

// Of a window of class T:
//
//     class StylePage : public OldPage<ShopWnd> {
//         void Init(const Kui::Ref<Kui::Component>& view, ShopWnd& wnd) override;
//         void SetActive(bool active) override;
//         void Dispose() override;
//     };
template <class T>
class OldPage : public OldPage<> {
public:
    // Null before Init.
    T* Wnd = nullptr;
    Kui::Ref<Kui::Component> View;

    virtual void Init(const Kui::Ref<Kui::Component>& view, T& wnd) {
        View = view;
        Wnd = &wnd;
    }
    void Init(const Kui::Ref<Kui::Component>& view, UIBaseWnd& wnd) final {
        // A window of another class is std::bad_cast.
        Init(view, dynamic_cast<T&>(wnd));
    }
    virtual void SetActive(bool active) = 0;
};

}  // namespace Quen

#pragma once

#include <any>
#include <string>
#include <vector>

#include "app/ui/UIBaseWnd.h"
#include "app/ui/content/GContent.h"

namespace Quen {

// A component of a window that opens and closes with a controller of that, called after it: "rankView.show",
// with page 1 for open. Whoever derives from it calls InitComponent in the constructor.
template <class T>
class UIChildView {
public:
    // `name` is a child of the content of the window, which has to outlive the view.
    UIChildView(T& wnd, std::string_view name)
        : Wnd(wnd), View(Varnis::MakeRef<GContent>(wnd.View()->template Child<Kui::Component>(name), true)) {}
    virtual ~UIChildView() = default;
    UIChildView(const UIChildView&) = delete;
    UIChildView& operator=(const UIChildView&) = delete;

    T& Wnd;
    const Varnis::Ref<GContent> View;

    virtual void InitComponent() {}
    virtual void OpenChildView(const std::vector<std::any>& /*data*/ = {}) {
        ControllerView(true);
        BindButtonEvent();
    }
    virtual void CloseChildView() {
        ControllerView(false);
        ReleaseButtonEvent();
    }
    virtual void DisposeChildView() {}
    virtual void BindButtonEvent() {}
    virtual void ReleaseButtonEvent() {}
    virtual void ControllerView(bool isShow) {
        const auto controller = Wnd.View()->TryController(View->root->Name() + ".show");
        if (controller) controller->Select(isShow ? 1 : 0);
    }
};

}  // namespace Quen

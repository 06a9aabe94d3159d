#pragma once

#include <string>

#include "framework/uikit/nodes/Button.h"

namespace Quen {

// What stands around a dialog: a title, a button that closes it, and none, one or two others.
class CommonDialogBg : public Kui::Label {
public:
    std::string Title() const { return Text(); }
    void SetTitle(std::string title) { SetText(std::move(title)); }

    // As many as its page says.
    Kui::Ref<Kui::Controller> ButtonCount() const { return Controller("buttonCount"); }
    Kui::Ref<Kui::Button> CloseDialogBtn() const { return Child<Kui::Button>("closeDialogBtn"); }
    Kui::Ref<Kui::Button> LeftButton() const { return Child<Kui::Button>("leftButton"); }
    Kui::Ref<Kui::Button> RightButton() const { return Child<Kui::Button>("rightButton"); }
    Kui::Ref<Kui::Button> MiddleButton() const { return Child<Kui::Button>("middleButton"); }
};

}  // namespace Quen

#pragma once

#include <string>

#include "framework/uikit/nodes/Button.h"

namespace Quen {

// The frame of a dialog: a title, a closing button, and up to two other buttons.
class CommonDialogBg : public Kui::Label {
public:
    std::string Title() const { return Text(); }
    void SetTitle(std::string title) { SetText(std::move(title)); }

    // Its page is the number of buttons.
    Kui::Ref<Kui::Controller> ButtonCount() const { return Controller("buttonCount"); }
    Kui::Ref<Kui::Button> CloseDialogBtn() const { return Child<Kui::Button>("closeDialogBtn"); }
    Kui::Ref<Kui::Button> LeftButton() const { return Child<Kui::Button>("leftButton"); }
    Kui::Ref<Kui::Button> RightButton() const { return Child<Kui::Button>("rightButton"); }
    Kui::Ref<Kui::Button> MiddleButton() const { return Child<Kui::Button>("middleButton"); }
};

}  // namespace Quen

#pragma once

#include "framework/uikit/nodes/Root.h"

namespace Quen {

// Something that lies over all windows, and is shown and hidden again.
class FloatingPiece : public Kui::Component {
public:
    void Show() {
        Kui::Root::Current().EndFocusIn(*this);
        SetVisible(true);
    }
    void Hide() { SetVisible(false); }
};

// Stops all touches before they reach a window.
class CommonGlobalMask : public FloatingPiece {};

}  // namespace Quen

#pragma once

#include "framework/uikit/nodes/Component.h"

namespace Quen {

// What lies over all windows, and is shown and hidden again.
class FloatingPiece : public Kui::Component {
public:
    void Show() { SetVisible(true); }
    void Hide() { SetVisible(false); }
};

// Keeps every finger away from the windows.
class CommonGlobalMask : public FloatingPiece {};

}  // namespace Quen

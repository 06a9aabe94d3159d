#pragma once

#include "app/ui/UIDefine.h"
#include "framework/uikit/nodes/Node.h"

namespace Quen {

// Buttons that open a window. Where players do not get to that window (UIDefine::Withheld), its buttons do
// not show, whoever makes them visible.
class Doors {
public:
    static void Lead(const Kui::Ref<Kui::Node>& button, UITag tag);
    static bool IsClosed(const Kui::Node& button);
};

}  // namespace Quen

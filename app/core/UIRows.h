#pragma once

#include <span>
#include <string_view>

#include "app/core/UITag.h"

namespace Quen {

// A line of the table of windows.
struct UIRow {
    UITag Tag;
    std::string_view Name;
    bool IsRegistered;
    UILayerTag Layer;
    std::string_view Class;     // empty for a package only
    std::string_view Requests;  // what the window requests when it opens; names with spaces between them
};

// All lines of app/windows.txt, in their order.
std::span<const UIRow> UIRows();

}  // namespace Quen

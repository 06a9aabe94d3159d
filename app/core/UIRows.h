#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "app/core/UILayerTag.h"

namespace Quen {

// Tells windows apart. Whoever names one includes UITag.h, which has them all.
enum class UITag : std::int32_t;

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

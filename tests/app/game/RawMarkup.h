#pragma once

#include <string>
#include <vector>

#include "framework/uikit/nodes/Component.h"
#include "framework/uikit/text/TextField.h"

namespace Quen {

// Finds texts that show the markup of a picture instead of the picture.
inline void AddRawMarkup(const Kui::Component& in, std::vector<std::string>& found) {
    for (const Kui::Ref<Kui::Node>& child : in.Children()) {
        if (const auto component = child.As<Kui::Component>()) AddRawMarkup(*component, found);
        const auto field = child.As<Kui::TextField>();
        const std::string text = field ? field->ShownText() : "";
        if (text.find("<img") != std::string::npos || text.find("ui://") != std::string::npos)
            found.push_back(child->Path() + " says: " + text);
    }
}

}  // namespace Quen

/*
 * Passes text, style and icon on to the children "title" and "icon", which are looked up anew on
 * each call; without the child, reading gives an empty string and setting has no effect.
 */
#include "framework/uikit/nodes/Label.h"

namespace Kui {

std::string Label::Text() const {
    const auto title = TryChild("title");
    return title ? title->Text() : std::string();
}

void Label::SetText(std::string text) {
    if (const auto title = TryChild("title")) title->SetText(std::move(text));
}

std::string Label::Icon() const {
    const auto icon = TryChild("icon");
    return icon ? icon->Icon() : std::string();
}

void Label::SetIcon(const std::string& address) {
    if (const auto icon = TryChild("icon")) icon->SetIcon(address);
}

std::string Label::Style() const {
    const auto title = TryChild("title");
    return title ? title->Style() : std::string();
}

void Label::SetStyle(const std::string& name) {
    if (const auto title = TryChild("title")) title->SetStyle(name);
}

}  // namespace Kui

/*
 * Keeps fonts by name and answers empty or unknown names with the usual one.
 */
#include "framework/uikit/text/FontList.h"

#include "framework/uikit/Basics.h"

namespace Kui {

void FontList::Add(const std::string& name, std::shared_ptr<Fonts::Font> font) {
    // Null fonts are left out, since Find dereferences what it finds.
    if (font) fonts_.emplace(name, std::move(font));
}

void FontList::MakeUsual(std::string_view name) {
    // The plain pointer stays valid because entries are never removed or replaced.
    if (const auto found = fonts_.find(name); found != fonts_.end())
        usual_ = found->second.get();
    else
        Log().Error("There is no font \"" + std::string(name) + "\"");
}

Fonts::Font& FontList::Find(std::string_view name) const {
    if (name.empty()) return *usual_;
    const auto found = fonts_.find(name);
    return found != fonts_.end() ? *found->second : *usual_;
}

}  // namespace Kui

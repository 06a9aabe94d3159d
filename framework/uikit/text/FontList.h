#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "platform/fonts/Font.h"

namespace Kui {

// The fonts that styles name. A style that names none gets the usual one.
//
//     root->FontList().Add("Rounded", asset->Font);
//     root->FontList().MakeUsual("Rounded");
class FontList {
public:
    // `font` has to outlive the list.
    explicit FontList(Fonts::Font& font) : usual_(&font) {}

    // If a name is added again, its first font stays.
    void Add(const std::string& name, std::shared_ptr<Fonts::Font> font);
    // Sets the usual font for texts that are set or resized from now on. An unknown name changes nothing,
    // with an error in the log.
    void MakeUsual(std::string_view name);

    Fonts::Font& Usual() const noexcept { return *usual_; }
    // Returns the usual font for an unknown name.
    Fonts::Font& Find(std::string_view name) const;

private:
    Fonts::Font* usual_;
    std::map<std::string, std::shared_ptr<Fonts::Font>, std::less<>> fonts_;
};

}  // namespace Kui

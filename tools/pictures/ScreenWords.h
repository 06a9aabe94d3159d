#pragma once

#include <algorithm>
#include <stdexcept>
#include <string>
#include <string_view>

#include "platform/window/Screen.h"

namespace Pictures {

// What words of the command line say about the screen: "english", "screen=2400x1080", "notch=90".
struct ScreenWords {
    bool IsEnglish = false;
    bool HasSize = false;
    Window::Screen Screen{.size = {1920, 1080}};

    // False for a word that is not about the screen. Raises std::invalid_argument if a number is expected and
    // missing.
    bool Take(std::string_view word) {
        if (word == "english") {
            IsEnglish = true;
        } else if (word.starts_with("screen=")) {
            const std::string_view size = word.substr(word.find('=') + 1);
            const std::size_t cross = std::min(size.find('x'), size.size() - 1);
            HasSize = true;
            Screen.size = {Number(size.substr(0, cross)), Number(size.substr(cross + 1))};
        } else if (word.starts_with("notch=")) {
            Screen.lostLeft = Number(word.substr(word.find('=') + 1));
        } else {
            return false;
        }
        return true;
    }

private:
    static int Number(std::string_view text) { return std::stoi(std::string(text)); }
};

}  // namespace Pictures

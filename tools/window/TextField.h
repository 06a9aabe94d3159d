#pragma once

#include <string>
#include <vector>

#include "platform/window/IWindow.h"

// A line of text that grows and shrinks at its end.
class TextField {
public:
    void Read(const std::vector<Window::Event>& arrived, Window::IWindow& window);

    const std::string& Text() const noexcept { return text_; }
    const Window::TextUnfinished& Unfinished() const noexcept { return unfinished_; }

private:
    void Press(const Window::KeyChange& key, Window::IWindow& window);

    std::string text_;
    Window::TextUnfinished unfinished_;
    bool isControlHeld_ = false;
};

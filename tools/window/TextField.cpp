/*
 * Builds up a line of text from the events of a frame, in the order in which they arrived.
 * Finished text is appended, unfinished text replaces what was there before, and keys edit or use
 * the clipboard.
 */
#include "tools/window/TextField.h"

using Window::Key;

void TextField::Read(const std::vector<Window::Event>& arrived, Window::IWindow& window) {
    for (const Window::Event& event : arrived) {
        if (const auto* const typed = std::get_if<Window::TextTyped>(&event)) {
            text_ += typed->text;
        } else if (const auto* const unfinished = std::get_if<Window::TextUnfinished>(&event)) {
            unfinished_ = *unfinished;
        } else if (const auto* const key = std::get_if<Window::KeyChange>(&event)) {
            Press(*key, window);
        } else if (std::holds_alternative<Window::FocusChange>(event)) {
            // The release of the key may go to another window, so it no longer counts as held.
            isControlHeld_ = false;
        }
    }
    if (!window.IsTyping()) unfinished_ = {};
}

void TextField::Press(const Window::KeyChange& key, Window::IWindow& window) {
    // Followed even while nobody types, so that the state is right once typing begins.
    if (key.key == Key::LeftControl || key.key == Key::RightControl) isControlHeld_ = key.isDown;
    if (!key.isDown || !window.IsTyping()) return;
    if (isControlHeld_ && key.label == Key::C) window.SetClipboard(text_);
    if (isControlHeld_ && key.label == Key::V) text_ += window.Clipboard();
    // In UTF-8, bytes of the form 10xxxxxx continue a character: for "é", C3 A9, the loop removes
    // A9 and the last step C3.
    if (key.key == Key::Backspace && !text_.empty()) {
        // A character may have several bytes.
        while (text_.size() > 1 && (static_cast<unsigned char>(text_.back()) & 0xC0) == 0x80)
            text_.pop_back();
        text_.pop_back();
    }
}

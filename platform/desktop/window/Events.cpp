/*
 * Translates SDL events into the game's own events and appends them to a list that the caller
 * owns. ReadEvent picks a case by the type of the event; small helpers turn scancodes and mouse
 * buttons into keys, and PictureFit turns places in the window into places in the picture. Nothing
 * is kept between calls. The key conversions are plain arithmetic, so they hold only while Key
 * lists its keys in SDL's order.
 */
#include "platform/desktop/window/Events.h"

#include <string_view>

namespace Desktop {

using Varnis::Geometry::Vector2;
using Window::FingerPhase;
using Window::Key;

namespace {

// Checks no range; the callers test `number` first.
Key KeyFrom(Key first, int number) {
    return static_cast<Key>(static_cast<int>(first) + number);
}

Key KeyOf(SDL_Scancode code) {
    // SDL_SCANCODE_C is 2 after SDL_SCANCODE_A, so it becomes Key::A + 2.
    if (code >= SDL_SCANCODE_A && code <= SDL_SCANCODE_APPLICATION)
        return KeyFrom(Key::A, code - SDL_SCANCODE_A);
    // Other scancodes lie between the application key and the modifiers, so the modifiers count
    // from a base of their own.
    if (code >= SDL_SCANCODE_LCTRL && code <= SDL_SCANCODE_RGUI) {
        return KeyFrom(Key::LeftControl, code - SDL_SCANCODE_LCTRL);
    }
    // The "back" button of a phone.
    if (code == SDL_SCANCODE_AC_BACK) return Key::Escape;
    return Key::None;
}
// Compares the two ends only: a key added or removed between them stops the build, but the order
// within is up to whoever edits Key.
static_assert(static_cast<int>(Key::Menu) - static_cast<int>(Key::A) ==
              SDL_SCANCODE_APPLICATION - SDL_SCANCODE_A);

Window::KeyChange Read(const SDL_KeyboardEvent& event) {
    const Key key = KeyOf(event.keysym.scancode);
    const SDL_Keycode label = event.keysym.sym;
    // `key` follows the place on the keyboard, `label` the letter printed there. On a French
    // keyboard the key at the place of Q prints A: `key` is Key::A + 16 and `label` is Key::A.
    // Without a Latin letter, both are the same.
    return {.key = key,
            .isDown = event.state == SDL_PRESSED,
            .isRepeat = event.repeat != 0,
            .label = label >= SDLK_a && label <= SDLK_z ? KeyFrom(Key::A, label - SDLK_a) : key};
}

Key KeyOfMouse(Uint8 button) {
    const bool isKnown = button >= SDL_BUTTON_LEFT && button <= SDL_BUTTON_X2;
    return isKnown ? KeyFrom(Key::MouseLeft, button - SDL_BUTTON_LEFT) : Key::None;
}

// The mouse position names a unit of the window; its middle is the place.
Vector2 Middle(int x, int y) {
    return {static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
}

Window::FingerChange Read(const SDL_TouchFingerEvent& event, FingerPhase phase, const PictureFit& fit) {
    // SDL gives fingers as fractions of the window, so 0.5 in a window 1280 units wide is 640, the
    // same measure as for the mouse.
    return {.finger = event.fingerId,
            .phase = phase,
            .position = fit.ToPicture(Vector2(event.x, event.y) * Vector2(fit.units))};
}

// Splits a text at the caret, which the system counts in characters, not bytes.
Window::TextUnfinished Unfinished(std::string_view text, int caret) {
    // In UTF-8, the bytes after the first of a character have the form 10xxxxxx.
    const auto isInside = [&](std::size_t byte) {
        return (static_cast<unsigned char>(text[byte]) & 0xC0) == 0x80;
    };
    std::size_t byte = 0;
    // Each round steps over one whole character. With "née" and a caret of 2, `byte` goes to 1 and
    // then to 3, as "é" has two bytes. A caret beyond the end stops at the end.
    for (; caret > 0 && byte < text.size(); --caret) {
        do ++byte;
        while (byte < text.size() && isInside(byte));
    }
    return {std::string(text.substr(0, byte)), std::string(text.substr(byte))};
}

}  // namespace

void ReadEvent(const SDL_Event& event, const PictureFit& fit, std::vector<Window::Event>& arrived) {
    switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            arrived.push_back(Read(event.key));
            break;
        case SDL_MOUSEMOTION:
            arrived.push_back(
                Window::PointerMove{.position = fit.ToPicture(Middle(event.motion.x, event.motion.y)),
                                    .moved = fit.WayToPicture({static_cast<float>(event.motion.xrel),
                                                               static_cast<float>(event.motion.yrel)})});
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            // A click can come without a move before it, as the one that gives the window its focus.
            arrived.push_back(Window::PointerMove{
                .position = fit.ToPicture(Middle(event.button.x, event.button.y)), .moved = {}});
            // Comes after the move, so that the click is heard at its own place.
            arrived.push_back(Window::KeyChange{.key = KeyOfMouse(event.button.button),
                                                .isDown = event.button.state == SDL_PRESSED});
            break;
        case SDL_MOUSEWHEEL:
            arrived.push_back(Window::WheelTurn{{event.wheel.preciseX, event.wheel.preciseY}});
            break;
        case SDL_FINGERDOWN:
            arrived.push_back(Read(event.tfinger, FingerPhase::Began, fit));
            break;
        case SDL_FINGERMOTION:
            arrived.push_back(Read(event.tfinger, FingerPhase::Moved, fit));
            break;
        case SDL_FINGERUP:
            arrived.push_back(Read(event.tfinger, FingerPhase::Ended, fit));
            break;
        case SDL_TEXTINPUT:
            arrived.push_back(Window::TextTyped{event.text.text});
            break;
        case SDL_TEXTEDITING:
            arrived.push_back(Unfinished(event.edit.text, event.edit.start));
            break;
        case SDL_TEXTEDITING_EXT:
            arrived.push_back(Unfinished(event.editExt.text, event.editExt.start));
            // The receiver owns the text of this event. Unfinished has copied both halves, so it
            // can go now, but the same event must not be read twice.
            SDL_free(event.editExt.text);
            break;
        case SDL_QUIT:
            arrived.push_back(Window::CloseWish());
            break;
        case SDL_APP_LOWMEMORY:
            arrived.push_back(Window::MemoryShortage());
            break;
        default:
            break;
    }
}

// The reverse of KeyOf, also without a check of the range: Key::LeftControl + 1 gives
// SDL_SCANCODE_LCTRL + 1, the left Shift.
SDL_Scancode CodeOf(Key key) {
    const bool isModifier = key >= Key::LeftControl;
    const int first = isModifier ? SDL_SCANCODE_LCTRL : SDL_SCANCODE_A;
    return static_cast<SDL_Scancode>(first + static_cast<int>(key) -
                                     static_cast<int>(isModifier ? Key::LeftControl : Key::A));
}

Window::PointerMove RestingPointer(const PictureFit& fit) {
    int x = 0, y = 0;
    SDL_GetMouseState(&x, &y);
    return {.position = fit.ToPicture(Middle(x, y)), .moved = {}};
}

}  // namespace Desktop

#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace Window {

// The keys of a keyboard stand in the order of their USB numbers, on which the conversion of system events
// relies.
#define WINDOW_KEYS                                                                                       \
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z, Digit1, Digit2, Digit3, \
        Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, Digit0, Return, Escape, Backspace, Tab, Space,    \
        Minus, Equals, LeftBracket, RightBracket, Backslash, NumberSign, Semicolon, Apostrophe, Grave,    \
        Comma, Period, Slash, CapsLock, F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, PrintScreen,   \
        ScrollLock, Pause, Insert, Home, PageUp, Delete, End, PageDown, Right, Left, Down, Up, NumLock,   \
        KeypadDivide, KeypadMultiply, KeypadMinus, KeypadPlus, KeypadEnter, Keypad1, Keypad2, Keypad3,    \
        Keypad4, Keypad5, Keypad6, Keypad7, Keypad8, Keypad9, Keypad0, KeypadPeriod, Angle, Menu,         \
        LeftControl, LeftShift, LeftAlt, LeftSystem, RightControl, RightShift, RightAlt, RightSystem,     \
        MouseLeft, MouseMiddle, MouseRight, MouseBack, MouseForward, GameSouth, GameEast, GameWest,       \
        GameNorth, GameBack, GameGuide, GameStart, GameLeftStick, GameRightStick, GameLeftShoulder,       \
        GameRightShoulder, GameUp, GameDown, GameLeft, GameRight, GameLeftTrigger, GameRightTrigger

// Everything that can be pressed and released: the keys of a keyboard, "Mouse..." and, on a game pad,
// "Game...". "Keypad..." is the block of numbers on a keyboard. A key is named after its place on an American
// keyboard, so that W, A, S and D lie together on every layout.
enum class Key : std::uint8_t { None, WINDOW_KEYS, Count };

inline constexpr std::size_t KeyCount = static_cast<std::size_t>(Key::Count);

constexpr bool IsOfKeyboard(Key key) noexcept {
    return key < Key::MouseLeft;
}

// The name from the list above, such as "LeftShift". "None" for a number that is no key.
std::string_view NameOf(Key key) noexcept;

}  // namespace Window

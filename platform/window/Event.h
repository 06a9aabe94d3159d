#pragma once

#include <cstdint>
#include <string>
#include <variant>

#include "base/geometry/Vector2.h"
#include "platform/window/Key.h"

// The events that a window gets. Positions are in pixels of its picture, from the bottom left.
namespace Window {

struct KeyChange {
    Key key = Key::None;
    bool isDown = false;
    // True when the key is still held down and the keyboard repeats it, instead of a new press.
    bool isRepeat = false;
    // What is printed on the key, for shortcuts such as Ctrl+C; the same as `key` when that is no Latin
    // letter.
    Key label = key;
};

// The mouse has moved. A real window also sends one before each change of a mouse button, so that the button
// acts at the right place.
struct PointerMove {
    Varnis::Geometry::Vector2 position;
    Varnis::Geometry::Vector2 moved;
};

// The mouse wheel has turned. In notches: X to the right, Y away from the player.
struct WheelTurn {
    Varnis::Geometry::Vector2 notches;
};

enum class FingerPhase { Began, Moved, Resting, Ended, Cancelled };

// `Resting` never arrives from a window: Input reports it for a finger that has not moved in a frame.
struct FingerChange {
    std::int64_t finger = 0;
    FingerPhase phase = FingerPhase::Began;
    Varnis::Geometry::Vector2 position;
};

enum class Stick { Left, Right };

// A stick of a game pad has moved. Each axis goes from -1 to 1, to the right and up. A released stick may
// rest a little beside 0.
struct StickMove {
    Stick stick = Stick::Left;
    Varnis::Geometry::Vector2 position;
};

struct TextTyped {
    std::string text;
};

// Text that an input method has not finished yet. It is shown at the caret of the text field and is no part
// of the field's text. Each event replaces the last one; both parts are empty when nothing is left.
struct TextUnfinished {
    std::string beforeCaret;
    std::string afterCaret;
};

// The window has gained or lost the focus. Releases of keys and fingers do not arrive without the focus, so
// code that remembers what is held must forget it when the focus is lost.
struct FocusChange {
    bool hasFocus = false;
};

// The player wants to close the window.
struct CloseWish {};

// The machine runs out of memory and may soon end programs, beginning with the largest.
struct MemoryShortage {};

using Event = std::variant<KeyChange, PointerMove, WheelTurn, FingerChange, StickMove, TextTyped,
                           TextUnfinished, FocusChange, CloseWish, MemoryShortage>;

}  // namespace Window

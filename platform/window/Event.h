#pragma once

#include <cstdint>
#include <string>
#include <variant>

#include "base/geometry/Vector2.h"
#include "platform/window/Key.h"

// What arrives in a window. Positions are in pixels of its picture, from the bottom left.
namespace Window {

struct KeyChange {
    Key key = Key::None;
    bool isDown = false;
    // A held key types on. It did not go down again.
    bool isRepeat = false;
    // What is printed on it, for shortcuts such as Ctrl+C; the same as `key` when that is no Latin letter.
    Key label = key;
};

// By the mouse. It comes before a button that is pressed in another place.
struct PointerMove {
    Varnis::Geometry::Vector2 position;
    Varnis::Geometry::Vector2 moved;
};

// In notches, to the right and away from the player.
struct WheelTurn {
    Varnis::Geometry::Vector2 notches;
};

enum class FingerPhase { Began, Moved, Resting, Ended, Cancelled };

// Nothing arrives of a finger that rests.
struct FingerChange {
    std::int64_t finger = 0;
    FingerPhase phase = FingerPhase::Began;
    Varnis::Geometry::Vector2 position;
};

enum class Stick { Left, Right };

// Of a game pad: from -1 to 1, to the right and up. A released stick rests a little beside 0.
struct StickMove {
    Stick stick = Stick::Left;
    Varnis::Geometry::Vector2 position;
};

struct TextTyped {
    std::string text;
};

// What an input method is still working on; it stands at the caret of the text field and is no part of its
// text. Each one takes the place of the last. Both parts are empty when nothing is left.
struct TextUnfinished {
    std::string beforeCaret;
    std::string afterCaret;
};

// Whoever keeps what is held lets go of it when the focus is lost: what happens elsewhere does not arrive.
struct FocusChange {
    bool hasFocus = false;
};

// The player wants to close the window.
struct CloseWish {};

// The machine is about to end programs, beginning with those that hold the most.
struct MemoryShortage {};

using Event = std::variant<KeyChange, PointerMove, WheelTurn, FingerChange, StickMove, TextTyped,
                           TextUnfinished, FocusChange, CloseWish, MemoryShortage>;

}  // namespace Window

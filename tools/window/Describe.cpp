/*
 * Turns window events into short lines for people to read, one overload for each kind of event,
 * chosen by std::visit. An empty line means that the event is not worth showing, and callers have
 * to check for it.
 */
#include "tools/window/Describe.h"

#include <cmath>

using Window::FingerPhase;

namespace {

// std::visit needs a match for every alternative of the event, so a new kind of event does not
// compile until it has an overload here.
struct Describer {
    std::string operator()(const Window::KeyChange& change) const {
        std::string line(NameOf(change.key));
        // The label appears only where it differs: a key named Q with the label A gives "Q (A)
        // down".
        if (change.label != change.key) line += " (" + std::string(NameOf(change.label)) + ")";
        // Repeats are tested first, so they never read as a fresh press.
        return line + (change.isRepeat ? " again" : change.isDown ? " down" : " up");
    }
    std::string operator()(const Window::WheelTurn& turn) const {
        // Rounds to whole notches: 0.4 shows as 0, and a turn the other way as a negative number.
        return "Wheel " + std::to_string(std::lround(turn.notches.Y)) + " up, " +
               std::to_string(std::lround(turn.notches.X)) + " right";
    }
    std::string operator()(const Window::FingerChange& change) const {
        if (change.phase == FingerPhase::Moved) return "";
        return "Finger " + std::to_string(change.finger) + " " + NameOf(change.phase);
    }
    std::string operator()(const Window::TextTyped& typed) const { return "Text: " + typed.text; }
    std::string operator()(const Window::TextUnfinished& text) const {
        return "Unfinished: " + text.beforeCaret + "|" + text.afterCaret;
    }
    std::string operator()(const Window::FocusChange& change) const {
        return change.hasFocus ? "Focus came" : "Focus lost";
    }
    std::string operator()(const Window::CloseWish&) const { return "Close"; }
    std::string operator()(const Window::MemoryShortage&) const { return "Memory runs low"; }
    std::string operator()(const Window::PointerMove&) const { return ""; }
    std::string operator()(const Window::StickMove&) const { return ""; }
};

}  // namespace

std::string Describe(const Window::Event& event) {
    return std::visit(Describer(), event);
}

std::string NameOf(FingerPhase phase) {
    switch (phase) {
        case FingerPhase::Began:
            return "began";
        case FingerPhase::Moved:
            return "moved";
        case FingerPhase::Resting:
            return "rests";
        case FingerPhase::Ended:
            return "ended";
        case FingerPhase::Cancelled:
            return "cancelled";
    }
    // Reached only by a value outside the enumeration.
    return "";
}

/*
 * Collects the events of a frame into state that can be asked by key, by button name or by axis
 * name. BeginFrame clears what belongs to the last frame, then sends each event to the Apply for
 * its type, in the order of arrival. Keys and fingers go on to buttons_ and fingers_, which have
 * begun their own frame before that. Stick positions are kept between frames, since they last
 * until the next StickMove or the loss of focus.
 */
#include "platform/engine/input/Input.h"

#include <algorithm>
#include <array>
#include <span>
#include <stdexcept>
#include <string>
#include <utility>
#include <variant>

namespace Engine {

using Varnis::Geometry::Vector2;
using Window::Key;

namespace {

constexpr float kMousePerPixel = 0.1f;
// A stick that is pushed all the way counts as a mouse that moves this many pixels a second.
constexpr float kStickPixels = 1200;
// Smaller positions of a stick count as 0, since released sticks do not rest exactly in the middle.
constexpr float kStickRest = 0.2f;

constexpr std::array kLeft = {Key::A, Key::Left, Key::GameLeft};
constexpr std::array kRight = {Key::D, Key::Right, Key::GameRight};
constexpr std::array kBack = {Key::S, Key::Down, Key::GameDown};
constexpr std::array kForward = {Key::W, Key::Up, Key::GameUp};
constexpr std::array kJump = {Key::Space, Key::GameSouth};
constexpr std::array kSkill = {Key::E, Key::MouseLeft, Key::GameWest};

// Keys of the mouse and the game pad are never held back by typing.
bool IsForText(Key key) {
    return Window::IsOfKeyboard(key) && !(key >= Key::F1 && key <= Key::F12);
}

std::span<const Key> KeysOf(std::string_view button) {
    if (button == "Jump") return kJump;
    if (button == "Skill_0") return kSkill;
    throw std::invalid_argument("There is no button " + std::string(button));
}

// Keeps the direction but stretches the lengths from kStickRest to 1 over 0 to 1, so that the
// value does not jump at the border of the rest zone. A length of 0.6 becomes (0.6 - 0.2) / 0.8 =
// 0.5.
Vector2 WithoutRest(const Vector2& stick) {
    const float length = stick.Length();
    if (length <= kStickRest) return {};
    return stick * (std::min((length - kStickRest) / (1 - kStickRest), 1.0f) / length);
}

}  // namespace

void Input::BeginFrame(std::vector<Window::Event> arrived, bool isTyping, double seconds) {
    buttons_.BeginFrame();
    fingers_.BeginFrame();
    mouse_ = {};
    wheel_ = 0;
    isTyping_ = isTyping;
    arrived_ = std::move(arrived);
    for (const Window::Event& event : arrived_) {
        std::visit([this](const auto& change) { Apply(change); }, event);
    }
    // Added once a frame from the last position of the stick, since a stick held still need not
    // send events. Pushed all the way for 0.02 seconds, it counts as 24 pixels.
    mouse_ = mouse_ + rightStick_ * (kStickPixels * static_cast<float>(seconds));
}

void Input::Apply(const Window::KeyChange& change) {
    // Releases pass even while text is typed, so that a key held since before the typing does not
    // stay held.
    if (!change.isDown) {
        buttons_.Release(change.key);
    } else if (!change.isRepeat && !(isTyping_ && IsForText(change.key))) {
        buttons_.Press(change.key);
    }
}

void Input::Apply(const Window::PointerMove& move) {
    pointer_ = move.position;
    mouse_ = mouse_ + move.moved;
}

void Input::Apply(const Window::WheelTurn& turn) {
    wheel_ += turn.notches.Y;
}

void Input::Apply(const Window::FingerChange& change) {
    // Asked before fingers_ learns of the change. Fingers lifted in this frame are still listed,
    // so a finger that comes down in the same frame does not take over the pointer.
    if (change.phase == Window::FingerPhase::Began && fingers_.All().empty()) pointingFinger_ = change.finger;
    if (change.finger == pointingFinger_) pointer_ = change.position;
    fingers_.Apply(change);
}

void Input::Apply(const Window::StickMove& move) {
    (move.stick == Window::Stick::Left ? leftStick_ : rightStick_) = WithoutRest(move.position);
}

void Input::Apply(const Window::FocusChange& change) {
    if (change.hasFocus) return;
    buttons_.ReleaseAll();
    fingers_.CancelAll();
    leftStick_ = {};
    rightStick_ = {};
}

float Input::Axis(std::string_view name) const {
    const auto between = [this](std::span<const Key> negative, std::span<const Key> positive, float stick) {
        const auto isHeld = [this](Key key) { return buttons_.IsHeld(key); };
        // Opposite keys cancel each other, and several keys for one direction count once. The left
        // key with the stick at 0.5 gives -0.5.
        const int keys = std::ranges::any_of(positive, isHeld) - std::ranges::any_of(negative, isHeld);
        return std::clamp(static_cast<float>(keys) + stick, -1.0f, 1.0f);
    };
    if (name == "Horizontal") return between(kLeft, kRight, leftStick_.X);
    if (name == "Vertical") return between(kBack, kForward, leftStick_.Y);
    if (name == "Mouse X") return mouse_.X * kMousePerPixel;
    if (name == "Mouse Y") return mouse_.Y * kMousePerPixel;
    if (name == "Mouse ScrollWheel") return wheel_;
    throw std::invalid_argument("There is no axis " + std::string(name));
}

bool Input::IsHeld(std::string_view button) const {
    return std::ranges::any_of(KeysOf(button), [this](Key key) { return IsHeld(key); });
}

bool Input::WentDown(std::string_view button) const {
    return std::ranges::any_of(KeysOf(button), [this](Key key) { return WentDown(key); });
}

// With two keys of a button held, letting go of one already counts as up, while IsHeld stays true
// for the other.
bool Input::WentUp(std::string_view button) const {
    return std::ranges::any_of(KeysOf(button), [this](Key key) { return WentUp(key); });
}

}  // namespace Engine

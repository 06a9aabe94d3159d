/*
 * Turns the input of the window into the events of a GUI canvas and gives what the GUI paints to
 * the application's painter. In the update phase Step reports a new size, sends each arrived event
 * to the Hear overload for its type and then raises Update. In the late update phase Show collects
 * what the Paint handlers draw and sets it as the overlay. The pointer's place, the held buttons
 * and the followed finger last from one event to the next, so events have to be heard in their
 * order.
 */
#include "framework/engine/canvas/EngineCanvas.h"

#include <utility>

#include "framework/core/util/Utf16.h"

namespace Varnis::Engine3D::Canvas {

using GUI::SceneGraph::KeyboardArgs;
using GUI::SceneGraph::Keys;
using ::Window::Key;

namespace {

// Mouse buttons arrive as key changes. Hear looks here before it asks CodeOf, so they raise mouse
// events and no key events.
constexpr std::pair<Key, GUI::Display::MouseButtons> Buttons[] = {
    {Key::MouseLeft, GUI::Display::MouseButtons::Left},
    {Key::MouseRight, GUI::Display::MouseButtons::Right},
    {Key::MouseMiddle, GUI::Display::MouseButtons::Middle},
    {Key::MouseBack, GUI::Display::MouseButtons::XButton1},
    {Key::MouseForward, GUI::Display::MouseButtons::XButton2}};

// Rows of keys that have the same order in both enumerations.
constexpr struct {
    // Both ends belong to the row, and `Code` is the code of `First`.
    Key First, Last;
    Keys Code;
} Rows[] = {{Key::A, Key::Z, Keys::A},
            {Key::Digit1, Key::Digit9, Keys::D1},
            {Key::F1, Key::F12, Keys::F1},
            {Key::Keypad1, Key::Keypad9, Keys::NumPad1}};

constexpr std::pair<Key, Keys> Others[] = {{Key::Digit0, Keys::D0},
                                           {Key::Return, Keys::Return},
                                           {Key::Escape, Keys::Escape},
                                           {Key::Backspace, Keys::Back},
                                           {Key::Tab, Keys::Tab},
                                           {Key::Space, Keys::Space},
                                           {Key::Minus, Keys::OemMinus},
                                           {Key::Equals, Keys::Oemplus},
                                           {Key::LeftBracket, Keys::OemOpenBrackets},
                                           {Key::RightBracket, Keys::OemCloseBrackets},
                                           {Key::Backslash, Keys::OemPipe},
                                           {Key::Semicolon, Keys::OemSemicolon},
                                           {Key::Apostrophe, Keys::OemQuotes},
                                           {Key::Grave, Keys::Oemtilde},
                                           {Key::Comma, Keys::Oemcomma},
                                           {Key::Period, Keys::OemPeriod},
                                           {Key::Slash, Keys::OemQuestion},
                                           {Key::Angle, Keys::OemBackslash},
                                           {Key::CapsLock, Keys::CapsLock},
                                           {Key::PrintScreen, Keys::PrintScreen},
                                           {Key::ScrollLock, Keys::Scroll},
                                           {Key::Pause, Keys::Pause},
                                           {Key::Insert, Keys::Insert},
                                           {Key::Home, Keys::Home},
                                           {Key::PageUp, Keys::PageUp},
                                           {Key::Delete, Keys::Delete},
                                           {Key::End, Keys::End},
                                           {Key::PageDown, Keys::PageDown},
                                           {Key::Right, Keys::Right},
                                           {Key::Left, Keys::Left},
                                           {Key::Down, Keys::Down},
                                           {Key::Up, Keys::Up},
                                           {Key::NumLock, Keys::NumLock},
                                           {Key::KeypadDivide, Keys::Divide},
                                           {Key::KeypadMultiply, Keys::Multiply},
                                           {Key::KeypadMinus, Keys::Subtract},
                                           {Key::KeypadPlus, Keys::Add},
                                           {Key::KeypadEnter, Keys::Enter},
                                           {Key::Keypad0, Keys::NumPad0},
                                           {Key::KeypadPeriod, Keys::Decimal},
                                           {Key::Menu, Keys::Apps},
                                           {Key::LeftControl, Keys::LControlKey},
                                           {Key::LeftShift, Keys::LShiftKey},
                                           {Key::LeftAlt, Keys::LMenu},
                                           {Key::LeftSystem, Keys::LWin},
                                           {Key::RightControl, Keys::RControlKey},
                                           {Key::RightShift, Keys::RShiftKey},
                                           {Key::RightAlt, Keys::RMenu},
                                           {Key::RightSystem, Keys::RWin}};

// Within a row the distance from the first key is added to the first code: Key::C lies 2 after
// Key::A and becomes Keys::A + 2, which is Keys::C. Keys outside the rows are searched one by one,
// and a key found nowhere gives Keys::None, for which Hear raises nothing.
Keys CodeOf(Key key) {
    for (const auto& row : Rows)
        if (row.First <= key && key <= row.Last)
            return static_cast<Keys>(static_cast<int>(row.Code) + static_cast<int>(key) -
                                     static_cast<int>(row.First));
    for (const auto& [other, code] : Others)
        if (other == key) return code;
    return Keys::None;
}

}  // namespace

// Both subscriptions capture `this`, so the canvas must stay at its address while they live. The
// size is taken at once, so the first Step raises Resize only if the screen has changed since
// then.
EngineCanvas::EngineCanvas(Engine::Application& application)
    : application_(application),
      update_(application.Loop().On(Engine::Phase::Update, [this] { Step(); })),
      draw_(application.Loop().On(Engine::Phase::LateUpdate, [this] { Show(); })),
      size_(application.ScreenSize()) {}

EngineCanvas::~EngineCanvas() {
    // The painter was given the address of a picture inside graphics_, so it has to let go of it
    // before graphics_ is taken down. There may be no painter.
    if (Engine::IPainter* const painter = application_.Painter()) painter->SetOverlay(nullptr);
    graphics_.Dispose();
}

void EngineCanvas::Invoke(std::function<void()> action) {
    application_.Loop().MainThread()->Post(std::move(action));
}

void EngineCanvas::Step() {
    // The exchange stores the new size while the old one is compared, so a change from 800 x 600
    // to 1024 x 768 raises Resize once and not in every later frame.
    if (const Geometry::Vector2 size = Size(); size != std::exchange(size_, size)) Resize(*this, size);
    // Event types without a Hear of their own go to the generic overload, which ignores them.
    for (const ::Window::Event& event : application_.Input().Arrived())
        std::visit([this](const auto& one) { Hear(one); }, event);
    // Update comes after the input, so its handlers see the pointer and buttons as they are in
    // this frame.
    Update(*this);
}

void EngineCanvas::Show() {
    // Begin throws the former picture away, so the Paint handlers have to draw everything again in
    // each frame.
    graphics_.Begin();
    Paint(*this, graphics_);
    graphics_.End();
    if (Engine::IPainter* const painter = application_.Painter()) painter->SetOverlay(&graphics_.Result());
}

// ---- What arrives

void EngineCanvas::MovePointer(const Geometry::Vector2& fromBottomLeft) {
    // The window counts Y from the bottom and the canvas from the top: at a height of 600, a Y of
    // 100 becomes 500.
    pointer_ = {fromBottomLeft.X, Size().Y - fromBottomLeft.Y};
}

// The location comes from pointer_, so MovePointer must run first when an event brings a new
// place. Clicks is 1 whenever a button is given, which includes moves with a button held.
EngineCanvas::MouseArgs EngineCanvas::Mouse(MouseButtons button) const {
    const Engine::Input& input = application_.Input();
    return {.Location = pointer_,
            .Button = button,
            .Clicks = button == MouseButtons::None ? 0 : 1,
            .IsCtrlDown = input.IsHeld(Key::LeftControl) || input.IsHeld(Key::RightControl)};
}

// The button's bit is taken out first and put back only for a press, so a repeated press or
// release does no harm. With left and right held, releasing left leaves right. held_ is brought up
// to date before the handlers run. They are told only the button that changed, while a move
// reports all held ones.
void EngineCanvas::Press(MouseButtons button, bool isDown) {
    const int others = static_cast<int>(held_) & ~static_cast<int>(button);
    held_ = static_cast<MouseButtons>(isDown ? others | static_cast<int>(button) : others);
    (isDown ? MouseDown : MouseUp)(*this, Mouse(button));
}

void EngineCanvas::Hear(const ::Window::PointerMove& move) {
    MovePointer(move.position);
    MouseMove(*this, Mouse(held_));
}

void EngineCanvas::Hear(const ::Window::WheelTurn& turn) {
    // Turning the wheel involves no button, so None is given even while one is held.
    MouseArgs args = Mouse(MouseButtons::None);
    args.Delta = turn.notches.Y;
    MouseWheel(*this, args);
}

void EngineCanvas::Hear(const ::Window::FingerChange& change) {
    using enum ::Window::FingerPhase;
    // One finger plays the left mouse button. While it is down, another finger that begins matches
    // neither branch and is ignored. The pointer moves before the press, so that the press happens
    // under the finger.
    if (change.phase == Began && !finger_) {
        finger_ = change.finger;
        MovePointer(change.position);
        Press(MouseButtons::Left, true);
    } else if (change.finger == finger_) {
        MovePointer(change.position);
        MouseMove(*this, Mouse(held_));
        // Lifting the finger first moves the pointer to its last place and then releases the
        // button there. A cancelled touch ends in the same way, as the left button would otherwise
        // stay held.
        if (change.phase != Ended && change.phase != Cancelled) return;
        finger_.reset();
        Press(MouseButtons::Left, false);
    }
}

KeyboardArgs EngineCanvas::Keyboard(Keys code) const {
    const Engine::Input& input = application_.Input();
    KeyboardArgs args{.Alt = input.IsHeld(Key::LeftAlt) || input.IsHeld(Key::RightAlt),
                      .Control = input.IsHeld(Key::LeftControl) || input.IsHeld(Key::RightControl),
                      .KeyCode = code,
                      .KeyValue = static_cast<int>(code),
                      .Shift = input.IsHeld(Key::LeftShift) || input.IsHeld(Key::RightShift)};
    // The modifiers are bits that lie apart from the key codes, so both fit into KeyData. With
    // Control held, the A key gives KeyCode A, Modifiers Control and KeyData Control | A.
    int modifiers = 0;
    if (args.Alt) modifiers |= static_cast<int>(Keys::Alt);
    if (args.Control) modifiers |= static_cast<int>(Keys::Control);
    if (args.Shift) modifiers |= static_cast<int>(Keys::Shift);
    args.Modifiers = static_cast<Keys>(modifiers);
    args.KeyData = static_cast<Keys>(modifiers | static_cast<int>(code));
    return args;
}

void EngineCanvas::Hear(const ::Window::KeyChange& change) {
    // A mouse button ends the method here, before any key event can be raised.
    for (const auto& [key, button] : Buttons)
        if (key == change.key) return Press(button, change.isDown);
    const Keys code = CodeOf(change.key);
    if (code != Keys::None) (change.isDown ? KeyDown : KeyUp)(*this, Keyboard(code));
}

void EngineCanvas::Hear(const ::Window::TextTyped& typed) {
    // KeyChar holds one UTF-16 unit, so a character beyond U+FFFF raises KeyPress twice: U+1F600
    // comes as D83D and then DE00. The code is None because typed text belongs to no single key.
    for (const char16_t unit : ToUtf16(typed.text)) {
        KeyboardArgs args = Keyboard(Keys::None);
        args.KeyChar = unit;
        KeyPress(*this, args);
    }
}

}  // namespace Varnis::Engine3D::Canvas

/*
 * Shows the state of the window and its input as cards, and keeps a short log of events. Update
 * must run before Draw: it measures the safe area, from which all places and sizes follow, and
 * takes in the events that the cards show. Layout units become pixels through Place and `scale_`
 * just before drawing. Control also flows back, as drawing the text field tells the window where
 * the caret is.
 */
#include "tools/window/Panel.h"

#include <algorithm>
#include <cmath>

#include "framework/core/util/Utf16.h"
#include "tools/window/Describe.h"

using namespace Varnis::Geometry;
using Window::FingerPhase;
using Window::Key;

namespace {

constexpr Drawing::Colour kLost = 0xFFA8A0, kGround = 0xFFF6E0, kPaper = 0xFFFFFF, kEdge = 0xE9D8B4;
constexpr Drawing::Colour kInk = 0x2B2350, kPaleInk = 0x6F69A8, kStone = 0xC9D2EE, kSky = 0x39A7FF;
constexpr Drawing::Colour kLeaf = 0x4CD27B, kSun = 0xFFC93C, kCoral = 0xFF5A5F;

// In layout units, not pixels.
constexpr float kBorder = 24, kGap = 16, kFieldHeight = 104, kLine = 26;
constexpr std::size_t kArrivedLines = 19;

std::string Rounded(float value) {
    return std::to_string(std::lround(value));
}

std::string TextOf(const Vector2& place) {
    return Rounded(place.X) + ", " + Rounded(place.Y);
}

}  // namespace

// Measures first, so that a click is tested against the field as it lies in this frame.
void Panel::Update() {
    const Engine::Input& input = application_.Input();
    Window::IWindow& window = application_.Window();
    Measure();
    for (const Window::Event& event : input.Arrived()) {
        // Describe gives no line for sticks, so their last position is kept here for DrawSticks.
        if (const auto* const move = std::get_if<Window::StickMove>(&event)) {
            sticks_[move->stick == Window::Stick::Left ? 0 : 1] = move->position;
        }
        std::string line = Describe(event);
        // Only the newest line is compared: a held key that repeats adds "again" once, but the
        // same line may return after a different one.
        const bool isRepeat = !arrived_.empty() && arrived_.front() == line;
        if (!line.empty() && !isRepeat) arrived_.push_front(std::move(line));
    }
    // The oldest lines are at the back and fall off. The minimum keeps a shorter log from being
    // filled up with empty lines.
    arrived_.resize(std::min(arrived_.size(), kArrivedLines));
    // Runs before the click below, so this frame's text still meets the typing state from before
    // it.
    text_.Read(input.Arrived(), window);

    if (input.WentDown(Key::F11)) window.SetFullScreen(!window.IsFullScreen());
    const bool hasTouched = !input.Fingers().empty() && input.Fingers().front().phase == FingerPhase::Began;
    if (input.WentDown(Key::MouseLeft) || hasTouched) {
        // The pointer is in pixels, so the field is converted first.
        if (Place(field_).Contains(input.Pointer())) {
            // This is the caret as last drawn; DrawText reports a new one if it has moved.
            window.BeginTyping(caret_);
        } else {
            window.EndTyping();
        }
    }
}

// The smaller ratio wins, so at least 1280 x 720 units always fit and the longer side gets more. A
// safe area of 2280 x 1080 gives the ratios 1.78 and 1.5, so the scale is 1.5 and the layout 1520
// x 720.
void Panel::Measure() {
    const Rectangle safe = application_.Window().SafeArea();
    scale_ = std::min(safe.width() / 1280, safe.height() / 720);
    corner_ = {safe.x(), safe.y()};
    size_ = Vector2(safe.width(), safe.height()) / scale_;
    field_ = {kBorder, kBorder, size_.X - 2 * kBorder, kFieldHeight};
}

// Only the corner is shifted; lengths are just scaled. With scale 1.5 and corner (60, 0), the box
// (24, 24, 100, 104) becomes (96, 36, 150, 156).
RectangleF Panel::Place(const RectangleF& place) const {
    const Vector2 corner = Place(Vector2(place.X, place.Y));
    return {corner.X, corner.Y, place.Width * scale_, place.Height * scale_};
}

// Later calls paint over earlier ones, so the pointers come last. The first colour fills the whole
// window and stays visible only outside the safe area.
void Panel::Draw() {
    drawing_.Begin(application_.Window().Size(), kLost);
    drawing_.Box(Place(RectangleF(0, 0, size_.X, size_.Y)), 0, kGround);

    // At 1280 units this is (1280 - 48 - 32) / 3 = 400, so the columns start at 24, 440 and 856.
    const float width = (size_.X - 2 * kBorder - 2 * kGap) / 3;
    const float bottom = field_.Y + field_.Height + kGap;
    const float height = size_.Y - bottom - kBorder;
    const float half = (height - kGap) / 2;
    const auto column = [&](int index, float y, float cardHeight) {
        return RectangleF(kBorder + static_cast<float>(index) * (width + kGap), y, width, cardHeight);
    };
    DrawWindow(column(0, bottom + half + kGap, half));
    DrawSticks(column(0, bottom, half));
    DrawHeldKeys(column(1, bottom + half + kGap, half));
    DrawAxes(column(1, bottom, half));
    DrawArrived(column(2, bottom, height));
    DrawText();
    DrawPointers();
    drawing_.End();
}

void Panel::Write(const Vector2& start, std::string_view text, Drawing::Colour colour, float size) {
    drawing_.Text(Place(start), size * scale_, text, colour);
}

Vector2 Panel::Card(const RectangleF& place, std::string_view title) {
    const RectangleF pixels = Place(place);
    const float edge = 3 * scale_;
    // Reaches three units lower than the paper drawn over it, which leaves a rim at the bottom.
    drawing_.Box({pixels.X, pixels.Y - edge, pixels.Width, pixels.Height + edge}, 16 * scale_, kEdge);
    drawing_.Box(pixels, 16 * scale_, kPaper);
    const float top = place.Y + place.Height;
    Write({place.X + 20, top - 34}, title, kPaleInk, 20);
    // The first line starts 34 units below the title; callers step down from there.
    return {place.X + 20, top - 68};
}

void Panel::DrawWindow(const RectangleF& place) {
    const Window::IWindow& window = application_.Window();
    const Rectangle safe = window.SafeArea();
    const double seconds = application_.Loop().FrameSeconds();
    const auto sizeText = [](int width, int height) {
        return std::to_string(width) + " × " + std::to_string(height);
    };
    Vector2 line = Card(place, "Window");
    for (const std::string& text : {
             sizeText(window.Size().X, window.Size().Y) + " pixels",
             "Safe: " + sizeText(safe.Width, safe.Height) + " from " + TextOf({safe.x(), safe.y()}),
             std::string(window.HasFocus() ? "Has the focus" : "The focus is elsewhere"),
             Rounded(seconds > 0 ? static_cast<float>(1 / seconds) : 0) + " frames a second",
             std::string(window.IsFullScreen() ? "F11: back to a window" : "F11: full screen"),
         }) {
        Write(line, text, kInk);
        line.Y -= kLine;
    }
}

void Panel::DrawHeldKeys(const RectangleF& place) {
    const Vector2 start = Card(place, "Held keys and buttons");
    Vector2 at = start;
    for (std::size_t index = 1; index < Window::KeyCount; ++index) {
        const Key key = static_cast<Key>(index);
        if (!application_.Input().IsHeld(key)) continue;
        const std::string_view name = NameOf(key);
        // Measured at the real pixel size, then brought back to layout units. The 24 leaves 12 on
        // either side of the name.
        const float width = drawing_.WidthOf(name, 18 * scale_) / scale_ + 24;
        // Starts a new row when the key would cross the right margin, except at the start of a
        // row, where a wide name would only leave an empty row. With the margin at 820, a key 70
        // wide at 760 would end at 830 and wraps.
        if (at.X > start.X && at.X + width > place.X + place.Width - 20) at = {start.X, at.Y - 44};
        drawing_.Box(Place(RectangleF(at.X, at.Y - 13, width, 36)), 18 * scale_, kSky);
        Write({at.X + 12, at.Y - 1}, name, kPaper);
        at.X += width + 8;
    }
    // Each key drawn moves `at`, so an unmoved one means that nothing is held.
    if (at == start) Write(start, "None", kStone);
}

void Panel::DrawAxes(const RectangleF& place) {
    const Engine::Input& input = application_.Input();
    Vector2 line = Card(place, "By name");
    const float left = line.X + 180, width = place.X + place.Width - 20 - left;
    // Takes fractions of the track. It refers to `line`, so it follows as the rows step down.
    const auto bar = [&](float from, float to, Drawing::Colour colour) {
        drawing_.Box(Place(RectangleF(left + width * from, line.Y, width * (to - from), 12)), 6 * scale_,
                     colour);
    };
    for (const char* const name : {"Horizontal", "Vertical", "Mouse X", "Mouse Y", "Mouse ScrollWheel"}) {
        // Halved, so that a full swing covers half the track from its middle: -0.5 becomes -0.25
        // and fills 0.25 to 0.5. Larger values are cut off at the ends.
        const float value = std::clamp(input.Axis(name), -1.0f, 1.0f) / 2;
        Write(line, name, kInk);
        bar(0, 1, kGround);
        if (value != 0) bar(std::min(0.5f, 0.5f + value), std::max(0.5f, 0.5f + value), kSky);
        line.Y -= kLine;
    }
    for (const char* const name : {"Jump", "Skill_0"}) {
        Write(line, name, kInk);
        drawing_.Disc(Place(Vector2(left + 10, line.Y + 6)), 8 * scale_, input.IsHeld(name) ? kLeaf : kStone);
        line.Y -= kLine;
    }
}

void Panel::DrawSticks(const RectangleF& place) {
    Card(place, "Game pad");
    const float height = place.Height - 48;
    // Limited by the width or the height, whichever is tighter: a card of 400 x 268 gives min(80,
    // 98) = 80.
    const float radius = std::min(place.Width / 4 - 20, height / 2 - 12);
    for (const int side : {0, 1}) {
        const Vector2 centre(place.X + place.Width * (side == 0 ? 0.27f : 0.73f), place.Y + height / 2);
        drawing_.Disc(Place(centre), radius * scale_, kGround);
        // The 18 keeps the knob, with its radius of 16, inside the disc when the stick is at
        // length 1: 62 + 16 = 78 of 80.
        drawing_.Disc(Place(centre + sticks_[side] * (radius - 18)), 16 * scale_, kSky);
    }
}

void Panel::DrawArrived(const RectangleF& place) {
    Vector2 line = Card(place, "Arrived, the latest first");
    for (const std::string& text : arrived_) {
        if (line.Y < place.Y + 12) break;
        // Only the first line, 68 below the top, passes this test, so the newest event stands out.
        Write(line, text, line.Y > place.Y + place.Height - 70 ? kInk : kPaleInk);
        line.Y -= kLine;
    }
}

void Panel::DrawText() {
    Window::IWindow& window = application_.Window();
    const Vector2 line = Card(
        field_, window.IsTyping() ? "Ctrl+C copies all, Ctrl+V adds the clipboard" : "Click here and type");
    const auto& [before, after] = text_.Unfinished();
    const auto widthOf = [this](std::string_view text) {
        return drawing_.WidthOf(text, 28 * scale_) / scale_;
    };
    // Unfinished text is shown in full, so it takes its room before the finished text.
    const float room = field_.Width - 60 - widthOf(before + after);
    // Characters are dropped whole from the front until the rest fits, which keeps the end near
    // the caret visible. Only this view shrinks, not the text itself.
    std::string_view text = text_.Text();
    while (!text.empty() && widthOf(text) > room) text.remove_prefix(Varnis::FirstCharacter(text).size);

    const Vector2 unfinished(line.X + widthOf(text), line.Y - 8);
    const Vector2 caret(unfinished.X + widthOf(before), unfinished.Y);
    Write({line.X, unfinished.Y}, text, kInk, 28);
    Write(unfinished, before + after, kSky, 28);
    drawing_.Box(Place(RectangleF(unfinished.X, unfinished.Y - 8, widthOf(before + after), 3)), 0, kSky);
    if (!window.IsTyping()) return;

    drawing_.Box(Place(RectangleF(caret.X, caret.Y - 6, 3, 34)), 0, kCoral);
    // Includes the line below unfinished text, which the list of candidates must not cover.
    const RectangleF place = Place(RectangleF(caret.X, caret.Y - 12, 3, 40));
    const Rectangle pixels(static_cast<int>(place.X), static_cast<int>(place.Y),
                           static_cast<int>(place.Width), static_cast<int>(place.Height));
    // Tells the window only when the caret has moved by whole pixels, not in every frame.
    if (pixels != caret_) window.BeginTyping(caret_ = pixels);
}

void Panel::DrawPointers() {
    const Engine::Input& input = application_.Input();
    // Works in pixels of the whole window, as the positions of the input do, so only lengths are
    // scaled. A label without room on the right goes to the left: in a window 1280 wide at scale
    // 1, a label 100 wide and 20 away from x = 1200 would end at 1320, so it starts at 1080.
    const auto label = [&](const Vector2& place, float away, const std::string& text) {
        const float width = drawing_.WidthOf(text, 16 * scale_) + 16 * scale_;
        const float right = place.X + away * scale_;
        const bool hasRoom = right + width <= Vector2(application_.Window().Size()).X;
        const float x = hasRoom ? right : place.X - away * scale_ - width;
        drawing_.Box({x, place.Y - 14 * scale_, width, 28 * scale_}, 14 * scale_, kInk);
        drawing_.Text({x + 8 * scale_, place.Y - 6 * scale_}, 16 * scale_, text, kPaper);
    };
    for (const Engine::Finger& finger : input.Fingers()) {
        drawing_.Disc(finger.position, 48 * scale_, kLeaf, 0.7f);
        label(finger.position, 56, NameOf(finger.phase) + " " + TextOf(finger.position));
    }
    drawing_.Disc(input.Pointer(), 10 * scale_, kSun, 0.8f);
    label(input.Pointer(), 20, TextOf(input.Pointer()));
}

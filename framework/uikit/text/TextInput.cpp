#include "framework/uikit/text/TextInput.h"

#include <algorithm>
#include <utility>

#include "framework/core/util/Utf16.h"
#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/fonts/Characters.h"

namespace Kui {

using ::Window::Key;

namespace {

constexpr Colour CaretColour = Colour::Of(0x39A7FF);
constexpr Colour SelectionColour{0x39, 0xA7, 0xFF, 0x50};
constexpr float CaretWidth = 4;
// In units, from the letter before it.
constexpr float CaretDistance = 2;
constexpr double BlinkSeconds = 0.5;
constexpr std::string_view Dot = "•";

// The caret steps over everything that one sees as a single sign, which may be several characters.
std::size_t Behind(std::string_view text, std::size_t byte) {
    return byte + Fonts::FirstPicture(text.substr(byte));
}

std::size_t Before(std::string_view text, std::size_t byte) {
    std::size_t before = 0;
    for (std::size_t next; (next = Behind(text, before)) < byte;) before = next;
    return before;
}

std::size_t CountCharacters(std::string_view text) {
    std::size_t count = 0;
    for (; !text.empty(); ++count) text.remove_prefix(Varnis::FirstCharacter(text).size);
    return count;
}

// Removes what nobody can type: control characters, and line breaks if there is only one line.
std::string Typeable(std::string_view text, bool hasLines) {
    std::string typeable = Varnis::ReplaceInvalidUtf8(text);
    std::erase(typeable, '\r');
    if (!hasLines) std::ranges::replace(typeable, '\n', ' ');
    std::ranges::replace(typeable, '\t', ' ');
    std::erase_if(typeable, [](char sign) {
        return (static_cast<unsigned char>(sign) < 0x20 && sign != '\n') || sign == 0x7F;
    });
    return typeable;
}

// Returns as many whole signs as fit into `units`, counted in UTF-16.
std::string_view Fitting(std::string_view text, std::size_t units) {
    std::size_t end = 0;
    while (end < text.size()) {
        const std::size_t next = Behind(text, end);
        const std::size_t length = Varnis::LengthUtf16(text.substr(end, next - end));
        if (length > units) break;
        units -= length;
        end = next;
    }
    return text.substr(0, end);
}

}  // namespace

// ---- The text

void TextInput::SetText(std::string text) {
    if (IsDisposed()) return;
    unfinished_.clear();
    caret_ = anchor_ = text.size();
    TextField::SetText(std::move(text));
}

void TextInput::Clear() {
    Select({0, Text().size()});
    Type(std::exchange(unfinished_, {}));
}

void TextInput::SetPrompt(std::string prompt) {
    prompt_ = std::move(prompt);
    LayAgain();
}

TextInput::Range TextInput::Selection() const noexcept {
    return {std::min(caret_, anchor_), std::max(caret_, anchor_)};
}

void TextInput::Select(const Range& range) {
    const std::string text = Text();
    anchor_ = std::min(range.Begin, text.size());
    MoveCaret(std::min(range.End, text.size()), true);
}

void TextInput::Type(std::string_view text) {
    const std::string typed = Typeable(text, hasLines_);
    std::string whole = Text();
    const Range selected = Selection();
    whole.erase(selected.Begin, selected.End - selected.Begin);
    std::string_view fitting = typed;
    if (longestText_ > 0) {
        const std::size_t taken = Varnis::LengthUtf16(whole), most = longestText_;
        fitting = Fitting(typed, most - std::min(taken, most));
    }
    whole.insert(selected.Begin, fitting);
    const std::size_t caret = selected.Begin + fitting.size();
    const bool isChanged = whole != Text();
    TextField::SetText(std::move(whole));
    MoveCaret(caret, false);
    if (isChanged) Tell(Events::Changed);
}

void TextInput::Erase(std::size_t begin, std::size_t end) {
    if (caret_ == anchor_) anchor_ = begin, caret_ = end;
    Type({});
}

void TextInput::Copy() {
    const Range selected = Selection();
    if (selected.Begin == selected.End || isPassword_) return;
    Kui::Root::Current().Clipboard().SetText(Text().substr(selected.Begin, selected.End - selected.Begin));
}

// ---- Keys

void TextInput::HearKeys(const ::Window::Event& event) {
    if (const auto* const typed = std::get_if<::Window::TextTyped>(&event)) {
        unfinished_.clear();
        LayAgain();
        return Type(typed->text);
    }
    if (const auto* const unfinished = std::get_if<::Window::TextUnfinished>(&event)) {
        // The unfinished text replaces the selection, as the final text will.
        if (!(unfinished->beforeCaret + unfinished->afterCaret).empty() && caret_ != anchor_) Type({});
        unfinished_ = Typeable(unfinished->beforeCaret, false);
        caretInUnfinished_ = unfinished_.size();
        unfinished_ += Typeable(unfinished->afterCaret, false);
        return ShowChange();
    }
    if (const auto* const key = std::get_if<::Window::KeyChange>(&event)) return HearKey(*key);
    if (std::holds_alternative<::Window::FocusChange>(event)) isShiftHeld_ = isControlHeld_ = false;
}

void TextInput::HearKey(const ::Window::KeyChange& change) {
    if (change.key == Key::LeftShift || change.key == Key::RightShift) isShiftHeld_ = change.isDown;
    if (change.key == Key::LeftControl || change.key == Key::RightControl) isControlHeld_ = change.isDown;
    // Until the input method is done, keys belong to it.
    if (!change.isDown || !unfinished_.empty()) return;
    if (isControlHeld_ && HearShortcut(change.label)) return;
    const std::string text = Text();
    const Range selected = Selection();
    const bool hasSelection = selected.Begin != selected.End && !isShiftHeld_;
    switch (change.key) {
        case Key::Left:
            return MoveCaret(hasSelection ? selected.Begin : Neighbour(true), isShiftHeld_);
        case Key::Right:
            return MoveCaret(hasSelection ? selected.End : Neighbour(false), isShiftHeld_);
        case Key::Up:
            return MoveCaret(InNextLine(-1), isShiftHeld_);
        case Key::Down:
            return MoveCaret(InNextLine(1), isShiftHeld_);
        case Key::Home:
            return MoveCaret(caret_ == 0 ? 0 : text.rfind('\n', caret_ - 1) + 1, isShiftHeld_);
        case Key::End:
            return MoveCaret(std::min(text.find('\n', caret_), text.size()), isShiftHeld_);
        case Key::Backspace:
            return Erase(Neighbour(true), caret_);
        case Key::Delete:
            return Erase(caret_, Neighbour(false));
        case Key::Return:
        case Key::KeypadEnter:
            if (hasLines_) return Type("\n");
            if (change.isRepeat) return;
            Kui::Root::Current().SetFocus(nullptr);
            return Tell(Entered);
        case Key::Escape:
            return Kui::Root::Current().SetFocus(nullptr);
        default:
            return;
    }
}

bool TextInput::HearShortcut(Key label) {
    if (label == Key::A) Select({0, Text().size()});
    if (label == Key::V) Type(Kui::Root::Current().Clipboard().Text());
    if (label == Key::C || label == Key::X) Copy();
    if (label == Key::X && !isPassword_ && caret_ != anchor_) Type({});
    return label == Key::A || label == Key::V || label == Key::C || label == Key::X;
}

// ---- The caret

void TextInput::MoveCaret(std::size_t byte, bool selects) {
    caret_ = byte;
    if (!selects) anchor_ = byte;
    ShowChange();
}

void TextInput::ShowChange() {
    LayAgain();
    if (hasFocus_) Blink(true);
}

void TextInput::Blink(bool showsCaret) {
    if (blinking_) blinking_->Stop();
    showsCaret_ = showsCaret;
    MarkChanged();
    Tweens& tweens = Kui::Root::Current().Tweens();
    Tween& tween = tweens.Call(BlinkSeconds, [this] { Blink(!showsCaret_); }).SetRealTime();
    blinking_ = tweens.Hold(tween.SetTarget(shared_from_this()).SetTarget(&blinking_));
}

void TextInput::HearFocus(bool hasFocus) {
    hasFocus_ = hasFocus;
    isShiftHeld_ = isControlHeld_ = false;
    anchor_ = caret_;
    // What was unfinished when the player left stays as letters, since the input method has forgotten it.
    if (!unfinished_.empty() && (hasFocus || !keepsUnfinished_)) Type(std::exchange(unfinished_, {}));
    if (blinking_) blinking_->Stop();
    ShowChange();
    const Ref<Component> parent = Parent();
    const auto controller = parent ? parent->TryController("input") : nullptr;
    if (!controller) return;
    if (hasFocus)
        controller->Select("typing");
    else
        controller->Select(0);
}

void TextInput::HearTouch(TouchPhase phase, const Touch& touch) {
    if (phase == TouchPhase::Ended) return;
    const Vector2 start = Start();  // the focus moves a long text to its caret
    if (phase == TouchPhase::Began) Kui::Root::Current().SetFocus(shared_from_this());
    const Vector2 place = FromScreen(touch.Place);
    if (phase == TouchPhase::Began) pressed_ = place;
    if (!hasFocus_ || !unfinished_.empty()) return;
    // A finger that taps would select a letter.
    const bool isTap = touch.Finger != Touch::Mouse && (place - pressed_).Length() < Touch::Slack;
    if (phase == TouchPhase::Moved && isTap && caret_ == anchor_) return;
    const std::size_t letter = Text().empty() ? 0 : Laid().LetterAt(place - start);
    MoveCaret(ByteOf(letter), phase == TouchPhase::Moved);
}

void TextInput::LeaveStage() {
    if (hasFocus_) Stage()->SetFocus(nullptr);
    TextField::LeaveStage();
}

std::size_t TextInput::LetterOf(std::size_t byte) const {
    return CountCharacters(std::string_view(Text()).substr(0, byte));
}

std::size_t TextInput::ByteOf(std::size_t letter) const {
    const std::string text = Text();
    std::size_t byte = 0;
    for (std::size_t passed = 0; passed < letter && byte < text.size();) {
        const std::size_t next = Behind(text, byte);
        passed += CountCharacters(std::string_view(text).substr(byte, next - byte));
        byte = next;
    }
    return byte;
}

std::size_t TextInput::Neighbour(bool isBefore) const {
    const std::string text = Text();
    const auto step = [&](std::size_t byte) { return isBefore ? Before(text, byte) : Behind(text, byte); };
    const auto beginsWord = [&](std::size_t byte) {
        return byte == 0 || byte >= text.size() || (text[byte - 1] == ' ' && text[byte] != ' ');
    };
    std::size_t byte = step(caret_);
    while (isControlHeld_ && !beginsWord(byte)) byte = step(byte);
    return byte;
}

std::size_t TextInput::InNextLine(int lines) {
    const Rectangle caret = Laid().CaretAt(LetterOf(caret_));
    const float y = caret.Y + caret.Height * (0.5f + static_cast<float>(lines));
    if (!hasLines_ || y < 0 || y >= Laid().Size().Y) return lines < 0 ? 0 : Text().size();
    return ByteOf(Laid().LetterAt({caret.X, y}));
}

Rectangle TextInput::CaretInText() {
    if (Shown().empty()) return Laid().CaretAt(0);
    const std::size_t unfinished =
        CountCharacters(std::string_view(unfinished_).substr(0, caretInUnfinished_));
    return Laid().CaretAt(LetterOf(caret_) + (unfinished_.empty() ? 0 : unfinished));
}

std::optional<Rectangle> TextInput::Caret() {
    const Rectangle caret = CaretInText();
    const Vector2 start = Start();
    return Rectangle(start.X + caret.X + CaretDistance, start.Y + caret.Y, CaretWidth, caret.Height);
}

// ---- Looks

std::string TextInput::Shown() const {
    std::string shown = Text();
    shown.insert(std::min(caret_, shown.size()), unfinished_);
    if (!isPassword_) return shown;
    std::string dots;
    for (std::size_t count = CountCharacters(shown); count > 0; --count) dots += Dot;
    return dots;
}

void TextInput::Lay(Paragraph& paragraph) {
    const Paragraph::Room room{Size(), hasLines_ ? Fit::Lengthen : Fit::Grow, Across(), Align::First};
    const std::string shown = Shown();
    const auto& style = StyleInUse();
    if (shown.empty() && !prompt_.empty()) {
        auto pale = std::make_shared<TextStyle>(*style);
        pale->Coats.clear();
        for (Colour* const colour : {&pale->Colours.UpperLeft, &pale->Colours.UpperRight,
                                     &pale->Colours.LowerLeft, &pale->Colours.LowerRight})
            colour->A /= 2;
        return TextField::Lay(paragraph, prompt_, pale, room);
    }
    const Paragraph::Piece piece{.Text = shown, .Style = style};
    paragraph.Lay(Kui::Root::Current().FontList(), {&piece, 1}, room);
}

Vector2 TextInput::Start() {
    const Vector2 room = Size() - Vector2(hasLines_ ? 0 : CaretDistance + CaretWidth, 0),
                  size = Laid().Size();
    // Without the focus, the text shows from its beginning.
    const Rectangle caret = hasFocus_ ? CaretInText() : Laid().CaretAt(0);
    const auto start = [](Align align, float room, float size, float former, float caret, float length) {
        if (size <= room) return align == Align::First ? 0 : (room - size) / (align == Align::Middle ? 2 : 1);
        // Moves the text only as far as it has to. If the room is lower than a line, the top of the line
        // shows.
        const float near = std::max(std::min(former, room - caret - length), -caret);
        return std::clamp(near, room - size, 0.0f);
    };
    start_.X = hasLines_ ? 0 : start(Across(), room.X, size.X, start_.X, caret.X, 0);
    start_.Y = start(Down(), room.Y, size.Y, start_.Y, caret.Y, caret.Height);
    return start_;
}

void TextInput::Draw(Canvas& canvas) {
    const Paragraph& laid = Laid();
    const Vector2 start = Start();
    constexpr float Margin = 4;
    canvas.EnterClip({-Margin, 0, Size().X + 2 * Margin, Size().Y});
    const auto fill = [&](std::size_t begin, std::size_t end, float from, float to, const Colour& colour) {
        laid.ForEachLine(begin, end, [&](const Rectangle& area) {
            canvas.Fill({start.X + area.X, start.Y + area.Y + area.Height * from, area.Width,
                         area.Height * (to - from)},
                        colour);
        });
    };
    const Range selected = Selection();
    if (hasFocus_ && selected.Begin != selected.End)
        fill(LetterOf(selected.Begin), LetterOf(selected.End), 0, 1, SelectionColour);
    canvas.Write(laid, start);
    if (!unfinished_.empty())
        fill(LetterOf(caret_), LetterOf(caret_) + CountCharacters(unfinished_), 1, 1.05f, CaretColour);
    if (hasFocus_ && showsCaret_) canvas.Fill(*Caret(), CaretColour);
    canvas.LeaveClip();
}

void TextInput::Build(const NodePlan& plan) {
    NodePlan own = plan;
    own.Text.clear();
    own.Fit = Fit::Shrink;
    prompt_ = plan.Text;
    longestText_ = plan.LongestText;
    isPassword_ = plan.IsPassword;
    hasLines_ = plan.Fit == Fit::Wrap;
    TextField::Build(own);
}

}  // namespace Kui

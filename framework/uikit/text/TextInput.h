#pragma once

#include "framework/uikit/text/TextField.h"

namespace Kui {

// A text that the player writes, in one line or several. A tap gives it the focus of the keyboard; a tap on
// anything else takes that away, and so do Escape and, in a single line, Return. Typed text raises
// Events::Changed.
//
// The text never has markup; its prompt has. A password shows dots, and cannot be copied.
//
// If the parent has a controller "input", that shows the page "typing" while the text has the focus, and then
// its first page.
class TextInput final : public TextField {
public:
    // Raised by Return in a single line, after the text has lost the focus.
    static constexpr std::string_view Entered = "Entered";

    void SetText(std::string text) override;
    // Empties the text, as when it has been sent. What an input method still works on stays, as letters.
    void Clear();

    // The longest text that can be typed, in UTF-16 units; 0 for any length. Longer texts that code sets stay
    // whole.
    int LongestText() const noexcept { return longestText_; }
    void SetLongestText(int units) noexcept { longestText_ = units; }
    // Shows while there is no text.
    const std::string& Prompt() const noexcept { return prompt_; }
    void SetPrompt(std::string prompt);
    // Whether unfinished letters wait for Clear when the player leaves the field. Otherwise they become its
    // text.
    void SetKeepsUnfinished(bool keeps) noexcept { keepsUnfinished_ = keeps; }

    // In bytes of the text. Begin and End are the same if nothing is selected.
    struct Range {
        std::size_t Begin = 0, End = 0;
    };
    Range Selection() const noexcept;
    void Select(const Range& range);

    Node* Hit(const Vector2& point) override { return Node::Hit(point); }
    bool TakesFocus() const override { return true; }
    void HearTouch(TouchPhase phase, const Touch& touch) override;
    void HearKeys(const ::Window::Event& event) override;
    void HearFocus(bool hasFocus) override;
    std::optional<Rectangle> Caret() override;
    void Draw(Canvas& canvas) override;

protected:
    void Build(const NodePlan& plan) override;
    void LeaveStage() override;
    void Lay(Paragraph& paragraph) override;

private:
    void HearKey(const ::Window::KeyChange& change);
    // False if the key is no shortcut.
    bool HearShortcut(::Window::Key label);
    // Replaces the selection by `text`, as far as there is room.
    void Type(std::string_view text);
    void Erase(std::size_t begin, std::size_t end);
    void MoveCaret(std::size_t byte, bool selects);
    // The place before or after the next character. While Control is held, the place where a word begins.
    std::size_t Neighbour(bool isBefore) const;
    // The place in the same column of another line: -1 is the line above, 1 the line below.
    std::size_t InNextLine(int lines);
    void Copy();
    void ShowChange();
    void Blink(bool showsCaret);

    // The text as it shows, with what an input method still works on.
    std::string Shown() const;
    // Letters are counted in characters, since each letter shows one.
    std::size_t LetterOf(std::size_t byte) const;
    std::size_t ByteOf(std::size_t letter) const;
    Rectangle CaretInText();
    // Where the upper left corner of the text lies, so that the caret shows.
    Vector2 Start();

    std::string prompt_;
    int longestText_ = 0;
    bool isPassword_ = false;
    bool hasLines_ = false;

    // In bytes. The text between these two is selected.
    std::size_t caret_ = 0;
    std::size_t anchor_ = 0;
    std::string unfinished_;
    bool keepsUnfinished_ = false;
    std::size_t caretInUnfinished_ = 0;

    Vector2 start_;
    Vector2 pressed_;  // where the finger came down
    bool hasFocus_ = false;
    bool isShiftHeld_ = false;
    bool isControlHeld_ = false;
    bool showsCaret_ = false;
    Ref<Tween> blinking_;
};

}  // namespace Kui

#pragma once

#include "framework/uikit/text/TextField.h"

namespace Kui {

// A text that the player writes, in one line or several. A tap gives it the keyboard; a tap on anything else
// takes that away, as do Escape and, in a single line, Return. Typed text raises Events::Changed.
//
// It never has markup; its prompt has. A parent with a controller "input" shows the page "typing" meanwhile,
// and then the first one.
class TextInput final : public TextField {
public:
    // Told by Return in a single line, behind the loss of the keyboard.
    static constexpr std::string_view Entered = "Entered";

    void SetText(std::string text) override;

    // What can be typed, in UTF-16 units; 0 for any length. Longer texts that code sets stay whole.
    int LongestText() const noexcept { return longestText_; }
    void SetLongestText(int units) noexcept { longestText_ = units; }
    // Shows while there is no text.
    const std::string& Prompt() const noexcept { return prompt_; }
    void SetPrompt(std::string prompt);
    // Shows dots, and cannot be copied.
    bool IsPassword() const noexcept { return isPassword_; }
    void SetPassword(bool isPassword);

    // In bytes of the text. Both are the same when nothing is selected.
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
    // False for a key that is none.
    bool HearShortcut(::Window::Key label);
    // In the place of what is selected, as far as there is room.
    void Type(std::string_view text);
    void Erase(std::size_t begin, std::size_t end);
    void MoveCaret(std::size_t byte, bool selects);
    // The next character; with Control, where the next word begins.
    std::size_t Neighbour(bool isBefore) const;
    // In its column of the line above or below.
    std::size_t InNextLine(int lines);
    void Copy();
    void ShowChange();
    void Blink(bool showsCaret);

    // What shows: the text with what an input method still works on.
    std::string Shown() const;
    // Letters show one character each, so they are counted alike.
    std::size_t LetterOf(std::size_t byte) const;
    std::size_t ByteOf(std::size_t letter) const;
    Rectangle CaretInText();
    // Where the upper left corner of the text lies, so that the caret shows.
    Vector2 Start();

    std::string prompt_;
    int longestText_ = 0;
    bool isPassword_ = false;
    bool hasLines_ = false;

    // In bytes. What lies between the two is selected.
    std::size_t caret_ = 0;
    std::size_t anchor_ = 0;
    std::string unfinished_;
    std::size_t caretInUnfinished_ = 0;

    Vector2 start_;
    bool hasFocus_ = false;
    bool isShiftHeld_ = false;
    bool isControlHeld_ = false;
    bool showsCaret_ = false;
    Ref<Tween> blinking_;
};

}  // namespace Kui

#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/nodes/Node.h"
#include "framework/uikit/text/Markup.h"
#include "framework/uikit/text/Paragraph.h"

namespace Kui {

class Tween;

// A text, with markup (Markup.h) unless its source says otherwise. Fingers go through it.
//
//     price->SetText("X{count=0}");
//     price->SetVariable("count", "300");
//     price->ApplyVariables();
class TextField : public Node {
public:
    TextField();

    // As it was set, with its markup.
    std::string Text() const override { return text_; }
    void SetText(std::string text) override;
    // What one reads of it, without pictures.
    std::string ShownText() const;
    // Shows once the variables are applied. Another text with that variable has the same value.
    void SetVariable(const std::string& name, std::string value);
    void ApplyVariables() { LayAgain(); }

    // One of art/ui/styles.txt. An unknown one changes nothing and is an error in the log.
    std::string Style() const override { return style_->Name; }
    void SetStyle(const std::string& name) override;
    // For styles that are made by code.
    void SetStyle(std::shared_ptr<const TextStyle> style);
    // Only so many of its letters, each in its place in the whole text, as if somebody was writing it.
    // Another text shows all of them.
    void ShowLetters(std::uint32_t count);
    std::uint32_t ShownLetters() const noexcept { return shownLetters_; }
    // In the place of the style's colours.
    void SetColours(const CornerColours& colours);

    // How much room the text takes, right after it was set.
    Vector2 TextSize() { return Laid().Size(); }
    // False when the text is too long even for the smallest letters that one reads well. Then it has smaller
    // ones, and in the end it is cut off.
    bool Fits();

    Node* Hit(const Vector2&) override { return nullptr; }
    void Draw(Canvas& canvas) override;

protected:
    void Build(const NodePlan& plan) override;
    void HearResize(const Vector2& formerSize) override;
    void EnterStage(Kui::Root& root) override;
    void LeaveStage() override;

    // Gives the letters their places.
    virtual void Lay(Paragraph& paragraph);
    // Of a text with markup, in this style.
    void Lay(Paragraph& paragraph, std::string_view text, const std::shared_ptr<const TextStyle>& style,
             const Paragraph::Room& room);
    const Paragraph& Laid();
    void LayAgain();

    const std::shared_ptr<const TextStyle>& StyleInUse() const noexcept { return style_; }
    Align Across() const noexcept { return across_; }
    Align Down() const noexcept { return down_; }

private:
    void RunThrough();
    void StopRunning();

    std::string text_;
    std::shared_ptr<const TextStyle> style_;
    TextVariables variables_;
    Markup markup_ = Markup::All;
    Align across_ = Align::First;
    Align down_ = Align::Middle;
    Kui::Fit fit_ = Fit::Shrink;
    Paragraph paragraph_;
    bool isLaid_ = false;
    std::uint32_t shownLetters_ = Canvas::AllLetters;
    // While it runs through its field.
    Ref<Tween> run_;
    float way_ = 0;
};

}  // namespace Kui

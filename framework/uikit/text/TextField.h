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

// A text on the screen. It has markup (Markup.h), unless its source says otherwise. Fingers go through it.
//
//     price->SetText("X{count=0}");
//     price->SetVariable("count", "300");
//     price->ApplyVariables();
class TextField : public Node {
public:
    TextField();

    // The text as it was set, with its markup.
    std::string Text() const override { return text_; }
    void SetText(std::string text) override;
    // What one reads of the text, without pictures.
    std::string ShownText() const;
    // Shows after ApplyVariables. The value stays when another text is set.
    void SetVariable(const std::string& name, std::string value);
    void ApplyVariables() { LayAgain(); }

    // `name` is one of art/ui/styles.txt. An unknown one changes nothing, with an error in the log.
    std::string Style() const override { return style_->Name; }
    void SetStyle(const std::string& name) override;
    // For styles that are made by code.
    void SetStyle(std::shared_ptr<const TextStyle> style);
    // Shows only the first letters, each in its place in the whole text, as if somebody were writing it.
    // Another text shows all its letters.
    void ShowLetters(std::uint32_t count);
    std::uint32_t ShownLetters() const noexcept { return shownLetters_; }
    // Replaces the colours of the style.
    void SetColours(const CornerColours& colours);

    // The size of the text in units, up to date as soon as the text is set.
    Vector2 TextSize() { return Laid().Size(); }
    // False if the text is too long even for the smallest letters that one reads well. It then has smaller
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
    // Lays a text with markup, in this style.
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
    // Set while the text runs through its field: the motion, and how far the text has gone, in units.
    Ref<Tween> run_;
    float way_ = 0;
};

}  // namespace Kui

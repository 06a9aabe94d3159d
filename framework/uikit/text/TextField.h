#pragma once

#include <memory>
#include <string>

#include "framework/uikit/nodes/Node.h"
#include "framework/uikit/text/Paragraph.h"

namespace Kui {

// A text, in one style. Fingers go through it.
class TextField : public Node {
public:
    TextField();

    std::string Text() const override { return text_; }
    void SetText(std::string text) override;
    // One of art/ui/styles.txt. An unknown one changes nothing and is an error in the log.
    std::string Style() const override { return style_->Name; }
    void SetStyle(const std::string& name) override;
    // For styles that are made by code.
    void SetStyle(std::shared_ptr<const TextStyle> style);

    // How much room the text takes, right after it was set.
    Vector2 TextSize() { return Laid().Size(); }
    // False when even the smallest letters do not fit.
    bool Fits();

    Node* Hit(const Vector2&) override { return nullptr; }
    void Draw(Canvas& canvas) override;

protected:
    void Build(const NodePlan& plan) override;
    void HearResize(const Vector2& formerSize) override;

private:
    const Paragraph& Laid();
    void LayAgain();

    std::string text_;
    std::shared_ptr<const TextStyle> style_;
    Align across_ = Align::First;
    Align down_ = Align::Middle;
    Kui::Fit fit_ = Fit::Shrink;
    Paragraph paragraph_;
    bool isLaid_ = false;
};

}  // namespace Kui

#include "framework/uikit/text/TextField.h"

#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/nodes/Root.h"

namespace Kui {

TextField::TextField() : style_(Packages::DefaultStyle()) {}

void TextField::SetText(std::string text) {
    if (text == text_ || IsDisposed()) return;
    text_ = std::move(text);
    LayAgain();
}

void TextField::SetStyle(const std::string& name) {
    if (auto style = Kui::Root::Current().Packages().FindStyle(name)) SetStyle(std::move(style));
}

void TextField::SetStyle(std::shared_ptr<const TextStyle> style) {
    if (IsDisposed() || style == style_) return;
    style_ = std::move(style);
    LayAgain();
}

void TextField::LayAgain() {
    isLaid_ = false;
    MarkChanged();
    if (fit_ == Fit::Grow) SetSize(Laid().Size());
}

const Paragraph& TextField::Laid() {
    if (!isLaid_) {
        const Paragraph::Piece piece{text_, style_};
        paragraph_.Lay(Kui::Root::Current().Font(), {&piece, 1}, {Size(), fit_, across_, down_});
        isLaid_ = true;
    }
    return paragraph_;
}

bool TextField::Fits() {
    // Whole lines may be a little higher than what is seen of their letters.
    constexpr float Blank = 0.25f;
    const Vector2 taken = TextSize();
    return taken.X <= Size().X + 0.5f && taken.Y <= Size().Y + style_->Size * Blank;
}

void TextField::Draw(Canvas& canvas) {
    if (!text_.empty()) canvas.Write(Laid(), Vector2());
}

void TextField::HearResize(const Vector2&) {
    if (fit_ != Fit::Grow) isLaid_ = false;
}

void TextField::Build(const NodePlan& plan) {
    Node::Build(plan);
    across_ = plan.TextAcross;
    down_ = plan.TextDown;
    fit_ = plan.Fit;
    text_ = plan.Text;
    if (!plan.Style.empty()) SetStyle(plan.Style);
    LayAgain();
}

}  // namespace Kui

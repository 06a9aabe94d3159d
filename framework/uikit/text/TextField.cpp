#include "framework/uikit/text/TextField.h"

#include <algorithm>
#include <cmath>

#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/nodes/Root.h"

namespace Kui {

namespace {

// In seconds. A running text rests this long at either end, so that one can begin to read.
constexpr double Rest = 1.5;
constexpr float UnitsPerSecond = 80;
// In units. Smaller letters are hard to read on a phone.
constexpr float SmallestReadable = 26;

// Shared by all texts: lists set many of them in a frame, and the memory is only needed while they do.
std::vector<TextPart>& Parts() {
    static auto& parts = *new std::vector<TextPart>;
    return parts;
}
std::vector<Paragraph::Piece>& Pieces() {
    static auto& pieces = *new std::vector<Paragraph::Piece>;
    return pieces;
}

std::shared_ptr<const TextStyle> InColours(const TextStyle& style, const CornerColours& colours) {
    auto changed = std::make_shared<TextStyle>(style);
    changed->Colours = colours;
    return changed;
}

}  // namespace

TextField::TextField() : style_(Packages::DefaultStyle()) {}

void TextField::SetText(std::string text) {
    if (text == text_ || IsDisposed()) return;
    text_ = std::move(text);
    shownLetters_ = Canvas::AllLetters;
    LayAgain();
}

void TextField::ShowLetters(std::uint32_t count) {
    shownLetters_ = count;
    MarkChanged();
}

void TextField::SetVariable(const std::string& name, std::string value) {
    if (!IsDisposed()) variables_.insert_or_assign(name, std::move(value));
}

void TextField::SetStyle(const std::string& name) {
    if (auto style = Kui::Root::Current().Packages().FindStyle(name)) SetStyle(std::move(style));
}

void TextField::SetStyle(std::shared_ptr<const TextStyle> style) {
    if (IsDisposed() || style == style_) return;
    style_ = std::move(style);
    LayAgain();
}

void TextField::SetColours(const CornerColours& colours) {
    SetStyle(InColours(*style_, colours));
}

// ---- Layout

void TextField::LayAgain() {
    if (IsDisposed()) return;
    isLaid_ = false;
    MarkChanged();
    if (fit_ == Fit::Grow) SetSize(Laid().Size());
    if (fit_ == Fit::Lengthen) SetSize({Size().X, Laid().Size().Y});
    RunThrough();
}

const Paragraph& TextField::Laid() {
    if (!isLaid_) {
        Lay(paragraph_);
        isLaid_ = true;
    }
    return paragraph_;
}

void TextField::Lay(Paragraph& paragraph) {
    Lay(paragraph, text_, style_, {Size(), fit_, across_, down_});
}

void TextField::Lay(Paragraph& paragraph, std::string_view text,
                    const std::shared_ptr<const TextStyle>& style, const Paragraph::Room& room) {
    Kui::Root& root = Kui::Root::Current();
    std::vector<TextPart>& parts = Parts();
    std::vector<Paragraph::Piece>& pieces = Pieces();
    ReadMarkup(text, markup_, variables_, parts);
    for (const TextPart& part : parts) {
        Paragraph::Piece piece{.Text = part.Text, .Style = style, .Size = part.Size};
        if (part.Colour) {
            const CornerColours colours = CornerColours::Of(*part.Colour);
            // Neighbours in the same colour share a style.
            const bool isSame = !pieces.empty() && pieces.back().Style->Colours == colours;
            piece.Style = isSame ? pieces.back().Style : InColours(*style, colours);
        }
        if (!part.Picture.empty()) piece.Picture = root.Packages().FindPicture(part.Picture);
        pieces.push_back(std::move(piece));
    }
    // An empty text has the height of a line.
    if (pieces.empty()) pieces.push_back({.Text = {}, .Style = style});
    paragraph.Lay(root.FontList(), pieces, room);
    pieces.clear();
}

std::string TextField::ShownText() const {
    std::vector<TextPart> parts;
    ReadMarkup(text_, markup_, variables_, parts);
    std::string shown;
    for (const TextPart& part : parts)
        if (part.Picture.empty() || !Kui::Root::Current().Packages().TryPicture(part.Picture))
            shown += part.Text;
    return shown;
}

bool TextField::Fits() {
    if (Text().empty()) return true;
    // Whole lines may be a little higher than their visible letters, by this share of the size.
    constexpr float Blank = 0.25f;
    const Vector2 taken = TextSize();
    const float letters = style_->Size * Laid().Shrink();
    return letters >= std::min(SmallestReadable, style_->Size) &&
           (taken.X <= Size().X + 0.5f || fit_ == Fit::Scroll) && taken.Y <= Size().Y + style_->Size * Blank;
}

void TextField::HearResize(const Vector2& formerSize) {
    if (fit_ == Fit::Grow || (fit_ == Fit::Lengthen && formerSize.X == Size().X)) return;
    LayAgain();
}

void TextField::Build(const NodePlan& plan) {
    Node::Build(plan);
    across_ = plan.TextAcross;
    down_ = plan.TextDown;
    fit_ = plan.Fit;
    markup_ = plan.Markup;
    text_ = plan.Text;
    if (!plan.Style.empty()) SetStyle(plan.Style);
    LayAgain();
}

// ---- Drawing

void TextField::Draw(Canvas& canvas) {
    if (text_.empty()) return;
    const Paragraph& laid = Laid();
    if (fit_ != Fit::Scroll || laid.Size().X <= Size().X) return canvas.Write(laid, Vector2(), shownLetters_);
    // In units. The edges of letters reach a little further.
    constexpr float Margin = 4;
    canvas.EnterClip({-Margin, -Margin, Size().X + 2 * Margin, Size().Y + 2 * Margin});
    // On whole pixels, so that the letters keep their distances.
    const float scale = Stage() ? Stage()->ContentScale() : 1;
    canvas.Write(laid, {-std::round(way_ * scale) / scale, 0}, shownLetters_);
    canvas.LeaveClip();
}

void TextField::EnterStage(Kui::Root& root) {
    Node::EnterStage(root);
    RunThrough();
}

void TextField::LeaveStage() {
    StopRunning();
    Node::LeaveStage();
}

void TextField::StopRunning() {
    if (run_) run_->Stop();
    run_ = nullptr;
    way_ = 0;
}

// Moves the text from its beginning to its end, again and again while the field is on a stage. The target of
// the motion is not the field, so Tweens::StopAll for the field leaves it running.
void TextField::RunThrough() {
    StopRunning();
    if (fit_ != Fit::Scroll || !Stage()) return;
    const float way = Laid().Size().X - Size().X;
    if (way <= 0) return;
    Tweens& tweens = Stage()->Tweens();
    Tween& run = tweens.Start(0.0f, way, way / UnitsPerSecond);
    run.SetEase(Ease::Linear).SetDelay(Rest).SetTarget(shared_from_this()).SetTarget(&way_);
    run.OnStep([this](float at) {
        way_ = at;
        if (IsOnScreen()) MarkChanged();
    });
    run.OnEnd([this, &tweens] {
        Tween& rest = tweens.Call(Rest, [this] {
            MarkChanged();
            RunThrough();
        });
        run_ = tweens.Hold(rest.SetTarget(shared_from_this()).SetTarget(&way_));
    });
    run_ = tweens.Hold(run);
}

}  // namespace Kui

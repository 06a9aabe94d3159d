/*
 * Shows a text as one picture on a flat square. Setting the text or font runs Refresh, which
 * measures the letters, breaks the lines, paints them into an alpha picture and puts that into a
 * new material. Everything up to there is measured at size 1 and multiplied by size_ only for
 * width_ and in Place, so a new size needs no new picture. Draw adds the square and leaves the
 * colour to Tint.
 */
#include "platform/engine/view/SceneText.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/engine/assets/Texture.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

namespace {

constexpr float LetterPixels = 96;
constexpr float MostPixels = 4096;
constexpr float Margin = 0.1f;  // for parts of letters that reach beyond their width

}  // namespace

void SceneText::SetText(std::string text) {
    if (text == text_) return;
    text_ = std::move(text);
    Refresh();
}

void SceneText::SetFont(std::shared_ptr<FontAsset> font) {
    font_ = std::move(font);
    Refresh();
}

void SceneText::SetSize(float size) {
    // width_ already contains the old size: a width of 10 at size 2 becomes 15 at size 3.
    width_ = size_ != 0 ? width_ / size_ * size : 0;
    size_ = size;
}

// Clears the measures first, so without a font or text area_ stays zero and Draw adds nothing,
// though the old material remains.
void SceneText::Refresh() {
    width_ = 0;
    area_ = {};
    if (!font_ || !font_->Font || text_.empty()) return;
    std::vector<Fonts::Letter> letters;
    font_->Font->Measure(text_, 1, letters);
    std::vector<Fonts::Line> lines;
    Fonts::BreakLines(letters, std::numeric_limits<float>::max(), lines);
    const float longest = std::ranges::max(lines, {}, &Fonts::Line::Width).Width;
    const float height = font_->Font->Ascent() + font_->Font->Descent();
    width_ = longest * size_;
    // Must be set before DrawPicture, which reads it. A longest line of 5 and two lines of height
    // 1.2 give 5.2 by 2.6.
    area_ = {longest + 2 * Margin, height * static_cast<float>(lines.size()) + 2 * Margin};
    const auto material = std::make_shared<Material>("Picture");
    material->SetTexture(Material::MainTexture, DrawPicture(letters, lines));
    SetMaterials({material});
}

std::shared_ptr<Texture> SceneText::DrawPicture(const std::vector<Fonts::Letter>& letters,
                                                const std::vector<Fonts::Line>& lines) {
    // Long texts get coarser letters: an area 64 wide gets 4096 / 64 = 64 pixels for each unit,
    // not 96.
    const float pixels = std::min(LetterPixels, MostPixels / std::max(area_.X, area_.Y));
    const int width = std::max(static_cast<int>(area_.X * pixels), 1);
    const int height = std::max(static_cast<int>(area_.Y * pixels), 1);
    std::vector<std::byte> bytes(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
    Fonts::GlyphPicture glyph;
    float base = Margin + font_->Font->Ascent();
    for (const Fonts::Line& line : lines) {
        float x = (area_.X - line.Width) / 2;
        // The step also runs after `continue`, so letters that show nothing still take their room.
        for (std::size_t i = line.Begin; i < line.End; x += letters[i++].Advance) {
            if (!letters[i].Glyph.Shows()) continue;
            font_->Font->Draw(letters[i].Glyph, pixels, 0, 0, glyph);
            const int left = static_cast<int>(std::lround(x * pixels)) + glyph.X;
            const int top = static_cast<int>(std::lround(base * pixels)) + glyph.Y;
            // Skips what lies outside the picture: with a left of -3, columns 0 to 2 are left out.
            for (int row = std::max(-top, 0); row < std::min(glyph.Height, height - top); ++row)
                for (int column = std::max(-left, 0); column < std::min(glyph.Width, width - left);
                     ++column) {
                    const auto from = static_cast<std::size_t>(row * glyph.Width + column);
                    const auto to =
                        static_cast<std::size_t>((height - 1 - top - row) * width + left + column);
                    // Boxes of neighbours may overlap; the larger value keeps an empty pixel from
                    // wiping out a letter.
                    bytes[to] = std::max(bytes[to], static_cast<std::byte>(glyph.Coverage[from]));
                }
        }
        base += font_->Font->Ascent() + font_->Font->Descent();
    }
    return Texture::Create(width, height, PixelFormat::Alpha8, std::move(bytes));
}

Matrix SceneText::Place() const {
    return Space::Place({}, Quaternion::Identity, {area_.X * size_, area_.Y * size_, 1}) *
           Object().Transform().ToWorld();
}

BoundingBox SceneText::Bounds() const {
    return Around({Vector3(-0.5f, -0.5f, 0), Vector3(0.5f, 0.5f, 0)}, Place());
}

void SceneText::Draw(const Vector3&, Sheet& sheet) const {
    if (area_ != Vector2()) sheet.AddSquare(Place(), {0, 0, 1, 1}, Tint);
}

void SceneText::Describe(Fields& fields) {
    // Without the material, which Refresh makes.
    fields("sortingOrder", SortingOrder);
    // Hands over the members themselves, not the setters, so Refresh does not run here.
    fields("text", text_);
    fields("font", font_);
    fields("size", size_);
    fields("colour", Tint);
}

}  // namespace Engine

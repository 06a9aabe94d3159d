#pragma once

#include "framework/gui/text/BaseRichTextLayer.h"

// The drawables that RichTextLayer makes.
namespace Varnis::GUI::RichText {

// Letters.
class DrawText final : public Drawable {
public:
    explicit DrawText(Ref<Display::TextLayer> text) : text_(std::move(text)) {}

    // The size of all letters together.
    float CharWidth() const override { return text_->Width(); }
    float CharHeight() const override { return text_->Height(); }
    void Render(Display::Graphics& g, const Region& self, float x, float y, int deltaMS) override;

protected:
    void Disposing() override { text_->Dispose(); }

private:
    Ref<Display::TextLayer> text_;
};

// A picture for each letter.
class DrawImage final : public Drawable {
public:
    DrawImage(TImageRegion image, std::optional<ImageZoom> zoom) : image_(std::move(image)), zoom_(zoom) {}

    float CharWidth() const override { return zoom_ ? zoom_->Width : image_.sw; }
    float CharHeight() const override { return zoom_ ? zoom_->Height : image_.sh; }
    void Render(Display::Graphics& g, const Region& self, float x, float y, int deltaMS) override;

private:
    TImageRegion image_;
    std::optional<ImageZoom> zoom_;
};

// An animation of a sprite while it plays. A frame is shown for longer than `frameMS` milliseconds or, if
// that is 0, for a single step.
class PlayedSprite {
public:
    PlayedSprite(Ref<Cell::Game::CSpriteMeta> sprite, int anim, int frameMS);

    float Width() const { return bounds_.Width(); }
    float Height() const { return bounds_.Height(); }
    const Ref<Cell::Game::CSpriteMeta>& Sprite() const noexcept { return sprite_; }
    int Anim() const noexcept { return anim_; }

    // Draws with the top left corner of the visible part at (x, y).
    void Draw(Display::Graphics& g, float x, float y) const;
    void Step(int deltaMS);

private:
    Ref<Cell::Game::CSpriteMeta> sprite_;
    int anim_;
    int frameMS_;
    Cell::Game::CCD bounds_;
    int frame_ = 0;
    int passedMS_ = 0;
};

// A sprite for each letter.
class DrawSprite final : public Drawable {
public:
    explicit DrawSprite(const Cell::Game::TSpriteMetaAnimateFrame& sprite)
        : sprite_(sprite.sprite, sprite.anim, sprite.sprite->FrameMS()) {}

    float CharWidth() const override { return sprite_.Width(); }
    float CharHeight() const override { return sprite_.Height(); }
    void Render(Display::Graphics& g, const Region& self, float x, float y, int deltaMS) override;

private:
    PlayedSprite sprite_;
};

}  // namespace Varnis::GUI::RichText

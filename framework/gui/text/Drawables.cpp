/*
 * Draws what stands in for a region's letters: a prepared text layer once for the whole region, or
 * a picture or sprite repeated side by side, once per letter.
 */
#include "framework/gui/text/Drawables.h"

namespace Varnis::GUI::RichText {

void DrawText::Render(Display::Graphics& g, const Region&, float x, float y, int) {
    g.DrawTextLayer(*text_, x, y, Display::Anchor::NONE);
}

void DrawImage::Render(Display::Graphics& g, const Region& self, float x, float y, int) {
    g.BeginImage(image_.image);
    const float width = CharWidth(), height = CharHeight();
    for (int i = 0; i < self.CharCount(); ++i)
        g.DrawImageRegion(image_.sx, image_.sy, image_.sw, image_.sh, x + width * static_cast<float>(i), y,
                          width, height);
}

PlayedSprite::PlayedSprite(Ref<Cell::Game::CSpriteMeta> sprite, int anim, int frameMS)
    : sprite_(std::move(sprite)), anim_(anim), frameMS_(frameMS) {
    // An animation without pictures has no size.
    if (const auto bounds = sprite_->getVisibleBounds(anim); bounds && bounds->X1 <= bounds->X2)
        bounds_ = *bounds;
}

void PlayedSprite::Draw(Display::Graphics& g, float x, float y) const {
    // Moves the origin so that the visible part begins at (x, y): with X1 = -8, the sprite is
    // drawn at x + 8.
    sprite_->render(g, anim_, frame_, x - bounds_.X1, y - bounds_.Y1);
}

void PlayedSprite::Step(int deltaMS) {
    // With frameMS_ 100 and steps of 40 ms, the sums 40 and 80 keep the frame, and 120 moves on
    // and starts again at 0.
    passedMS_ += deltaMS;
    if (frameMS_ > 0 && passedMS_ <= frameMS_) return;
    passedMS_ = 0;
    if (const int frames = sprite_->getFrameCount(anim_)) frame_ = (frame_ + 1) % frames;
}

void DrawSprite::Render(Display::Graphics& g, const Region& self, float x, float y, int deltaMS) {
    for (int i = 0; i < self.CharCount(); ++i)
        sprite_.Draw(g, x + sprite_.Width() * static_cast<float>(i), y);
    // Steps once after the loop, so all letters show the same frame and a longer region does not
    // play faster.
    sprite_.Step(deltaMS);
}

}  // namespace Varnis::GUI::RichText

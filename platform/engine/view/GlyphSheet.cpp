#include "platform/engine/view/GlyphSheet.h"

#include <algorithm>

namespace Engine {

GlyphSheet::GlyphSheet(const Fonts::Font& font)
    : font_(font),
      atlas_(font, Side, Side),
      texture_(Engine::Texture::Create(Side, Side, Engine::PixelFormat::Alpha8,
                                       std::vector<std::byte>(std::size_t{Side} * Side))) {}

void GlyphSheet::Update() {
    atlas_.TakeChanges(changes_);
    if (changes_.empty()) return;
    int first = Side, end = 0;
    for (const auto& area : changes_) {
        first = std::min(first, area.Top());
        end = std::max(end, area.Bottom());
    }
    // The rows of the atlas lie from the top down, those of other textures from the bottom up. That is no
    // problem, since texture coordinates from Place count the same way.
    texture_->SetRows(first, std::as_bytes(atlas_.Pixels().subspan(std::size_t(first) * Side,
                                                                   std::size_t(end - first) * Side)));
}

}  // namespace Engine

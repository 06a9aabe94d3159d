#pragma once

#include <memory>
#include <vector>

#include "platform/engine/assets/Texture.h"
#include "platform/fonts/GlyphAtlas.h"

namespace Engine {

// A texture with all letters of a font that are on the screen.
class GlyphSheet {
public:
    // `font` has to outlive it.
    explicit GlyphSheet(const Fonts::Font& font);

    const Fonts::Font& Font() const noexcept { return font_; }
    Fonts::GlyphAtlas& Atlas() noexcept { return atlas_; }
    const std::shared_ptr<Engine::Texture>& Texture() const noexcept { return texture_; }
    // Texture coordinates for a pixel of the atlas.
    static Vector2 Place(float x, float y) { return {x / Side, y / Side}; }
    // Copies new letters of the atlas into the texture.
    void Update();

private:
    static constexpr int Side = 2048;

    const Fonts::Font& font_;
    Fonts::GlyphAtlas atlas_;
    const std::shared_ptr<Engine::Texture> texture_;
    std::vector<Varnis::Geometry::Rectangle> changes_;
};

}  // namespace Engine

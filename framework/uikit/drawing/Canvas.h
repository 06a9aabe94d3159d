#pragma once

#include <array>
#include <span>
#include <vector>

#include "framework/uikit/Affine.h"
#include "framework/uikit/drawing/GlyphSheet.h"
#include "framework/uikit/drawing/Picture.h"

namespace Kui {

class Paragraph;

// Makes the list of what to draw (Engine::Overlay) of what nodes show, from the lowest to the topmost. What
// shares a texture is drawn in one call wherever nothing else lies between, so the order in which nodes come
// matters for what one sees, not for the speed. Takes no memory once it has been through the same.
class Canvas {
public:
    void Begin(const Affine& toScreen);
    void End();
    const Engine::Overlay& Result() const noexcept { return overlay_; }

    // Some letters had no room among those that show, or have shown. It may be there when all is drawn again.
    bool LacksLetters() const noexcept { return lacksLetters_; }

    // ---- For nodes. Places are in units, from the node's upper left corner.

    // In this area, with what lies outside of it.
    void Draw(const Picture& picture, const Rectangle& area, const Colour& colour = {});
    // Only a part of it, and nothing outside: `first` and `last` are corners of that part, as shares.
    void DrawPart(const Picture& picture, const Rectangle& area, const Vector2& first, const Vector2& last,
                  const Colour& colour = {});
    // In one colour. With a sheet that has a white corner, it joins the pictures of that sheet.
    void Fill(const Rectangle& area, const Colour& colour, const Sheet* sheet = nullptr);
    void Write(const Paragraph& paragraph, const Vector2& place);

    // What is drawn until Leave stands in here.
    void Enter(const Affine& toParent, float alpha, const Colour& tint, bool isGrey);
    void Leave() { states_.pop_back(); }
    // Nothing shows outside of the area. Turned ones clip the rectangle around them.
    void EnterClip(const Rectangle& area);
    void LeaveClip() { clips_.pop_back(); }

private:
    struct State {
        Affine ToScreen;
        float Alpha = 1;
        Colour Tint;
        bool IsGrey = false;
    };
    // What has to be the same for things that are drawn together.
    struct Way {
        const Engine::Texture* Texture = nullptr;
        Engine::Overlay::Mix Mix = Engine::Overlay::Mix::Over;
        bool IsGrey = false;
        bool IsClipped = false;
        Rectangle Clip;
        bool operator==(const Way&) const = default;
    };
    // Rectangles of four points each, one after another.
    struct Item {
        Rectangle Area;  // on the screen
        std::uint32_t FirstPoint = 0;
        std::uint32_t Rectangles = 0;
        int Next = -1;  // in its batch
    };
    struct Batch {
        Kui::Canvas::Way Way;
        std::shared_ptr<const Engine::Texture> Texture;
        Rectangle Area;
        int First = -1;
        int Last = -1;
    };

    Colour Mixed(const Colour& colour) const;
    void AddRectangle(const Affine& toScreen, const Rectangle& area, const Vector2& upperLeft,
                      const Vector2& lowerRight, const Colour& colour);
    // All rectangles that were added since `firstPoint`.
    void AddItem(std::uint32_t firstPoint, const std::shared_ptr<const Engine::Texture>& texture,
                 Engine::Overlay::Mix mix);
    Batch& BatchFor(const Way& way, const Rectangle& area);
    bool Touches(const Batch& batch, const Rectangle& area) const;
    GlyphSheet& GlyphsOf(const Fonts::Font& font);
    // `coat` counts from the letters outwards; -1 for the letters themselves.
    void WriteLetters(const Paragraph& paragraph, const Vector2& place, GlyphSheet& glyphs, int coat);

    std::vector<std::unique_ptr<GlyphSheet>> glyphs_;  // one for each font
    Engine::Overlay overlay_;
    std::vector<State> states_;
    std::vector<Rectangle> clips_;  // on the screen
    std::vector<Item> items_;
    std::vector<Batch> batches_;
    bool lacksLetters_ = false;
};

}  // namespace Kui

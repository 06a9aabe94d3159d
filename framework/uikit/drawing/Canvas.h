#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "framework/uikit/Affine.h"
#include "framework/uikit/drawing/Picture.h"
#include "platform/engine/view/GlyphSheet.h"

namespace Kui {

class Paragraph;

// Makes the list of what to draw (Engine::Overlay) of what nodes show, from the lowest to the topmost. What
// shares a texture is drawn in one call wherever nothing else lies between, so the order in which nodes come
// matters for what one sees, not for the speed. What covers the whole screen takes away all that lies below
// it. Takes no memory once it has been through the same.
class Canvas {
public:
    // `screen` is its size in pixels.
    void Begin(const Affine& toScreen, const Vector2& screen);
    void End();
    const Engine::Overlay& Result() const noexcept { return overlay_; }

    // Some letters had no room among those that show, or have shown. It may be there when all is drawn again.
    bool LacksLetters() const noexcept { return lacksLetters_; }

    // ---- For nodes. Places are in units, from the node's upper left corner.

    using Mix = Engine::Overlay::Mix;

    // In this area, with what lies outside of it.
    void Draw(const Picture& picture, const Rectangle& area, Mix mix = Mix::Over);
    // A part of a picture, and nothing outside of it. `First` and `Last` are its corners, as shares.
    struct Part {
        Vector2 First;
        Vector2 Last{1, 1};
    };
    void DrawPart(const Picture& picture, const Rectangle& area, const Part& part, Mix mix = Mix::Over);
    // Only so much of that, clockwise from the top: from 0 to 1.
    void DrawSector(const Picture& picture, const Rectangle& area, const Part& part, float share,
                    Mix mix = Mix::Over);
    // In one colour. With a sheet that has a white corner, it joins the pictures of that sheet.
    void Fill(const Rectangle& area, const Colour& colour, const Sheet* sheet = nullptr);
    // Smooth at its edges. The centre sees all corners, which come clockwise.
    void FillPolygon(const Vector2& centre, std::span<const Vector2> corners, const Colour& colour,
                     const Sheet* sheet = nullptr);
    // Around it, half of the width on either side.
    void DrawLine(std::span<const Vector2> corners, float width, const Colour& colour,
                  const Sheet* sheet = nullptr);
    // Its first letters, or all.
    void Write(const Paragraph& paragraph, const Vector2& place, std::uint32_t letters = AllLetters);
    static constexpr std::uint32_t AllLetters = std::numeric_limits<std::uint32_t>::max();
    // With all below it. Its place, below its parent, begins at `origin`; x, y and z lead right, up and away.
    void Show(const Engine::Handle<Engine::GameObject>& object, const Vector2& origin);

    // What is drawn until Leave stands in here.
    void Enter(const Affine& toParent, float alpha, const Colour& tint, bool isGrey);
    void Leave() { states_.pop_back(); }
    // Nothing shows outside of the area. Turned ones clip the rectangle around them.
    void EnterClip(const Rectangle& area);
    void LeaveClip() { clips_.pop_back(); }
    // What is drawn until LeaveBlur is blurred over about so many units.
    void EnterBlur(float width);
    void LeaveBlur();

    // No camera that shows the world sees it any more, nor all that is below it now.
    static void TakeFromWorld(Engine::GameObject& object);
    // Objects move by themselves, and get others below them. Brings them to their present places, without
    // drawing all again.
    void FollowObjects();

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
        // In the place of triangles.
        Engine::Handle<Engine::GameObject> Object;
        Affine ObjectToScreen;
        float Blur = 0;
        std::uint32_t Blurred = 0;  // how many batches after this one
    };
    struct Corner {
        Vector2 Place;
        Vector2 Texture;
        Kui::Colour Colour;
    };
    struct Solid {
        std::shared_ptr<const Engine::Texture> Texture;
        Vector2 White;
    };

    Colour Mixed(const Colour& colour) const;
    // Before something without any gaps is drawn there.
    void DropWhatIsHiddenBy(const Rectangle& area, const Colour& colour, Mix mix);
    // All that is drawn comes in fours. Three corners are a four with the last one twice.
    void AddFour(const Corner& a, const Corner& b, const Corner& c, const Corner& d);
    static Solid SolidOf(const Sheet* sheet);
    // Between two lines around the same middle. Either can be clear.
    void AddBand(std::span<const Vector2> inner, std::span<const Vector2> outer, const Colour& innerColour,
                 const Colour& outerColour, const Vector2& white);
    // So far outside of these corners.
    std::span<const Vector2> Around(std::span<const Vector2> corners, float distance);
    // How long a pixel is, in units of the node.
    float Pixel() const;
    // Nothing that is drawn later joins what came before.
    Batch& AddAlone(Batch batch);
    void AddRectangle(const Affine& toScreen, const Rectangle& area, const Vector2& upperLeft,
                      const Vector2& lowerRight, const Colour& colour);
    // All rectangles that were added since `firstPoint`.
    void AddItem(std::uint32_t firstPoint, const std::shared_ptr<const Engine::Texture>& texture,
                 Engine::Overlay::Mix mix);
    Batch& BatchFor(const Way& way, const Rectangle& area);
    bool Touches(const Batch& batch, const Rectangle& area) const;
    Engine::GlyphSheet& GlyphsOf(const Fonts::Font& font);
    // `coat` counts from the letters outwards; -1 for the letters themselves.
    void WriteLetters(const Paragraph& paragraph, const Vector2& place, std::uint32_t letters,
                      Engine::GlyphSheet& glyphs, int coat);

    std::vector<std::unique_ptr<Engine::GlyphSheet>> glyphs_;  // one for each font
    Engine::Overlay overlay_;
    Rectangle screen_;
    std::vector<State> states_;
    std::vector<Rectangle> clips_;  // on the screen
    std::vector<Item> items_;
    std::vector<Batch> batches_;
    int firstOpen_ = 0;          // the first batch that can still be joined
    std::vector<int> blurs_;     // that are entered
    std::vector<Vector2> ring_;  // for a moment
    bool lacksLetters_ = false;
};

}  // namespace Kui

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

// Makes a list of what to draw (Engine::Overlay) from what nodes show, from the lowest to the topmost. Things
// with the same texture are drawn in one call if nothing else lies between them. So the order of nodes
// matters for the picture, but not for the speed. Something that covers the whole screen removes all that
// lies below it. Drawing the same again allocates no memory.
class Canvas {
public:
    // `screen` is the size of the screen in pixels.
    void Begin(const Affine& toScreen, const Vector2& screen);
    void End();
    const Engine::Overlay& Result() const noexcept { return overlay_; }

    // Whether some letters found no room in the textures for letters. They may find room when everything is
    // drawn again.
    bool LacksLetters() const noexcept { return lacksLetters_; }

    // ---- For nodes. Places are in units from the upper left corner of the node.

    using Mix = Engine::Overlay::Mix;

    // Draws a picture into this area, and what lies outside of it (Picture::Outside) around it.
    void Draw(const Picture& picture, const Rectangle& area, Mix mix = Mix::Over);
    // A part of a picture, without its Outside. `First` and `Last` are its corners, as shares of the picture.
    struct Part {
        Vector2 First;
        Vector2 Last{1, 1};
    };
    void DrawPart(const Picture& picture, const Rectangle& area, const Part& part, Mix mix = Mix::Over);
    // Draws only a share of that part, from 0 to 1, clockwise from the top.
    void DrawSector(const Picture& picture, const Rectangle& area, const Part& part, float share,
                    Mix mix = Mix::Over);
    // Fills an area with one colour. If `sheet` has a white corner, this is drawn together with pictures of
    // that sheet.
    void Fill(const Rectangle& area, const Colour& colour, const Sheet* sheet = nullptr);
    // The edges are smooth. A straight line must lead from the centre to each corner; corners come clockwise.
    void FillPolygon(const Vector2& centre, std::span<const Vector2> corners, const Colour& colour,
                     const Sheet* sheet = nullptr);
    // Draws a closed line through the corners, with half of its width on either side.
    void DrawLine(std::span<const Vector2> corners, float width, const Colour& colour,
                  const Sheet* sheet = nullptr);
    // Writes the first letters of a paragraph, or all of them.
    void Write(const Paragraph& paragraph, const Vector2& place, std::uint32_t letters = AllLetters);
    static constexpr std::uint32_t AllLetters = std::numeric_limits<std::uint32_t>::max();
    // Shows an object of the world with all objects below it. Its position relative to its parent counts from
    // `origin`; x, y and z lead right, up and away.
    void Show(const Engine::Handle<Engine::GameObject>& object, const Vector2& origin);

    // Places and colours all that is drawn until Leave.
    void Enter(const Affine& toParent, float alpha, const Colour& tint, bool isGrey);
    void Leave() { states_.pop_back(); }
    // Shows nothing outside of the area until LeaveClip. If the node is turned, the rectangle around the area
    // counts.
    void EnterClip(const Rectangle& area);
    void LeaveClip() { clips_.pop_back(); }
    // Blurs all that is drawn until LeaveBlur, over about `width` units.
    void EnterBlur(float width);
    void LeaveBlur();

    // Hides an object, and all that is below it now, from the cameras that show the world.
    static void TakeFromWorld(Engine::GameObject& object);
    // Objects move by themselves, and get others below them. This brings them to their present places without
    // drawing everything again.
    void FollowObjects();

private:
    struct State {
        Affine ToScreen;
        float Alpha = 1;
        Colour Tint;
        bool IsGrey = false;
    };
    // What has to be equal for things that are drawn together.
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
        int Next = -1;  // in the same batch
    };
    struct Batch {
        Kui::Canvas::Way Way;
        std::shared_ptr<const Engine::Texture> Texture;
        Rectangle Area;
        int First = -1;
        int Last = -1;
        // Drawn in place of triangles.
        Engine::Handle<Engine::GameObject> Object;
        Affine ObjectToScreen;
        float Blur = 0;
        std::uint32_t Blurred = 0;  // how many of the following batches are blurred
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
    // Call this before something without any gaps is drawn into the area.
    void DropWhatIsHiddenBy(const Rectangle& area, const Colour& colour, Mix mix);
    // Everything is drawn in rectangles of four corners. A triangle has its last corner twice.
    void AddFour(const Corner& a, const Corner& b, const Corner& c, const Corner& d);
    static Solid SolidOf(const Sheet* sheet);
    // Adds the area between two rings around the same centre. Either ring can be transparent.
    void AddBand(std::span<const Vector2> inner, std::span<const Vector2> outer, const Colour& innerColour,
                 const Colour& outerColour, const Vector2& white);
    // Returns a ring that lies this far outside of the corners, or inside if the distance is negative.
    std::span<const Vector2> Around(std::span<const Vector2> corners, float distance);
    // The length of a pixel, in units of the node.
    float Pixel() const;
    // Adds a batch for itself. What is drawn later joins neither this batch nor an earlier one.
    Batch& AddAlone(Batch batch);
    void AddRectangle(const Affine& toScreen, const Rectangle& area, const Vector2& upperLeft,
                      const Vector2& lowerRight, const Colour& colour);
    // Adds all rectangles whose points were added since `firstPoint`.
    void AddItem(std::uint32_t firstPoint, const std::shared_ptr<const Engine::Texture>& texture,
                 Engine::Overlay::Mix mix);
    Batch& BatchFor(const Way& way, const Rectangle& area);
    bool Touches(const Batch& batch, const Rectangle& area) const;
    Engine::GlyphSheet& GlyphsOf(const Fonts::Font& font);
    // `coat` is the number of an outline or shadow of the letters, from the inside outwards; -1 draws the
    // letters themselves.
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
    std::vector<int> blurs_;     // the first batches of the blurs that are entered
    std::vector<Vector2> ring_;  // the rings that Around returns
    bool lacksLetters_ = false;
};

}  // namespace Kui

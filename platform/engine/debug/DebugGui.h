#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/events/Event.h"
#include "platform/engine/assets/FontAsset.h"
#include "platform/engine/debug/GuiPointer.h"
#include "platform/engine/view/GlyphSheet.h"
#include "platform/engine/view/Overlay.h"
#include "platform/fonts/Lines.h"

namespace Engine {

class MainThread;

// Simple windows for developers, drawn over everything else. Their users draw them anew in each frame, and
// learn from the same calls what was clicked:
//
//     pass_ = Application::Current().DebugGui().OnPass([this](DebugGui& gui) {
//         gui.Window({0, 0, 300, 200}, "Lamps", [&] {
//             if (gui.Button({10, 40, 100, 30}, "All off")) SwitchOff();
//         });
//     });
//
// Places are in pixels from the top left: a window's in the screen, all others in the window or view that
// contains them. Input on a window does not reach what lies below it. Main thread only.
class DebugGui {
public:
    using Rectangle = Varnis::Geometry::RectangleF;
    using Vector2 = Varnis::Geometry::Vector2;
    using Press = GuiPointer::Press;

    // Without a font, windows have no texts.
    void SetFont(std::shared_ptr<FontAsset> font);

    // Calls `draw` once a frame, for as long as the subscription is kept.
    [[nodiscard]] Varnis::Subscription OnPass(std::function<void(DebugGui& gui)> draw) {
        return pass_.Subscribe(std::move(draw));
    }

    // ---- During a pass

    // All presses since the last pass, also those beside windows.
    const std::vector<Press>& Presses() const noexcept { return pointer_.Presses(); }

    // Draws a window, and calls `content` to draw what is in it.
    void Window(const Rectangle& area, std::string_view title, const std::function<void()>& content);
    // Shows a part of a larger content of `size`, from `position` on, which changes when it is scrolled.
    // `content` gets the visible part, and need not draw the rest.
    void ScrollView(const Rectangle& area, Vector2& position, const Vector2& size,
                    const std::function<void(const Rectangle& seen)>& content);

    // Returns whether the button was clicked. `colour` tints its background.
    bool Button(const Rectangle& area, std::string_view text, const Colour& colour = {});
    // Breaks lines at the width of the area, and leaves out lines that do not fit.
    void TextArea(const Rectangle& area, std::string_view text);
    // A picture, stretched over the area.
    void Image(const Rectangle& area, std::shared_ptr<const Texture> picture);
    // The height that a text area needs for the whole text.
    float HeightOf(std::string_view text, float width);

    // ---- For the application and the renderer

    // Removes the events that belong to the visible windows from `arrived`.
    void Hear(std::vector<::Window::Event>& arrived, float screenHeight, double now) {
        pointer_.Hear(arrived, windows_, screenHeight, now);
    }
    void RunPass(MainThread& mainThread);
    const Overlay& Picture() const noexcept { return overlay_; }

private:
    // The window or view whose content is being drawn: its place on the screen, and the visible part.
    struct Room {
        Vector2 Origin;
        Rectangle Clip{-1e6f, -1e6f, 2e6f, 2e6f};
        Rectangle Window;  // the window that contains it
    };
    // Makes an area the current room during its lifetime, and finishes what was drawn in it.
    class Inside;

    Rectangle OnScreen(const Rectangle& area) const {
        return {area.X + room_.Origin.X, area.Y + room_.Origin.Y, area.Width, area.Height};
    }
    void Fill(const Rectangle& area, const Colour& colour);
    // Writes a line in the middle of the area's height, and cuts it at the right end.
    void Write(std::string_view text, const Rectangle& area, float size, const Colour& colour);
    void Write(std::span<const Fonts::Letter> letters, const Rectangle& area, float size,
               const Colour& colour);
    void AddRectangle(std::vector<Overlay::Point>& points, const Rectangle& area, const Rectangle& texture,
                      const Colour& colour);
    void Finish();
    void FinishLayer(std::vector<Overlay::Point>& points, std::shared_ptr<const Texture> picture);
    void BreakLines(std::string_view text, float width);

    Varnis::Event<DebugGui&> pass_;
    GuiPointer pointer_;
    std::vector<Rectangle> windows_;
    std::shared_ptr<FontAsset> font_;
    std::unique_ptr<GlyphSheet> glyphs_;

    Overlay overlay_;
    Room room_;
    // What was drawn in the current room. Texts lie above all backgrounds in it.
    std::vector<Overlay::Point> papers_;
    std::vector<Overlay::Point> texts_;
    std::vector<Fonts::Letter> letters_;

    // The last text of a text area, so that a long one is measured only once.
    struct Broken {
        std::string Text;
        float Width = 0;
        std::vector<Fonts::Letter> Letters;
        std::vector<Fonts::Line> Lines;
    } broken_;
};

}  // namespace Engine

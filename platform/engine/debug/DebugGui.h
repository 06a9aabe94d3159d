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

// Plain windows for developers, drawn over everything else. Whoever wants some draws them anew in each frame,
// and hears there what was done with them:
//
//     pass_ = Application::Current().DebugGui().OnPass([this](DebugGui& gui) {
//         gui.Window({0, 0, 300, 200}, "Lamps", [&] {
//             if (gui.Button({10, 40, 100, 30}, "All off")) SwitchOff();
//         });
//     });
//
// Places are in pixels from the top left: those of a window from that of the screen, all others from that of
// the window or view in which they stand. What lies below a window does not feel the mouse or a finger there.
// Main thread only.
class DebugGui {
public:
    using Rectangle = Varnis::Geometry::RectangleF;
    using Vector2 = Varnis::Geometry::Vector2;
    using Press = GuiPointer::Press;

    // Without one, there are windows and no texts.
    void SetFont(std::shared_ptr<FontAsset> font);

    // Calls `draw` once a frame, for as long as the subscription is kept.
    [[nodiscard]] Varnis::Subscription OnPass(std::function<void(DebugGui& gui)> draw) {
        return pass_.Subscribe(std::move(draw));
    }

    // ---- During a pass

    // All presses since the last pass, also those beside windows.
    const std::vector<Press>& Presses() const noexcept { return pointer_.Presses(); }

    // Each calls `content` to draw what is in there.
    void Window(const Rectangle& area, std::string_view title, const std::function<void()>& content);
    // Shows a part of something larger, from `position` on, which changes as somebody scrolls. `content` is
    // told which part one sees: it leaves out the rest, however much there is.
    void ScrollView(const Rectangle& area, Vector2& position, const Vector2& size,
                    const std::function<void(const Rectangle& seen)>& content);

    // Whether it was clicked. The colour is that of its paper.
    bool Button(const Rectangle& area, std::string_view text, const Colour& colour = {});
    // Lines break at its width, and what is too long is cut.
    void TextArea(const Rectangle& area, std::string_view text);
    // A picture, stretched over the area.
    void Image(const Rectangle& area, std::shared_ptr<const Texture> picture);
    // How high a text area has to be for the whole text.
    float HeightOf(std::string_view text, float width);

    // ---- For the application and whoever draws

    // Takes what belongs to the windows that show.
    void Hear(std::vector<::Window::Event>& arrived, float screenHeight, double now) {
        pointer_.Hear(arrived, windows_, screenHeight, now);
    }
    void RunPass(MainThread& mainThread);
    const Overlay& Picture() const noexcept { return overlay_; }

private:
    // Where contents stand on the screen, and how much of it one sees.
    struct Room {
        Vector2 Origin;
        Rectangle Clip{-1e6f, -1e6f, 2e6f, 2e6f};
        Rectangle Window;  // to which it belongs
    };
    // Lets contents stand in an area. At its end, all that they have drawn is finished.
    class Inside;

    Rectangle OnScreen(const Rectangle& area) const {
        return {area.X + room_.Origin.X, area.Y + room_.Origin.Y, area.Width, area.Height};
    }
    void Fill(const Rectangle& area, const Colour& colour);
    // In the middle of its height, and cut at its right end.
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
    // Of the present room. Letters lie above all papers there.
    std::vector<Overlay::Point> papers_;
    std::vector<Overlay::Point> texts_;
    std::vector<Fonts::Letter> letters_;

    // The text that stood last in a text area, so that long ones are measured once.
    struct Broken {
        std::string Text;
        float Width = 0;
        std::vector<Fonts::Letter> Letters;
        std::vector<Fonts::Line> Lines;
    } broken_;
};

}  // namespace Engine

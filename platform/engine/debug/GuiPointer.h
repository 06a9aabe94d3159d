#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "base/geometry/Rectangle.h"
#include "base/geometry/Vector2.h"
#include "platform/window/Event.h"

namespace Engine {

// What the mouse and a finger do in the windows of the debug GUI. Places are in pixels from the top left.
class GuiPointer {
public:
    using Vector2 = Varnis::Geometry::Vector2;
    using Rectangle = Varnis::Geometry::RectangleF;

    struct Press {
        Vector2 Place;
        int Count = 1;  // 2 for the second one of two quick ones at this place, and so on
    };

    // Takes what belongs to `windows` out of `arrived`: nobody below them hears of it. `now` is in seconds.
    void Hear(std::vector<Window::Event>& arrived, std::span<const Rectangle> windows, float screenHeight,
              double now);
    // All that was heard since the last call has been used.
    void Clear();

    // Each one on the screen, whether a window lies there or not.
    const std::vector<Press>& Presses() const noexcept { return presses_; }
    // Whether somebody pressed `window` in this area and let go there. What lies below another window hears
    // of nothing.
    bool TakeClick(const Rectangle& window, const Rectangle& area);
    // How far something in this area was dragged, or turned by the wheel.
    Vector2 TakeMove(const Rectangle& window, const Rectangle& area);

private:
    // A place, and the window that one sees there.
    struct Spot {
        Vector2 Place;
        Rectangle Window;

        bool IsIn(const Rectangle& window, const Rectangle& area) const {
            return Window == window && area.Contains(Place);
        }
    };
    // Whoever holds a window, until they let go.
    struct Hold {
        std::optional<std::int64_t> Finger;  // none for the mouse
        Spot Begin;
        Vector2 Place;
        bool IsDrag = false;
    };

    // Each tells whether the event belongs to the windows.
    bool Take(const Window::KeyChange& change);
    bool Take(const Window::PointerMove& move);
    bool Take(const Window::WheelTurn& turn);
    bool Take(const Window::FingerChange& change);
    bool Take(const Window::FocusChange& change);
    template <class Other>
    bool Take(const Other&) {
        return false;
    }

    Spot SpotAt(const Vector2& place) const;
    bool IsOnWindow(const Vector2& place) const { return !SpotAt(place).Window.IsEmpty(); }
    Vector2 FromTop(const Vector2& place) const { return {place.X, screenHeight_ - place.Y}; }
    void AddPress(const Vector2& place);
    void Begin(std::optional<std::int64_t> finger, const Vector2& place);
    void Move(std::optional<std::int64_t> finger, const Vector2& place);
    void End(std::optional<std::int64_t> finger);

    std::span<const Rectangle> windows_;  // during Hear only
    float screenHeight_ = 0;
    double now_ = 0;

    Vector2 mouse_;
    int buttonsOfOthers_ = 0;  // which the mouse holds outside of windows
    std::vector<Window::Key> buttons_;
    std::vector<std::int64_t> fingers_;
    std::optional<Hold> hold_;

    std::optional<Press> lastPress_;
    double lastPressTime_ = 0;
    std::vector<Press> presses_;
    std::vector<Spot> clicks_;
    Spot moveBegin_;
    Vector2 move_;
    Spot wheelPlace_;
    float wheel_ = 0;
};

}  // namespace Engine

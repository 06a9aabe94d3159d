#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "base/geometry/Rectangle.h"
#include "base/geometry/Vector2.h"
#include "platform/window/Event.h"

namespace Engine {

// Clicks, drags and wheel turns in the windows of the debug GUI. Places are in pixels from the top left.
class GuiPointer {
public:
    using Vector2 = Varnis::Geometry::Vector2;
    using Rectangle = Varnis::Geometry::RectangleF;

    struct Press {
        Vector2 Place;
        int Count = 1;  // 2 for the second of two quick presses at the same place, and so on
    };

    // Removes events that belong to `windows` from `arrived`, so that nothing below the windows gets them.
    // `now` is in seconds.
    void Hear(std::vector<Window::Event>& arrived, std::span<const Rectangle> windows, float screenHeight,
              double now);
    // Forgets all input so far. Call it at the end of each frame.
    void Clear();

    // All presses on the screen, inside and outside of windows.
    const std::vector<Press>& Presses() const noexcept { return presses_; }
    // Whether `window` was pressed and released in this area. Returns false where another window covers it.
    bool TakeClick(const Rectangle& window, const Rectangle& area);
    // How far the content of this area was dragged, or scrolled by the wheel.
    Vector2 TakeMove(const Rectangle& window, const Rectangle& area);

private:
    // A place, and the topmost window there.
    struct Spot {
        Vector2 Place;
        Rectangle Window;

        bool IsIn(const Rectangle& window, const Rectangle& area) const {
            return Window == window && area.Contains(Place);
        }
    };
    // The finger or mouse button that holds a window, until it is released.
    struct Hold {
        std::optional<std::int64_t> Finger;  // null for the mouse
        Spot Begin;
        Vector2 Place;
        bool IsDrag = false;
    };

    // Each returns whether the event belongs to the windows.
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
    int buttonsOfOthers_ = 0;  // mouse buttons that were pressed outside of windows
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

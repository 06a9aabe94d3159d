#pragma once

#include <deque>
#include <string>

#include "platform/engine/Application.h"
#include "tools/window/Drawing.h"
#include "tools/window/TextField.h"

// Shows all that arrives in the window, once a frame. Sizes and places are in pixels of a 1280 × 720 window,
// from the bottom left of the safe area, and grow with it.
class Panel {
public:
    Panel(Engine::Application& application, Fonts::FontFile font)
        : application_(application), drawing_(std::move(font)) {}

    void Update();
    void Draw();

private:
    using Vector2 = Varnis::Geometry::Vector2;
    using RectangleF = Varnis::Geometry::RectangleF;

    Vector2 Place(const Vector2& place) const { return corner_ + place * scale_; }
    RectangleF Place(const RectangleF& place) const;

    void Measure();
    void Write(const Vector2& start, std::string_view text, Drawing::Colour colour, float size = 18);
    // Draws a box with a title, and returns where its first line begins.
    Vector2 Card(const RectangleF& place, std::string_view title);
    void DrawWindow(const RectangleF& place);
    void DrawHeldKeys(const RectangleF& place);
    void DrawAxes(const RectangleF& place);
    void DrawSticks(const RectangleF& place);
    void DrawArrived(const RectangleF& place);
    void DrawText();
    void DrawPointers();

    Engine::Application& application_;
    Drawing drawing_;
    TextField text_;
    std::deque<std::string> arrived_;  // the latest first
    Vector2 sticks_[2];
    Varnis::Geometry::Rectangle caret_;

    float scale_ = 1;
    Vector2 corner_;
    Vector2 size_;
    RectangleF field_;
};

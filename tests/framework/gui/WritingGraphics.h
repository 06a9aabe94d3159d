/*
 * Turns drawing calls into text, so a test can compare a whole drawing with one string.
 * HearingGraphics reports each call to Heard, which writes a line with the name and the numbers
 * after it.
 */
#pragma once

#include <cmath>
#include <sstream>
#include <string>

#include "framework/gui/display/CountingGraphics.h"

namespace Varnis::GUI::Display {

// Writes down the calls that it gets, with numbers rounded to hundredths.
class WritingGraphics : public HearingGraphics<WritingGraphics> {
public:
    // The overloads of Write take structures apart, so a rectangle adds four numbers: x, y, width,
    // height.
    void Heard(std::string_view call, const auto&... numbers) {
        calls_ << call;
        (Write(numbers), ...);
        calls_ << "\n";
    }
    // Empties the record as well, so the next check sees only later calls.
    std::string Take() { return std::exchange(calls_, {}).str(); }

private:
    void Write(float number) {
        const float rounded = std::round(number * 100) / 100;
        // Rounding -0.001 gives negative zero, which would be written as "-0". The comparison
        // turns it into a plain 0.
        calls_ << " " << (rounded == 0 ? 0 : rounded);
    }
    void Write(const Geometry::Vector2& v) { Write(v.X), Write(v.Y); }
    void Write(const Geometry::RectangleF& r) { Write(r.Location()), Write(r.Size()); }
    void Write(Color color) { calls_ << " " << color.ToString(); }
    void Write(std::span<const Geometry::Vector2> points) {
        for (const Geometry::Vector2& point : points) Write(point);
    }
    template <class T>
    requires std::is_enum_v<T>
    void Write(T value) { calls_ << " " << static_cast<int>(value); }

    std::ostringstream calls_;
};

}  // namespace Varnis::GUI::Display

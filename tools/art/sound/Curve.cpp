/*
 * Reads a curve from text and finds its value at a moment of a note. Read takes point after point
 * off the front of the text, and At looks for the first point still ahead and blends towards it
 * from the one before. At needs at least one point, and Read returns no curve without one.
 */
#include "tools/art/sound/Curve.h"

#include <charconv>
#include <cmath>

namespace Art {

namespace {

// Takes a number from the beginning of the text.
std::optional<double> TakeNumber(std::string_view& text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // from_chars also accepts "inf" and "nan", which are no use as values or times.
    if (error != std::errc() || !std::isfinite(number)) return std::nullopt;
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return number;
}

bool Take(std::string_view& text, char sign) {
    if (!text.starts_with(sign)) return false;
    text.remove_prefix(1);
    return true;
}

}  // namespace

std::optional<Curve> Curve::Read(std::string_view text) {
    Curve curve({});
    do {
        const std::optional<double> value = TakeNumber(text);
        if (!value) return std::nullopt;
        // One x counts for the whole curve: in "4x>2", the 2 is a multiple too.
        if (Take(text, 'x')) curve.isTimesPitch_ = true;
        Point point{*value};
        if (Take(text, '@')) {
            point.at = TakeNumber(text);
            if (!point.at) return std::nullopt;
        }
        curve.points_.push_back(point);
    } while (Take(text, '>'));
    return text.empty() ? std::optional(curve) : std::nullopt;
}

double Curve::At(double time, double length) const {
    double lastValue = points_.front().value;
    double lastTime = 0;
    for (std::size_t i = 0; i < points_.size(); ++i) {
        const double value = points_[i].value;
        // The second of 3 points in a note of 2 seconds falls at 2 * 1 / 2 = 1. The first is set
        // to 0 directly, as a single point would give 0 / 0.
        const double evenly =
            i > 0 ? length * static_cast<double>(i) / static_cast<double>(points_.size() - 1) : 0;
        const double at = points_[i].at.value_or(evenly);
        if (time < at) {
            const double way = (time - lastTime) / (at - lastTime);
            // Halfway from 300 to 900, this gives 300 * 3^0.5, about 520. A ratio needs both
            // values above 0.
            return lastValue > 0 && value > 0 ? lastValue * std::pow(value / lastValue, way)
                                              : lastValue + (value - lastValue) * way;
        }
        lastValue = value;
        lastTime = at;
    }
    return lastValue;
}

}  // namespace Art

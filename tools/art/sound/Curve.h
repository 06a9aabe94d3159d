#pragma once

#include <optional>
#include <string_view>
#include <vector>

namespace Art {

// A value that moves during a note: "300>900@0.05>400" goes from 300 to 900 in 0.05 seconds, and then to 400
// until the end. Points without a time are spread evenly over the note. Between two positive values it moves
// by a constant ratio, otherwise in a straight line.
class Curve {
public:
    struct Point {
        double value;
        std::optional<double> at = {};
    };

    // `points` needs at least one.
    explicit Curve(std::vector<Point> points) : points_(std::move(points)) {}

    // Null when the text is no curve.
    static std::optional<Curve> Read(std::string_view text);

    // The value at `time` seconds after the note began, which is `length` seconds long.
    double At(double time, double length) const;

    // Whether the values are multiples of the note's pitch: "4x" is four times as high.
    bool IsTimesPitch() const noexcept { return isTimesPitch_; }

private:
    std::vector<Point> points_;
    bool isTimesPitch_ = false;
};

}  // namespace Art

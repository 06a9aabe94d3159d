#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "tools/art/sound/Curve.h"
#include "tools/art/sound/Filter.h"

namespace Art {

// What lips and tongue do for each letter of a syllable.
class Mouth {
public:
    static bool CanSay(std::string_view syllable);

    // `syllable` is one for which CanSay is true. It takes `length` seconds. A larger mouth sounds lower.
    Mouth(std::string_view syllable, double length, double size);

    // Sets the mouth to how it is open at that time, in seconds.
    void Move(double time);

    // How much voice and breath there is now.
    double Voice() const noexcept { return voice_; }
    double Breath() const noexcept { return breath_; }

    // The next sample, when `in` comes from the throat.
    double Next(double in);

private:
    std::vector<Curve> curves_;  // three resonances in Hz, voice, breath
    std::array<Filter, 3> throats_;
    double voice_ = 1;
    double breath_ = 0;
};

}  // namespace Art

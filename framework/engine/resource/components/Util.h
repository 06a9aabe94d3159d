#pragma once

namespace Code::Utility {

class Util {
public:
    // The share of `portion` in `max`, 0..1.
    static float NormalizeClamp(float portion, float max) {
        const float share = portion / max;
        return share >= 1 ? 1 : share > 0 ? share : 0;  // not-a-number becomes 0
    }
};

}  // namespace Code::Utility

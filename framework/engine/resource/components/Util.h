#pragma once

namespace Code::Utility {

class Util {
public:
    // What part of `max` the portion is, from 0 to 1.
    static float NormalizeClamp(float portion, float max) {
        const float share = portion / max;
        return share >= 1 ? 1 : share > 0 ? share : 0;  // none of both when it is no number
    }
};

}  // namespace Code::Utility

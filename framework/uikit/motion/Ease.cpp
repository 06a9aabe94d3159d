#include "framework/uikit/motion/Ease.h"

#include <cmath>

namespace Kui {

namespace {

float Cubic(float x) {
    return x * x * x;
}
float Circular(float x) {
    return 1 - std::sqrt(1 - x * x);
}
float Exponential(float x) {
    return x <= 0 ? 0 : std::exp2(10 * (x - 1));
}

float Out(float (*in)(float), float x) {
    return 1 - in(1 - x);
}
float InOut(float (*in)(float), float x) {
    return x < 0.5f ? in(2 * x) / 2 : 1 - in(2 - 2 * x) / 2;
}

}  // namespace

float Shape(Ease ease, float share) {
    if (share <= 0) return 0;
    if (share >= 1) return 1;
    switch (ease) {
        case Ease::Soft:
            return 1 - (1 - share) * (1 - share);
        case Ease::CubicIn:
            return Cubic(share);
        case Ease::CubicOut:
            return Out(Cubic, share);
        case Ease::CubicInOut:
            return InOut(Cubic, share);
        case Ease::CircularIn:
            return Circular(share);
        case Ease::CircularOut:
            return Out(Circular, share);
        case Ease::CircularInOut:
            return InOut(Circular, share);
        case Ease::ExponentialIn:
            return Exponential(share);
        case Ease::ExponentialOut:
            return Out(Exponential, share);
        case Ease::ExponentialInOut:
            return InOut(Exponential, share);
        case Ease::Overshoot: {
            constexpr float Far = 1.70158f;
            const float left = share - 1;
            return 1 + left * left * ((Far + 1) * left + Far);
        }
        case Ease::Linear:
        case Ease::Count:
            break;
    }
    return share;
}

}  // namespace Kui

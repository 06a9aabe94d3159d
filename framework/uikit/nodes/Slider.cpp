#include "framework/uikit/nodes/Slider.h"

#include <algorithm>
#include <cmath>

namespace Kui {

void Slider::HearTouch(TouchPhase phase, const Touch& touch) {
    const Way way = FullBar();
    // A key presses the middle, which is no place that anybody has chosen.
    if (phase == TouchPhase::Ended || touch.Finger == Touch::Key || way.Length <= 0) return;
    MoveTo((FromScreen(touch.Place).X - way.Start) / way.Length);
}

bool Slider::HearArrow(int step) {
    constexpr double Steps = 20;
    MoveTo((std::round(Share() * Steps) + step) / Steps);
    Tell(Events::TouchEnd);
    return true;
}

void Slider::MoveTo(double share) {
    const double former = Value();
    SetValue(Minimum() + (Maximum() - Minimum()) * std::clamp(share, 0.0, 1.0));
    if (Value() != former) Tell(Events::Changed);
}

void Slider::ShowValue() {
    Gauge::ShowValue();
    const auto grip = TryChild("grip");
    if (!grip) return;
    const Way way = FullBar();
    const float middle = grip->Corner().X + grip->Size().X / 2;
    const float end = way.Start + way.Length * static_cast<float>(Share());
    grip->SetPosition(grip->Position() + Vector2(end - middle, 0));
}

}  // namespace Kui

#pragma once

#include "framework/uikit/nodes/ProgressBar.h"

namespace Kui {

// A value that a finger sets: the bar follows the finger, and the child "grip" stands at its end. The arrow
// keys move the value by a twentieth of its range. Events::Changed is raised for each new value, but not when
// code sets one; Events::TouchEnd tells that the player has chosen, also for each press of an arrow key.
class Slider : public Gauge {
public:
    bool TakesFocus() const override { return true; }
    void HearTouch(TouchPhase phase, const Touch& touch) override;
    bool HearArrow(int step) override;
    void ShowValue() override;

protected:
    bool CatchesTouches() const override { return true; }

private:
    void MoveTo(double share);
};

}  // namespace Kui

#pragma once

#include "framework/uikit/nodes/Label.h"

namespace Kui {

// Whatever is pressed. Its look follows the controller "button", which its source may have: page "down" while
// a finger presses it, "selected" while it is selected, "off" when it is switched off, and its first page
// otherwise. It is hit in its whole area.
class Button : public Label {
public:
    ButtonMode Mode() const noexcept { return mode_; }
    void SetMode(ButtonMode mode) noexcept { mode_ = mode; }

    bool IsSelected() const noexcept { return isSelected_; }
    // By code, which nobody hears of.
    void SetSelected(bool isSelected);
    // One that is switched off takes no finger, and looks it.
    bool IsEnabled() const noexcept { return isEnabled_; }
    void SetEnabled(bool isEnabled);

    // As a finger does, also when none could: its listeners hear a click. With `showsPress` it looks pressed
    // for a moment.
    void Click(bool showsPress = false);

    // Whether the back key taps it, when a finger could.
    bool AnswersBack() const noexcept { return answersBack_; }
    void SetAnswersBack(bool answersBack) noexcept { answersBack_ = answersBack; }
    // Whether it has the focus of the keyboard as long as nothing else has it that a finger could tap.
    bool CallsForFocus() const noexcept { return callsForFocus_; }
    void SetCallsForFocus(bool callsForFocus) noexcept { callsForFocus_ = callsForFocus; }

    bool TakesFocus() const override { return true; }
    void HearTouch(TouchPhase phase, const Touch& touch) override;
    void HearClick() override;

protected:
    bool CatchesTouches() const override { return true; }
    void Build(const NodePlan& plan) override;
    void EnterStage(Kui::Root& root) override;

private:
    void ShowState();

    ButtonMode mode_ = ButtonMode::Plain;
    bool isPressed_ = false;
    bool isSelected_ = false;
    bool isEnabled_ = true;
    bool answersBack_ = false;
    bool callsForFocus_ = false;
};

}  // namespace Kui

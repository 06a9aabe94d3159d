#pragma once

#include "framework/uikit/nodes/Label.h"

namespace Kui {

// Something to press. Its look follows the controller "button", if its source has one: page "down" while a
// finger presses it, "selected" while it is selected, "off" while it is switched off, and the first page
// otherwise. A finger hits it anywhere in its area.
class Button : public Label {
public:
    ButtonMode Mode() const noexcept { return mode_; }
    void SetMode(ButtonMode mode) noexcept { mode_ = mode; }

    bool IsSelected() const noexcept { return isSelected_; }
    // Raises no event.
    void SetSelected(bool isSelected);
    // A button that is switched off takes no finger, and looks switched off.
    bool IsEnabled() const noexcept { return isEnabled_; }
    void SetEnabled(bool isEnabled);

    // Clicks as a finger does, even if no finger could reach the button. With `showsPress`, it looks pressed
    // for a moment.
    void Click(bool showsPress = false);

    // Whether the back key taps this button, if a finger could.
    bool AnswersBack() const noexcept { return answersBack_; }
    void SetAnswersBack(bool answersBack) noexcept { answersBack_ = answersBack; }
    // Whether this button has the focus of the keyboard while no other node has it that a finger could tap.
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

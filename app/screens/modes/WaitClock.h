#pragma once

#include <string>

#include "framework/core/util/Format.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// A clock that counts how long a team has been waiting for its match. It has a text, and a controller that
// shows the text.
class WaitClock {
public:
    WaitClock(std::string text, std::string controller)
        : text_(std::move(text)), controller_(std::move(controller)) {}

    // Shows or hides the clock. It always starts at zero.
    void Set(const Kui::Component& view, bool isOn) {
        isOn_ = isOn;
        seconds_ = 0;
        view.Controller(controller_)->Select(isOn);
    }
    void Pass(const Kui::Component& view, double seconds) {
        if (!isOn_) return;
        seconds_ += seconds;
        const int whole = static_cast<int>(seconds_);
        view.Child(text_)->SetText(Varnis::Format("{0}:{1}", whole / 60, whole % 60));
    }

private:
    const std::string text_, controller_;
    bool isOn_ = false;
    double seconds_ = 0;
};

}  // namespace Quen

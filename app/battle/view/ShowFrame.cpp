#include "app/battle/view/ShowFrame.h"

#include <cmath>

#include "platform/engine/Application.h"

namespace Fight {

void ShowFrame::OnCreated() {
    Engine::Application& application = Engine::Application::Current();
    application.Loop().SetFrameRate(100);
    since_ = application.Loop().RealSeconds();
    pass_ = application.DebugGui().OnPass([this](Engine::DebugGui& gui) {
        if (IsOn() && !text_.empty()) gui.TextArea({0, 0, 200, 40}, text_);
    });
}

void ShowFrame::OnUpdate() {
    ++frames_;
    const double now = Object().Home().Loop().RealSeconds(), passed = now - since_;
    if (passed < 1) return;
    text_ = "FPS: " + std::to_string(std::lround(frames_ / passed));
    since_ = now;
    frames_ = 0;
}

}  // namespace Fight

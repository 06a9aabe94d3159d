#include "app/core/UIRoot.h"

#include "app/core/Upstairs.h"

namespace Quen {

void UIRoot::OnUpdate() {
    const Engine::Input& input = Engine::Application::Current().Input();
    const auto& fingers = input.Fingers();
    const bool hasTouched = !fingers.empty() && fingers.front().phase == Window::FingerPhase::Began;
    if (!hasTouched && !input.WentDown(Window::Key::MouseLeft)) return;
    if (Upstairs::Instance().Battle().IsRoundRunning()) return;
    const auto& place = input.Pointer();
    Upstairs::Instance().Windows().PlayClickEffect({place.X, place.Y, 0});
}

}  // namespace Quen

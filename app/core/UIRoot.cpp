#include "app/core/UIRoot.h"

#include <algorithm>

#include "app/core/AudioMixerManager.h"
#include "app/core/Upstairs.h"
#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/text/TextInput.h"

namespace Quen {

void UIRoot::OnUpdate() {
    const Engine::Input& input = Engine::Application::Current().Input();
    const auto isTyped = [](const Window::Event& event) {
        return std::holds_alternative<Window::TextTyped>(event);
    };
    if (std::ranges::any_of(input.Arrived(), isTyped) && Kui::Root::Current().Focus().As<Kui::TextInput>())
        AudioMixerManager::Instance().PlayActiveEffectAudio("Typing");
    // Others may rest on the screen.
    const auto& fingers = input.Fingers();
    const auto finger = std::ranges::find(fingers, Window::FingerPhase::Began, &Engine::Finger::phase);
    const bool hasTouched = finger != fingers.end();
    if (!hasTouched && !input.WentDown(Window::Key::MouseLeft)) return;
    if (Upstairs::Instance().Battle().IsRoundRunning()) return;
    const auto& place = hasTouched ? finger->position : input.Pointer();
    Upstairs::Instance().Windows().PlayClickEffect({place.X, place.Y, 0});
}

}  // namespace Quen

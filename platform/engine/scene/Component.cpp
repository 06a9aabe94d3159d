/*
 * Works out whether a component is on, and reports it only when the answer changes.
 */
#include "platform/engine/scene/Component.h"

#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

Component::Component(GameObject& object) : object_(object), routines_(object.Home().Loop()) {
    routines_.SetActive(object.IsActiveInScene());
}

void Component::SetEnabled(bool enabled) {
    isEnabled_ = enabled;
    UpdateState();
}

void Component::Describe(Fields&) {}

bool Component::OnText(std::string_view, const std::string&) {
    return false;
}

void Component::AnimateBeforeDrawing() {
    hasAnimated_ = false;
    object_.Home().hasNew_ = true;
}

// OnEnabled and OnDisabled may switch the component again, so the state is computed anew each time.
void Component::UpdateState() {
    if (!hasBegun_) return;
    // Routines follow the object and not isEnabled_, so they go on in a component that is merely
    // disabled.
    routines_.SetActive(Exists() && object_.IsActiveInScene());
    const bool isOn = Exists() && isEnabled_ && object_.IsActiveInScene();
    if (isOn == isOn_) return;
    // Stored before the call below, so that a nested UpdateState compares with the new state.
    isOn_ = isOn;
    if (isOn && !hasAnimated_) AnimateBeforeDrawing();
    object_.Home().Loop().MainThread()->Call([&] { isOn ? OnEnabled() : OnDisabled(); });
}

}  // namespace Engine

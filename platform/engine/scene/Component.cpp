#include "platform/engine/scene/Component.h"

#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

Component::Component(GameObject& object) : object_(object), routines_(object.Home().Loop()) {
    routines_.SetActive(object.IsActive());
}

bool Component::OnText(std::string_view, const std::string&) {
    return false;
}

}  // namespace Engine

#include "platform/engine/view/Daylight.h"

#include "platform/engine/Application.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

void Daylight::Describe(Fields& fields) {
    fields("sun", Sun);
}

void Daylight::OnEnabled() {
    Vector3& sun = Application::Current().Surroundings().Sun;
    before_ = sun;
    sun = Space::Turn(Object().Transform().Rotation(), Sun);
}

void Daylight::OnDisabled() {
    Application::Current().Surroundings().Sun = before_;
}

}  // namespace Engine

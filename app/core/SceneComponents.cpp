#include "app/core/SceneComponents.h"

#include <array>

#include "app/core/figures/AvatarCombine.h"
#include "platform/engine/Application.h"
#include "platform/engine/scene/Fields.h"

namespace Quen {

void EnvironmentManager::Describe(Engine::Fields& fields) {
    fields("baseWindPower", baseWindPower);
    fields("baseWindSpeed", baseWindSpeed);
    fields("burstsPower", burstsPower);
    fields("burstsSpeed", burstsSpeed);
    fields("burstsScale", burstsScale);
    fields("microPower", microPower);
    fields("microSpeed", microSpeed);
    fields("microFrequency", microFrequency);
    fields("renderDistance", renderDistance);
    fields("showWind", showWind);
}

void EnvironmentManager::OnUpdate() {
    Engine::Material& values = Engine::Application::Current().Surroundings().Values;
    values.SetNumber("WindPower", baseWindPower);
    values.SetNumber("WindSpeed", baseWindSpeed);
    values.SetNumber("WindBurstsPower", burstsPower);
    values.SetNumber("WindBurstsSpeed", burstsSpeed);
    values.SetNumber("WindBurstsScale", burstsScale);
    values.SetNumber("MicroPower", microPower);
    values.SetNumber("MicroSpeed", microSpeed);
    values.SetNumber("MicroFrequency", microFrequency);
    values.SetNumber("GrassRenderDist", renderDistance);
    values.SetNumber("_WINDDEBUGVIEW_ON", showWind ? 1 : 0);
}

void TargetCam::Describe(Engine::Fields& fields) {
    fields("target", target);
}

void TargetCam::OnUpdate() {
    if (target) Object().Transform().LookAt(target->Transform().Position());
}

std::span<const Engine::ComponentKind> CoreComponents() {
    static const std::array kinds = {
        Engine::ComponentKind::Of<EnvironmentManager>("EnvironmentManager"),
        Engine::ComponentKind::Of<TargetCam>("TargetCam"),
        Engine::ComponentKind::Of<AvatarCombine>("AvatarCombine"),
    };
    return kinds;
}

}  // namespace Quen

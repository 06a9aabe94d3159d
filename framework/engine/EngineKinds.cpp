#include "framework/engine/EngineKinds.h"

#include <array>

#include "framework/engine/tools/AvatarConfig.h"
#include "framework/engine/tools/ConsoleLogOutput.h"
#include "framework/engine/tools/EngineExeLauncher.h"
#include "framework/engine/tools/LightmappingSetting.h"

namespace Varnis::Engine3D {

std::span<const ::Engine::ComponentKind> FrameworkComponents() {
    using ::Engine::ComponentKind;
    static const std::array kinds = {
        ComponentKind::Of<EngineExeLauncher>("EngineExeLauncher"),
        ComponentKind::Of<ConsoleLogOutput>("ConsoleLogOutput"),
        ComponentKind::Of<Kavra::Client::Engine::ConsoleLogOutput>("ClientConsoleLogOutput"),
        ComponentKind::Of<Kavra::Client::Engine::Lightingmap::LightmappingSetting>("LightmappingSetting"),
        ComponentKind::Of<Kavra::Client::Engine::Data::AvatarConfig>("AvatarConfig"),
    };
    return kinds;
}

}  // namespace Varnis::Engine3D

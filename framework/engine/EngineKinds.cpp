#include "framework/engine/EngineKinds.h"

#include <array>

#include "framework/engine/tools/ConsoleLogOutput.h"
#include "framework/engine/tools/EngineExeLauncher.h"

namespace Varnis::Engine3D {

std::span<const ::Engine::ComponentKind> FrameworkComponents() {
    using ::Engine::ComponentKind;
    static const std::array kinds = {
        ComponentKind::Of<EngineExeLauncher>("EngineExeLauncher"),
        ComponentKind::Of<ConsoleLogOutput>("ConsoleLogOutput"),
        ComponentKind::Of<Kavra::Client::Engine::ConsoleLogOutput>("ClientConsoleLogOutput"),
    };
    return kinds;
}

}  // namespace Varnis::Engine3D

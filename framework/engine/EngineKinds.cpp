#include "framework/engine/EngineKinds.h"

#include <array>

#include "framework/engine/tools/EngineExeLauncher.h"

namespace Varnis::Engine3D {

std::span<const ::Engine::ComponentKind> FrameworkComponents() {
    using ::Engine::ComponentKind;
    static const std::array kinds = {
        ComponentKind::Of<EngineExeLauncher>("EngineExeLauncher"),
    };
    return kinds;
}

}  // namespace Varnis::Engine3D

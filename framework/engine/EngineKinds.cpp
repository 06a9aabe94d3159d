#include "framework/engine/EngineKinds.h"

#include <array>

#include "framework/engine/tools/ConsoleLogOutput.h"
#include "framework/engine/resource/components/AudioManager.h"
#include "framework/engine/resource/components/ForceUtil.h"
#include "framework/engine/resource/components/LookAtCamera.h"
#include "framework/engine/tools/EngineExeLauncher.h"

namespace Varnis::Engine3D {

std::span<const ::Engine::ComponentKind> FrameworkComponents() {
    using ::Engine::ComponentKind;
    static const std::array kinds = {
        ComponentKind::Of<EngineExeLauncher>("EngineExeLauncher"),
        ComponentKind::Of<Code::System::AudioManager>("AudioManager"),
        ComponentKind::Of<Code::System::LookAtCamera>("LookAtCamera"),
        ComponentKind::Of<Code::Utility::ForceUtil>("ForceUtil"),
        ComponentKind::Of<ConsoleLogOutput>("ConsoleLogOutput"),
        ComponentKind::Of<Kavra::Client::Engine::ConsoleLogOutput>("ClientConsoleLogOutput"),
    };
    return kinds;
}

}  // namespace Varnis::Engine3D

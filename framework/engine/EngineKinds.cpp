/*
 * Lists the component classes of the framework together with the names they are registered under,
 * so that a scene can create them by name. The list is a constant table that callers see through a
 * span. It includes a private component without behaviour, whose entry keeps its name known for
 * old scenes.
 */
#include "framework/engine/EngineKinds.h"

#include <array>

#include "framework/engine/resource/components/AudioManager.h"
#include "framework/engine/resource/components/ForceUtil.h"
#include "framework/engine/resource/components/LookAtCamera.h"
#include "framework/engine/tools/AnimReplay.h"
#include "framework/engine/tools/AvatarConfig.h"
#include "framework/engine/tools/ConsoleLogOutput.h"
#include "framework/engine/tools/EffectReplay.h"
#include "framework/engine/tools/EngineExeLauncher.h"
#include "framework/engine/tools/FreeCamera.h"
#include "framework/engine/tools/LightmappingSetting.h"
#include "framework/engine/tools/OrbitCamera.h"
#include "framework/engine/tools/ResourceInfo.h"
#include "framework/engine/tools/VoxelAABB.h"

namespace Varnis::Engine3D {

namespace {

// Does nothing. Old scenes may still contain it.
class IgnoreABBuilder final : public ::Engine::Component {
    using Component::Component;
};

}  // namespace

// The span points into the static table below, so it stays valid after the call and nobody has to
// free it.
std::span<const ::Engine::ComponentKind> FrameworkComponents() {
    using ::Engine::ComponentKind;
    // Built once, at the first call. The length follows from the entries, so a new component needs
    // only its own line and its include. Two classes are called ConsoleLogOutput, and the one from
    // Kavra::Client::Engine therefore has the name "ClientConsoleLogOutput".
    static const std::array kinds = {
        ComponentKind::Of<EngineExeLauncher>("EngineExeLauncher"),
        ComponentKind::Of<Code::System::AudioManager>("AudioManager"),
        ComponentKind::Of<Code::System::LookAtCamera>("LookAtCamera"),
        ComponentKind::Of<Code::Utility::ForceUtil>("ForceUtil"),
        ComponentKind::Of<ConsoleLogOutput>("ConsoleLogOutput"),
        ComponentKind::Of<Kavra::Client::Engine::ConsoleLogOutput>("ClientConsoleLogOutput"),
        ComponentKind::Of<Kavra::Client::Engine::Lightingmap::LightmappingSetting>("LightmappingSetting"),
        ComponentKind::Of<Kavra::Client::Engine::Data::AvatarConfig>("AvatarConfig"),
        ComponentKind::Of<ResourceInfo>("ResourceInfo"),
        ComponentKind::Of<AnimReplayController>("AnimReplayController"),
        ComponentKind::Of<EffectReplay>("EffectReplay"),
        ComponentKind::Of<FreeCamera>("FreeCamera"),
        ComponentKind::Of<OrbitCamera>("OrbitCamera"),
        ComponentKind::Of<VoxelAABB>("VoxelAABB"),
        ComponentKind::Of<IgnoreABBuilder>("IgnoreABBuilder"),
    };
    return kinds;
}

}  // namespace Varnis::Engine3D

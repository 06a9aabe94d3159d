#include <array>

#include "platform/engine/animation/Animator.h"
#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/physics/Body.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/physics/MeshCollider.h"
#include "platform/engine/puppets/Puppet.h"
#include "platform/engine/scene/Area.h"
#include "platform/engine/scene/ComponentKinds.h"
#include "platform/engine/sound/AudioListener.h"
#include "platform/engine/sound/AudioSource.h"
#include "platform/engine/view/Camera.h"
#include "platform/engine/view/CameraFlight.h"
#include "platform/engine/view/Daylight.h"
#include "platform/engine/view/FlatPicture.h"
#include "platform/engine/view/Renderers.h"
#include "platform/engine/view/SceneText.h"

namespace Engine {

std::span<const ComponentKind> EngineComponents() {
    static const std::array kinds = {
        ComponentKind::Of<Animator>("Animator"),
        ComponentKind::Of<Camera>("Camera"),
        ComponentKind::Of<MeshRenderer>("MeshRenderer"),
        ComponentKind::Of<FigureRenderer>("FigureRenderer"),
        ComponentKind::Of<AudioSource>("AudioSource"),
        ComponentKind::Of<AudioListener>("AudioListener"),
        ComponentKind::Of<ParticleSystem>("ParticleSystem"),
        ComponentKind::Of<Collider>("Collider"),
        ComponentKind::Of<MeshCollider>("MeshCollider"),
        ComponentKind::Of<Body>("Body"),
        ComponentKind::Of<CameraFlight>("CameraFlight"),
        ComponentKind::Of<Puppet>("Puppet"),
        ComponentKind::Of<SceneText>("SceneText"),
        ComponentKind::Of<Area>("Area"),
        ComponentKind::Of<FlatPicture>("FlatPicture"),
        ComponentKind::Of<Daylight>("Daylight"),
    };
    return kinds;
}

}  // namespace Engine

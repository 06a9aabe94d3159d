#include <array>

#include "platform/engine/scene/ComponentKinds.h"
#include "platform/engine/view/Camera.h"
#include "platform/engine/view/Renderers.h"

namespace Engine {

std::span<const ComponentKind> EngineComponents() {
    static const std::array kinds = {
        ComponentKind::Of<Camera>("Camera"),
        ComponentKind::Of<MeshRenderer>("MeshRenderer"),
        ComponentKind::Of<FigureRenderer>("FigureRenderer"),
    };
    return kinds;
}

}  // namespace Engine

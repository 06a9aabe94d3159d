#include "framework/engine/tools/BoundsExt.h"

#include "platform/engine/physics/Collider.h"
#include "platform/engine/view/Renderers.h"

namespace Varnis::Engine3D::BoundsExt {

using Geometry::BoundingBox;

namespace {

template <class T, class BoxOf>
BoundingBox Around(const ::Engine::GameObject& object, const BoxOf& boxOf) {
    BoundingBox around;
    for (const auto& component : object.FindComponents<T>())
        around = BoundingBox::CreateMerged(around, boxOf(*component));
    return around;
}

BoundingBox BoxOf(const ::Engine::Renderer& renderer) {
    return renderer.Bounds();
}

}  // namespace

BoundingBox CalculateColliderBounds(const ::Engine::GameObject& object) {
    return Around<::Engine::Collider>(
        object, [](const ::Engine::Collider& collider) { return collider.Solid().Around(); });
}

BoundingBox CalculateMeshBounds(const ::Engine::GameObject& object) {
    return Around<::Engine::MeshRenderer>(object, BoxOf);
}

BoundingBox CalculateRendererBounds(const ::Engine::GameObject& object) {
    return Around<::Engine::Renderer>(object, BoxOf);
}

}  // namespace Varnis::Engine3D::BoundsExt

/*
 * Walks the root objects of a scene, without descending into their children, to find a camera or
 * objects by name.
 */
#include "framework/engine/tools/SceneExt.h"

#include <algorithm>
#include <iterator>

namespace Varnis::Engine3D::SceneExt {

using ::Engine::GameObject;

::Engine::Handle<::Engine::Camera> GetMainCamera(const ::Engine::Scene& scene) {
    // The order of Roots() decides: with cameras on the second and third root, the second root's
    // camera is returned.
    for (const GameObject* const root : scene.Roots())
        if (const auto camera = root->GetComponent<::Engine::Camera>()) return camera;
    return nullptr;
}

GameObject* GetRootObject(const ::Engine::Scene& scene, std::string_view childName) {
    // When several roots share the name, the first one wins; GetRootObjects returns them all in
    // root order.
    const auto found = std::ranges::find(scene.Roots(), childName, &GameObject::Name);
    return found != scene.Roots().end() ? *found : nullptr;
}

std::vector<GameObject*> GetRootObjects(const ::Engine::Scene& scene, std::string_view childName) {
    std::vector<GameObject*> found;
    std::ranges::copy_if(scene.Roots(), std::back_inserter(found),
                         [&](const GameObject* root) { return root->Name() == childName; });
    return found;
}

}  // namespace Varnis::Engine3D::SceneExt

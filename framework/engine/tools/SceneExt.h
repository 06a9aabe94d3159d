#pragma once

#include <string_view>
#include <vector>

#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Scene.h"
#include "platform/engine/view/Camera.h"

// Finds objects at the root of a scene.
namespace Varnis::Engine3D::SceneExt {

// The first camera that stands on a root object itself; null when there is none.
::Engine::Handle<::Engine::Camera> GetMainCamera(const ::Engine::Scene& scene);
// Null when there is none.
::Engine::GameObject* GetRootObject(const ::Engine::Scene& scene, std::string_view childName);
std::vector<::Engine::GameObject*> GetRootObjects(const ::Engine::Scene& scene, std::string_view childName);

}  // namespace Varnis::Engine3D::SceneExt

#pragma once

#include "platform/engine/AsyncOperation.h"
#include "platform/engine/scene/Scene.h"

namespace Engine {

// A change of scenes, which takes place at the beginning of the next frame.
class SceneLoad final : public AsyncOperation {
public:
    // The new scene. Null until the load is done, and again when that scene has ended.
    const Handle<Engine::Scene>& Scene() const noexcept { return scene_; }

private:
    friend class Scenes;
    using AsyncOperation::AsyncOperation;

    Handle<Engine::Scene> scene_;
};

}  // namespace Engine

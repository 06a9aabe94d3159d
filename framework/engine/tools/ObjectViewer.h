#pragma once

#include <memory>
#include <string>

#include "framework/engine/tools/FreeCamera.h"
#include "framework/engine/tools/OrbitCamera.h"
#include "framework/engine/tools/ResourceInfo.h"
#include "platform/engine/debug/DebugGui.h"

namespace Varnis::Engine3D {

// Shows an object from all sides, plays its animations and effects, and describes it in a window. This
// component belongs on the object of a camera, which it moves.
class ObjectViewer final : public ::Engine::Component {
public:
    using Component::Component;

    // Shows a copy of `original`, in place of the object before.
    void Show(const ::Engine::GameObject& original, const std::string& title);

private:
    using DebugGui = ::Engine::DebugGui;

    void OnCreated() override;
    void OnDestroyed() override;

    void OnGui(DebugGui& gui);
    void DrawWindow(DebugGui& gui, const DebugGui::Rectangle& area);
    void SetFlying(bool isFlying);
    void Replay();
    void Pause();

    ::Engine::Handle<::Engine::GameObject> shown_;
    std::string description_;
    std::shared_ptr<::Engine::Texture> preview_;  // null for an object that consists of effects only
    DebugGui::Vector2 scrolled_;
    ::Engine::Handle<OrbitCamera> orbit_;
    ::Engine::Handle<FreeCamera> free_;
    Subscription pass_;
};

}  // namespace Varnis::Engine3D

#pragma once

#include <memory>

#include "app/battle/view/CameraController.h"

namespace Fight {

// The touch controls of a battle that is shown without the game around it. They are hidden while keys steer.
class FightUI final : public Engine::Component {
public:
    using Component::Component;

    bool usePCInput = true;
    Engine::Handle<Engine::GameObject> mobilelUI;
    Engine::Handle<CameraController> cameraControl;
    const std::shared_ptr<CameraAxes> cameraAxes = std::make_shared<CameraAxes>();

private:
    void OnStart() override {
        if (mobilelUI) mobilelUI->SetActive(!usePCInput);
        if (!usePCInput && cameraControl) cameraControl->BindUI(cameraAxes);
    }
    void OnUpdate() override { cameraAxes->Update(); }
};

// A joystick that appears where a finger touches the screen.
class ShowJoystick {
public:
    CameraAxes inputAxes;

    void OnPointerDown(const Engine::Vector2& point) { place_ = point; }
    void OnBeginDrag() { inputAxes.OnBeginDrag(); }
    void OnDrag(const Engine::Vector2& delta) { inputAxes.OnDrag(delta); }
    void OnEndDrag() { inputAxes.OnEndDrag(); }

    // Where the finger touched the screen, in pixels.
    const Engine::Vector2& Place() const noexcept { return place_; }

private:
    Engine::Vector2 place_;
};

}  // namespace Fight

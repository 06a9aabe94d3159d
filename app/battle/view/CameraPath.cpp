#include "app/battle/view/CameraPath.h"

#include "platform/engine/Application.h"

namespace Fight {

void CameraPath::PlayPath(int index, std::function<void()> endEvent) {
    const auto& flights = Object().Transform().Children();
    const auto number = static_cast<std::size_t>(index);
    Engine::Log& log = Engine::Application::Current().Log();
    if (number >= flights.size()) return log.Error("没有" + std::to_string(index + 1) + "号相机路径");
    if (number >= playTime.size()) return log.Error("没有配置" + std::to_string(index + 1) + "号相机时间");

    StopPathImmediately();
    Engine::Scenes& scenes = Object().Home();
    if (!traveller_) traveller_ = scenes.Create("FreeCamera");
    nowPath_ = flights[number]->GetComponent<Engine::CameraFlight>();
    const float seconds = playTime[number];
    lastTime_ = scenes.Loop().RealSeconds();
    timers_.Call(seconds + 0.1, [this, endEvent = std::move(endEvent)] {
        StopPathImmediately();
        if (endEvent) endEvent();
    });
    if (nowPath_) nowPath_->Play(*traveller_, seconds);
}

void CameraPath::StopPathImmediately() {
    timers_.StopAll(nullptr);
    if (nowPath_) nowPath_->Stop();
    nowPath_ = nullptr;
}

void CameraPath::OnLateUpdate() {
    if (nowPath_ && targetCamera) {
        Engine::Transform& camera = targetCamera->Transform();
        camera.SetPosition(traveller_->Transform().Position());
        camera.SetRotation(traveller_->Transform().Rotation());
    }
    const double now = Object().Home().Loop().RealSeconds();
    timers_.Step(now - lastTime_, now - lastTime_);
    lastTime_ = now;
}

}  // namespace Fight

#include "app/battle/runtime/WatchedCourse.h"

#include "platform/engine/Application.h"

namespace Fight {

using namespace Simulation;

WatchedCourse* WatchedCourse::Current() {
    const auto& all = Engine::Application::Current().Scenes().FindComponents<WatchedCourse>();
    return all.empty() ? nullptr : static_cast<WatchedCourse*>(all.back());
}

const Frame* WatchedCourse::VerifiedFrame() const {
    return game_ ? static_cast<const Frame*>(game_->VerifiedFrame()) : nullptr;
}

const Frame* WatchedCourse::PredictedFrame() const {
    return game_ ? static_cast<const Frame*>(game_->PredictedFrame()) : nullptr;
}

const Role* WatchedCourse::LocalRole() const {
    const Frame* const frame = PredictedFrame();
    return frame ? frame->TryGet<Role>(LocalPlayerRef) : nullptr;
}

}  // namespace Fight

#include "framework/engine/resource/world/WorldSystem.h"

#include <algorithm>

namespace Code::System::World {

void BaseSystem::Disposing() {
    WorldSystem::ReleaseSystem(*this);
}

void WorldSystemImpl::AddSystem(std::unique_ptr<BaseSystem> system) {
    BaseSystem& added = *system;
    owned_.push_back(std::move(system));
    systems_.push_back(&added);
    added.Create();
}

void WorldSystemImpl::ReleaseSystem(BaseSystem& system) {
    const auto place = std::ranges::find(systems_, &system);
    if (place == systems_.end()) return;
    *place = nullptr;
    system.Dispose();
}

void WorldSystemImpl::OnUpdate() {
    std::erase(systems_, nullptr);
    const auto deltaTime = static_cast<float>(Object().Home().Loop().FrameSeconds());
    for (std::size_t i = systems_.size(); i-- > 0;) {
        if (systems_[i]) systems_[i]->Update(deltaTime);
    }
}

}  // namespace Code::System::World

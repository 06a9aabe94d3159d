/*
 * Holds a handle to each watched wrapper, keyed by its address, and in each update disposes of
 * those whose object is gone.
 */
#include "framework/engine/resource/objects/WrapGOWatchSystem.h"

namespace Code::System::WrapGOWatch {

void WrapGOWatchSystemImpl::Add(const Wrap& wrap) {
    if (!SceneObjectOf(wrap))
        Engine::Application::Current().Log().Error("The wrapper or its scene object is missing!");
    // A pooled wrapper keeps its address across uses, so a handle from an earlier use is replaced
    // here.
    if (wrap) wrapGoes_.insert_or_assign(wrap.Get(), wrap);
}

Wrap WrapGOWatchSystemImpl::Get(const Engine::Handle<Engine::GameObject>& obj) const {
    if (!obj) return nullptr;
    for (const auto& [_, wrap] : wrapGoes_)
        if (SceneObjectOf(wrap) == obj) return wrap;
    return nullptr;
}

void WrapGOWatchSystemImpl::ForceUpdate() {
    // Dispose can call Remove, as WrapScene::Clear does, and erase from this map, so it waits
    // until the iteration is over.
    std::erase_if(wrapGoes_, [this](const auto& watched) {
        if (SceneObjectOf(watched.second)) return false;
        gone_.push_back(watched.second);
        return true;
    });
    for (const Wrap& wrap : gone_) wrap.Dispose();
    gone_.clear();
}

void WrapGOWatchSystemImpl::Disposing() {
    SingleSystem::Disposing();
    // Only the handles go; whoever owns the wrappers still has to dispose of them.
    wrapGoes_.clear();
}

void WrapGOWatchSystem::Remove(const Wrap& wrap) {
    if (!wrap) {
        Engine::Application::Current().Log().Error("wrap is null!");
    } else if (auto* const system = WrapGOWatchSystemImpl::Find()) {
        system->Remove(*wrap);
    }
}

}  // namespace Code::System::WrapGOWatch

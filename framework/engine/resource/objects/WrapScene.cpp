/*
 * Load takes the bundle and starts to load the first scene template in it by name; IsLoaded and
 * Scene then read the progress from the load. Clear goes the opposite way: the scene is removed
 * first, then the bundle it came from is given back.
 */
#include "framework/engine/resource/objects/WrapScene.h"

#include <utility>

#include "framework/engine/resource/bundles/ABSystemImpl.h"
#include "framework/engine/resource/objects/WrapGOWatchSystem.h"
#include "platform/engine/assets/Template.h"

namespace Code::System::Resource {

bool WrapScene::Load(Pool::Pooled<AB::WrapBundle> bundle, bool additive) {
    // The reference is taken before the search, so Clear gives it back even after a false result.
    Bundle = std::move(bundle);
    url_ = Bundle->BundleLoader->Url();
    isAdded_ = additive;
    for (const Engine::BundleContents::Item& item : Bundle->Bundle()->Items()) {
        if (!std::dynamic_pointer_cast<Engine::SceneTemplate>(item.Asset)) continue;
        Engine::Scenes& scenes = Engine::Application::Current().Scenes();
        load_ = additive ? scenes.Add(item.Asset->Name()) : scenes.Load(item.Asset->Name());
        return true;
    }
    return false;
}

const Engine::Handle<Engine::GameObject>& WrapScene::SceneObject() const {
    return SceneObjectOf(Pool::Pooled<IWrapGO>());
}

void WrapScene::Clear() {
    if (auto* const watch = WrapGOWatch::WrapGOWatchSystemImpl::Find()) watch->Remove(*this);
    // If the system that has loaded the bundle no longer exists, all scenes have ended.
    const auto load = std::exchange(load_, nullptr);
    if (load && isAdded_ && AB::ABSystemImpl::Find()) Engine::Application::Current().Scenes().Remove(load);
    // The member is empty before Dispose runs, so a second Clear finds nothing to give back.
    std::exchange(Bundle, nullptr).Dispose();
    url_.clear();
}

void WrapScene::Dispose() {
    Clear();
    Pool::ObjectPool<WrapScene>::Release(*this);
}

}  // namespace Code::System::Resource

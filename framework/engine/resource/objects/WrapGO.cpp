/*
 * Copies the root of a template asset into a scene, and owns the copy together with the asset's
 * wrapper. CacheOrClear hands both to the cache or ends them, and Dispose clears the wrapper
 * before it returns to its pool.
 */
#include "framework/engine/resource/objects/WrapGO.h"

#include "framework/engine/resource/objects/WrapGOCache.h"
#include "framework/engine/resource/objects/WrapGOWatchSystem.h"
#include "framework/engine/resource/pool/ObjectPool.h"

namespace Code::System::Resource {

void WrapGO::Init(TemplateAsset asset, const Engine::Handle<Engine::GameObject>& parent,
                  Pool::Pooled<WrapGOCache> cache, std::string name) {
    WrapAsset = std::move(asset);
    Cache = std::move(cache);
    name_ = std::move(name);
    const auto made = WrapAsset ? WrapAsset->Asset() : nullptr;
    // Without an asset the wrapper stays without an object, and CacheOrClear then disposes of it.
    if (!made) return;
    const Engine::GameObject& original = *made->Root();
    const Pool::Pooled self(*this);
    const auto copy = original.Home().Copy(original, parent.Get(), Engine::Stays::PlaceBelowParent);
    // A component of the copy may have disposed of this wrapper.
    if (self) {
        object_ = copy;
    } else if (copy) {
        copy->Destroy();
    }
}

void WrapGO::CacheOrClear(float delaySec) {
    const Pool::Pooled self(*this);
    if (object_ && Cache) {
        Cache->Release(self, delaySec);
    } else {
        self.Dispose();
    }
}

void WrapGO::Clear() {
    std::exchange(WrapAsset, nullptr).Dispose();
    if (auto* const watch = WrapGOWatch::WrapGOWatchSystemImpl::Find()) watch->Remove(*this);
    Cache = nullptr;
    // The field is emptied first, so code that runs during the destruction no longer finds the
    // object here.
    if (const auto object = std::exchange(object_, nullptr)) object->Destroy();
    name_.clear();
}

void WrapGO::Dispose() {
    Clear();
    Pool::ObjectPool<WrapGO>::Release(*this);
}

}  // namespace Code::System::Resource

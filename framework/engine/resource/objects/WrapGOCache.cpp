/*
 * A wrapper leaves its owner through Release, waits out the delay in a tick, and then goes into an
 * LRU store and below an inactive root object, from where Get brings it back. Store and root are
 * made on first use. Clear drops both, and a tick that is still pending then disposes of its
 * wrapper, unless the store has been made anew.
 */
#include "framework/engine/resource/objects/WrapGOCache.h"

#include "framework/engine/resource/objects/WrapGOWatchSystem.h"
#include "framework/engine/resource/world/TickSystem.h"

namespace Code::System::Resource {

using Pool::Pooled;

Pooled<WrapGO> WrapGOCache::Get(const std::string& url) {
    while (const std::optional<Pooled<WrapGO>> stored = Cache().Get(url)) {
        const Pooled<WrapGO>& wrap = *stored;
        if (!wrap->SceneObject()) {
            wrap.Dispose();
            continue;
        }
        wrap->SetCache(Pooled(*this));
        wrap->Transform()->SetParent(nullptr, Engine::Stays::PlaceBelowParent);
        return wrap;
    }
    return nullptr;
}

void WrapGOCache::Release(const Pooled<WrapGO>& wrap, float delaySec) {
    // This needs a live handle, so it comes before Take, which leaves `wrap` empty.
    WrapGOWatch::WrapGOWatchSystem::Remove(wrap);
    const Pooled<WrapGO> taken = wrap.Take();
    const auto keep = [cache = Pooled(*this), taken](std::int64_t, std::int32_t) {
        if (!taken) return;
        taken->SetCache(nullptr);
        if (cache && cache->cache_ && taken->SceneObject()) {
            cache->Keep(taken);
        } else {
            taken.Dispose();
        }
    };
    Tick::TickSystem::Tick(delaySec, keep, 1);
}

void WrapGOCache::Keep(const Pooled<WrapGO>& wrap) {
    wrap->Transform()->SetParent(&RootTrans(), Engine::Stays::PlaceBelowParent);
    // This may evict: with a capacity of 20, the 21st wrapper pushes out the oldest, and OnRemove
    // disposes of it.
    cache_->Release(wrap->Key(), wrap);
}

WrapGOCache::Store& WrapGOCache::Cache() {
    if (!cache_) cache_.emplace([](const Pooled<WrapGO>& wrap) { wrap.Dispose(); });
    return *cache_;
}

Engine::GameObject& WrapGOCache::RootTrans() {
    if (!root_) {
        root_ = Engine::Application::Current().Scenes().Create("[" + Name + "]");
        root_->SetActive(false);
        root_->KeepAcrossScenes();
    }
    return *root_;
}

void WrapGOCache::Clear() {
    // Resetting the store alone would dispose of nothing, because destroying a Pooled does not end
    // the use.
    if (cache_) cache_->Clear();
    cache_.reset();
    if (const auto root = std::exchange(root_, nullptr)) root->Destroy();
}

void WrapGOCache::Dispose() {
    Clear();
    Pool::ObjectPool<WrapGOCache>::Release(*this);
}

}  // namespace Code::System::Resource

#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "framework/engine/resource/bundles/Loader.h"
#include "framework/engine/resource/pool/ObjectPool.h"

namespace Code::System::AB {

// All loaders of one kind, by their keys. A TLoader also has
//
//     bool IsDone()     which goes on with the load; true when nobody waits any more
//     void Abandon()    which forgets who waits, without a word
//
// and none of what it calls can get in the way: callbacks may ask for things and give them back at any time.
template <class TLoader>
class LoaderQueue {
public:
    using LoaderHandle = Pool::Pooled<TLoader>;

    ~LoaderQueue() {
        for (const auto& [key, loader] : loaders_) {
            if (!loader) continue;
            loader->Abandon();
            loader.Dispose();
        }
    }

    // Null when there is none.
    LoaderHandle Find(const std::string& key) const {
        const auto found = loaders_.find(key);
        return found != loaders_.end() ? found->second : nullptr;
    }
    void Add(const std::string& key, const LoaderHandle& loader) {
        loaders_.insert_or_assign(key, loader);
        Load(loader);
    }

    void CountReferences(std::map<std::string, std::int32_t>& counts) const {
        for (const auto& [key, loader] : loaders_) counts[key] = loader->RefCount();
    }

    // From the next pass on. It may be among them already.
    void Load(const LoaderHandle& loader) {
        if (!std::exchange(loader->isInLoadingQueue_, true)) loadings_.push_back(loader);
    }

    // Somebody needs it no more. When nobody does, it goes in the next pass, unless somebody asks before.
    void Release(const LoaderHandle& loader) {
        loader->Release();
        if (loader->RefCount() > 0) return;
        EndLoading(loader);
        if (!std::exchange(loader->isInUnloadingQueue_, true)) unloadings_.push_back(loader);
    }

    void UnloadUnused() {
        for (const LoaderHandle& loader : std::exchange(unloadings_, {})) {
            if (!loader) continue;
            loader->isInUnloadingQueue_ = false;
            if (loader->RefCount() != 0) continue;
            loaders_.erase(loader->Key());
            EndLoading(loader);
            loader.Dispose();
        }
    }

    void ContinueLoading() {
        const std::size_t count = loadings_.size();
        for (std::size_t i = 0; i < count; ++i) {
            const LoaderHandle loader = loadings_[i];
            // Meanwhile it may have left, and stand in another place.
            if (loader && loader->IsDone() && loadings_[i] == loader) EndLoading(loader);
        }
        std::erase(loadings_, nullptr);
    }

private:
    // Leaves a gap, since a pass may be running.
    void EndLoading(const LoaderHandle& loader) {
        if (std::exchange(loader->isInLoadingQueue_, false))
            std::ranges::replace(loadings_, loader, LoaderHandle());
    }

    std::unordered_map<std::string, LoaderHandle> loaders_;
    std::vector<LoaderHandle> loadings_;
    std::vector<LoaderHandle> unloadings_;
};

}  // namespace Code::System::AB

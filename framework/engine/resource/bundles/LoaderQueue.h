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

// All loaders of one kind, by their keys. A TLoader needs two more functions:
//
//     bool IsDone()     which goes on with the load; true when nobody waits any more
//     void Abandon()    which forgets who waits, without a word
//
// Callbacks may ask for things and give them back at any time, also while a pass is running.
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

    // Null when there is no loader with this key.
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

    // Lets the loader work from the next pass on. It may be in the list already.
    void Load(const LoaderHandle& loader) {
        if (!std::exchange(loader->isInLoadingQueue_, true)) loadings_.push_back(loader);
    }

    // Gives back one reference. A loader without references is unloaded in the next pass, unless somebody
    // asks for it before.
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
            // The loader may have left the list during the call, and stand in another place by now.
            if (loader && loader->IsDone() && loadings_[i] == loader) EndLoading(loader);
        }
        std::erase(loadings_, nullptr);
    }

private:
    // Leaves a gap in the list, because a pass may be running.
    void EndLoading(const LoaderHandle& loader) {
        if (std::exchange(loader->isInLoadingQueue_, false))
            std::ranges::replace(loadings_, loader, LoaderHandle());
    }

    std::unordered_map<std::string, LoaderHandle> loaders_;
    std::vector<LoaderHandle> loadings_;
    std::vector<LoaderHandle> unloadings_;
};

}  // namespace Code::System::AB

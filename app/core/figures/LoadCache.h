#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>

#include "framework/core/threading/Task.h"
#include "framework/engine/resource/pool/Pooled.h"

namespace Quen {

// Keeps what was loaded by its name, until it is removed. Several requests during a load wait for the same
// load. A load that fails is not kept: all who wait for it get the error, and the next request tries again.
//
//     const Pooled<WrapGO> hat = co_await hats.Get("hat", [] { return LoadHat(); });
template <class Wrap>
class LoadCache {
public:
    using Loaded = Code::System::Pool::Pooled<Wrap>;

    LoadCache() = default;
    ~LoadCache() {
        Clear();
        entries_->IsOver = true;
    }
    LoadCache(const LoadCache&) = delete;
    LoadCache& operator=(const LoadCache&) = delete;

    // Gives what has this name, and calls `load` if it is neither there nor loading. `load` gives a wrapper
    // that is not empty, or raises an error.
    Varnis::Task<Loaded> Get(const std::string& name, const std::function<Varnis::Task<Loaded>()>& load) {
        if (const Loaded ready = Find(name)) return Varnis::Task<Loaded>::FromResult(ready);
        if (const auto loading = entries_->Loading.find(name); loading != entries_->Loading.end())
            return loading->second;
        const Varnis::Task<Loaded> task = Load(entries_, name, load);
        if (!task.IsCompleted()) entries_->Loading.insert_or_assign(name, task);
        return task;
    }

    // Null when it is not loaded, or has been disposed of.
    Loaded Find(const std::string& name) const {
        const auto found = entries_->Ready.find(name);
        return found != entries_->Ready.end() ? found->second : nullptr;
    }

    // Both dispose of what they remove.
    void Remove(const std::string& name) {
        if (const auto node = entries_->Ready.extract(name)) node.mapped().Dispose();
    }
    void Clear() {
        for (const auto& [name, loaded] : std::exchange(entries_->Ready, {})) loaded.Dispose();
    }

private:
    // Shared with loads, which may end after the cache.
    struct Entries {
        std::map<std::string, Loaded> Ready;
        std::map<std::string, Varnis::Task<Loaded>> Loading;
        bool IsOver = false;
    };

    static Varnis::Task<Loaded> Load(std::shared_ptr<Entries> entries, std::string name,
                                     std::function<Varnis::Task<Loaded>()> load) {
        struct End {
            ~End() { Entries.Loading.erase(Name); }
            LoadCache::Entries& Entries;
            const std::string& Name;
        } const end{*entries, name};
        const Loaded loaded = co_await load();
        if (entries->IsOver) {
            loaded.Dispose();
            throw Varnis::OperationCanceledException();
        }
        entries->Ready.insert_or_assign(name, loaded);
        co_return loaded;
    }

    const std::shared_ptr<Entries> entries_ = std::make_shared<Entries>();
};

}  // namespace Quen

#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "framework/engine/resource/objects/WrapGO.h"
#include "framework/engine/resource/pool/LRUCache.h"

namespace Code::System::Resource {

// Keeps objects that were given back for whoever wants the same again. They rest, switched off, below an
// object of their own that stays across scenes. Whoever asks ResourceSystem for an object can name a cache.
// Main thread only.
class WrapGOCache final : public Pool::IPoolable {
public:
    using Store = Utility::LRUCache<std::string, Pool::Pooled<WrapGO>>;

    // Of the object under which all of them rest, which is "[Name]".
    std::string Name;

    // The object that came last under the key `url`, at the root of the active scene; null when there is
    // none.
    Pool::Pooled<WrapGO> Get(const std::string& url);
    // Takes the object from its owner at once, and keeps it after so many seconds, as it is until then. One
    // that is destroyed meanwhile is disposed of, as are all when the cache was cleared meanwhile.
    void Release(const Pool::Pooled<WrapGO>& wrap, float delaySec);

    Store& Cache();
    Engine::GameObject& RootTrans();

    std::int32_t Capacity() { return Cache().Capacity(); }
    void SetCapacity(std::int32_t capacity) { Cache().SetCapacity(capacity); }

    // It can be used again.
    void Clear() override;
    void Dispose() override;

private:
    void Keep(const Pool::Pooled<WrapGO>& wrap);

    std::optional<Store> cache_;
    Engine::Handle<Engine::GameObject> root_;
};

}  // namespace Code::System::Resource

#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "framework/engine/resource/objects/WrapGO.h"
#include "framework/engine/resource/pool/LRUCache.h"

namespace Code::System::Resource {

// Keeps objects that were given back, for code that wants the same ones again. They lie, switched off, below
// an object of the cache that stays across scenes. Calls of ResourceSystem can name a cache. Main thread
// only.
class WrapGOCache final : public Pool::IPoolable {
public:
    using Store = Utility::LRUCache<std::string, Pool::Pooled<WrapGO>>;

    // The object below which all of them lie is called "[Name]".
    std::string Name;

    // Takes out the object that came last under the key `url`. It is then at the root of the active scene.
    // Null when there is none.
    Pool::Pooled<WrapGO> Get(const std::string& url);
    // Takes the object from its owner at once, and stores it after `delaySec` seconds. Until then it stays as
    // it is. If it is destroyed meanwhile, or the cache is cleared, it is disposed instead.
    void Release(const Pool::Pooled<WrapGO>& wrap, float delaySec);

    Store& Cache();
    Engine::GameObject& RootTrans();

    std::int32_t Capacity() { return Cache().Capacity(); }
    void SetCapacity(std::int32_t capacity) { Cache().SetCapacity(capacity); }

    // Disposes of all objects. The cache can be used again afterwards.
    void Clear() override;
    void Dispose() override;

private:
    void Keep(const Pool::Pooled<WrapGO>& wrap);

    std::optional<Store> cache_;
    Engine::Handle<Engine::GameObject> root_;
};

}  // namespace Code::System::Resource

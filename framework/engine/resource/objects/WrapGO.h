#pragma once

#include <string>
#include <utility>

#include "framework/engine/resource/bundles/ABSystem.h"
#include "framework/engine/resource/objects/IWrapGO.h"
#include "platform/engine/assets/Template.h"

namespace Code::System::Resource {

class WrapGOCache;

// Owns a copy of a template from a bundle, and the reference to that template. Whoever gets this from
// ResourceSystem disposes of it, which destroys the copy at once.
//
// When other code has destroyed the copy, the Pooled<WrapGO> of the owner soon becomes empty, and disposing
// of it does nothing. Main thread only.
class WrapGO final : public IWrapGO {
public:
    using TemplateAsset = Pool::Pooled<AB::WrapAsset<Engine::Template>>;

    TemplateAsset WrapAsset;
    // The cache to which this goes when its owner needs it no more. Null when it ends then.
    Pool::Pooled<WrapGOCache> Cache;

    // Takes over the reference `asset` and makes a copy below `parent`. Without an asset there is no copy.
    void Init(TemplateAsset asset, const Engine::Handle<Engine::GameObject>& parent,
              Pool::Pooled<WrapGOCache> cache, std::string name);
    void SetCache(Pool::Pooled<WrapGOCache> cache) { Cache = std::move(cache); }

    const Engine::Handle<Engine::GameObject>& SceneObject() const override { return object_; }
    // Null when there is no object.
    Engine::Transform* Transform() const noexcept { return object_ ? &object_.Get()->Transform() : nullptr; }
    // The name of the asset.
    const std::string& Name() const noexcept { return name_; }
    // The key under which a cache keeps this. There must be an object.
    std::string Key() const { return WrapAsset->AssetLoader->Key(); }

    void CacheOrClear(float delaySec) override;
    void Clear() override;
    void Dispose() override;

private:
    Engine::Handle<Engine::GameObject> object_;
    std::string name_;
};

}  // namespace Code::System::Resource

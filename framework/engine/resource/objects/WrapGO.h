#pragma once

#include <string>
#include <utility>

#include "framework/engine/resource/bundles/ABSystem.h"
#include "framework/engine/resource/objects/IWrapGO.h"
#include "platform/engine/assets/Template.h"

namespace Code::System::Resource {

class WrapGOCache;

// Owns a copy of a template out of a bundle, and the reference to that template. Whoever got it from
// ResourceSystem disposes of it; then the copy is destroyed at once.
//
// When somebody else has destroyed the copy, the Pooled<WrapGO> of the owner soon leads nowhere, and
// disposing of it does nothing. Main thread only.
class WrapGO final : public IWrapGO {
public:
    using TemplateAsset = Pool::Pooled<AB::WrapAsset<Engine::Template>>;

    TemplateAsset WrapAsset;
    // Where it goes when its owner needs it no more; null when it ends then.
    Pool::Pooled<WrapGOCache> Cache;

    // Takes over the reference and makes a copy below `parent`. Without an asset there is no object.
    void Init(TemplateAsset asset, const Engine::Handle<Engine::GameObject>& parent,
              Pool::Pooled<WrapGOCache> cache, std::string name);
    void SetCache(Pool::Pooled<WrapGOCache> cache) { Cache = std::move(cache); }

    const Engine::Handle<Engine::GameObject>& SceneObject() const override { return object_; }
    // Null without an object.
    Engine::Transform* Transform() const noexcept { return object_ ? &object_.Get()->Transform() : nullptr; }
    // Of the asset.
    const std::string& Name() const noexcept { return name_; }
    // Under which a cache keeps it. Only for one with an object.
    std::string Key() const { return WrapAsset->AssetLoader->Key(); }

    void CacheOrClear(float delaySec) override;
    void Clear() override;
    void Dispose() override;

private:
    Engine::Handle<Engine::GameObject> object_;
    std::string name_;
};

}  // namespace Code::System::Resource

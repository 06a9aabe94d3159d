#pragma once

#include <memory>
#include <utility>

#include "framework/engine/resource/bundles/LoaderAsset.h"
#include "framework/engine/resource/pool/ObjectPool.h"

namespace Code::System::AB {

// Gives back the reference of a wrapper. Does nothing when the ABSystemImpl has ended.
void ReleaseReference(const Pool::Pooled<LoaderAsset>& loader);

// Stands for one reference to a loaded asset. Whoever gets a wrapper disposes of it once.
template <class T = Engine::Asset>
class WrapAsset : public Pool::IPoolable {
public:
    Pool::Pooled<LoaderAsset> AssetLoader;

    void Clear() final {
        OnClear();
        ReleaseReference(std::exchange(AssetLoader, {}));
    }
    void Dispose() final {
        Clear();
        Disposing();
    }

    // Null when the asset is no T.
    virtual std::shared_ptr<T> Asset() const {
        return AssetLoader ? std::dynamic_pointer_cast<T>(AssetLoader->Asset()) : nullptr;
    }

protected:
    virtual void Disposing() { Pool::ObjectPool<WrapAsset>::Release(*this); }
    virtual void OnClear() {}
};

}  // namespace Code::System::AB

#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "framework/engine/resource/bundles/LoaderQueue.h"
#include "framework/engine/resource/bundles/WrapAsset.h"
#include "framework/engine/resource/world/SingleSystem.h"
#include "framework/io/IResourceLoader.h"
#include "platform/engine/assets/Manifest.h"

namespace Code::System::AB {

// Loads the asset bundles of the game and finds assets in them. Other code uses ABSystem.
class ABSystemImpl final : public World::SingleSystem<ABSystemImpl> {
public:
    // The beginning of every bundle's path. PathIndexer sets it.
    inline static std::string RootPath;
    // The beginning of the address of every player's picture.
    inline static std::string CDN;

    // Loads the manifest `name` from the bundle `file`. From then on, it tells which bundles use which
    // others. If it cannot be loaded, there is an error in the log, and nothing changes.
    void SetManifestBundleName(const std::string& file, const std::string& name);

    // The full path of a picture whose url begins with "/res/". Every other url stays as it is.
    static std::string GetResUrl(const std::string& url);
    static std::string GetAvatarUrl(const std::string& uuid) { return CDN + uuid; }

    static Varnis::IO::IResourceLoader& DefaultLoader();
    // Opens the file of a bundle. Null when there is none.
    static Varnis::Ref<Varnis::IO::Stream> TryOpenStream(const std::string& path);

    // The bundles that the one at `url` uses directly, as names below "/res/".
    std::vector<std::string> GetDeps(const std::string& url);

    // The loader of a bundle or an asset, which is made on first use. This adds no reference.
    Pool::Pooled<LoaderBundle> GetBundleLoader(const std::string& url);
    Pool::Pooled<LoaderAsset> GetAssetLoader(const std::string& bundleUrl, const std::string& assetName,
                                             LoaderAsset::Finder find);
    // Gives a reference back.
    void Release(const Pool::Pooled<LoaderBundle>& loader);
    void Release(const Pool::Pooled<LoaderAsset>& loader);

    // The number of references to each known bundle and asset, by url or key. Helps to find references that
    // were never given back.
    std::map<std::string, std::int32_t> RefCounts() const;

    // These do what the functions of ABSystem do.
    Pool::Pooled<WrapBundle> GetBundle(const std::string& url);
    void GetBundleAsync(const std::string& url, LoaderBundle::Handler callback);
    template <class T>
    Pool::Pooled<WrapAsset<T>> GetAsset(const std::string& bundleUrl, const std::string& assetName) {
        return WrapOf<T>(LoadAsset(bundleUrl, assetName, &FindIn<T>));
    }
    template <class T>
    void GetAssetAsync(const std::string& bundleUrl, const std::string& assetName,
                       std::function<void(const Pool::Pooled<WrapAsset<T>>& wrap)> callback) {
        const Pool::Pooled<LoaderAsset> loader = GetAssetLoader(bundleUrl, assetName, &FindIn<T>);
        loader->Retain();
        assets_.Load(loader);
        loader->Await([this, callback = std::move(callback)](LoaderAsset& loaded) {
            callback(WrapOf<T>(Pool::Pooled<LoaderAsset>(loaded)));
        });
    }

private:
    void OnUpdate(float deltaTime) override;

    template <class T>
    static std::shared_ptr<Engine::Asset> FindIn(const Engine::Bundle& bundle, const std::string& name) {
        return bundle.Find<T>(name);
    }
    template <class TLoader>
    void LoadNow(const Pool::Pooled<TLoader>& loader);
    // Adds a reference for the caller.
    Pool::Pooled<LoaderAsset> LoadAsset(const std::string& bundleUrl, const std::string& assetName,
                                        LoaderAsset::Finder find);
    // Makes a wrapper for a reference that was added before. When there is no asset, the reference is given
    // back, and the result is null.
    template <class T>
    Pool::Pooled<WrapAsset<T>> WrapOf(const Pool::Pooled<LoaderAsset>& loader) {
        if (!loader->IsAlive()) {
            Release(loader);
            return nullptr;
        }
        const Pool::Pooled<WrapAsset<T>> wrap = Pool::ObjectPool<WrapAsset<T>>::Get();
        wrap->AssetLoader = loader;
        return wrap;
    }

    Pool::Pooled<WrapAsset<Engine::Manifest>> manifest_;
    std::map<std::string, std::vector<std::string>> depsSnap_;
    LoaderQueue<LoaderBundle> bundles_;
    LoaderQueue<LoaderAsset> assets_;  // destroyed before the bundles, to which these hold references
};

}  // namespace Code::System::AB

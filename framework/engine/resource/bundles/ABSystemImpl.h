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

// The asset bundles of the game, and what is in them. ABSystem is the way to it.
class ABSystemImpl final : public World::SingleSystem<ABSystemImpl> {
public:
    // What stands before the path of every bundle. PathIndexer sets it.
    inline static std::string RootPath;
    // What stands before the name of a player's picture.
    inline static std::string CDN;

    // The manifest `name` of the bundle `file` tells from now on which bundles others use. When it cannot be
    // loaded, that is an error in the log, and all stays as it was.
    void SetManifestBundleName(const std::string& file, const std::string& name);

    // The address of a picture below "/res/"; all others stay as they are.
    static std::string GetResUrl(const std::string& url);
    static std::string GetAvatarUrl(const std::string& uuid) { return CDN + uuid; }

    static Varnis::IO::IResourceLoader& DefaultLoader();
    // Of a bundle. Null when there is none.
    static Varnis::Ref<Varnis::IO::Stream> TryOpenStream(const std::string& path);

    // Names below "/res/" of the bundles that the one at `url` uses itself.
    std::vector<std::string> GetDeps(const std::string& url);

    // The loader of that thing, made when it is needed. It takes no reference.
    Pool::Pooled<LoaderBundle> GetBundleLoader(const std::string& url);
    Pool::Pooled<LoaderAsset> GetAssetLoader(const std::string& bundleUrl, const std::string& assetName,
                                             LoaderAsset::Finder find);
    // Gives a reference back.
    void Release(const Pool::Pooled<LoaderBundle>& loader);
    void Release(const Pool::Pooled<LoaderAsset>& loader);

    // How many references there are to each bundle and asset that is known, by its url or key. For those who
    // look for lost ones.
    std::map<std::string, std::int32_t> RefCounts() const;

    // As in ABSystem.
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
    // With a reference for the caller.
    Pool::Pooled<LoaderAsset> LoadAsset(const std::string& bundleUrl, const std::string& assetName,
                                        LoaderAsset::Finder find);
    // For a reference that somebody has taken. When there is no asset, that reference is given back.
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
    LoaderQueue<LoaderAsset> assets_;  // these hold references to bundles, so they end first
};

}  // namespace Code::System::AB

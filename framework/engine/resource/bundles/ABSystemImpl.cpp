/*
 * Keeps one loader for each bundle url and each asset key, and counts the references to it. A
 * request finds or makes the loader, adds a reference, and then loads at once or leaves the work
 * to a queue. The caller gets a wrapper for that reference, and disposing of the wrapper brings it
 * back to Release. OnUpdate unloads what is unused and continues the loading.
 */
#include "framework/engine/resource/bundles/ABSystemImpl.h"

#include "framework/engine/driver/EngineDriver.h"

namespace Code::System::AB {

using Pool::ObjectPool;
using Pool::Pooled;

void ReleaseReference(const Pooled<LoaderAsset>& loader) {
    if (ABSystemImpl* const system = ABSystemImpl::Find()) system->Release(loader);
}

void WrapBundle::Clear() {
    // The field is emptied first, so a second Clear hands over an empty loader, which Release
    // ignores. The reference is given back only once.
    const Pooled<LoaderBundle> loader = std::exchange(BundleLoader, {});
    if (ABSystemImpl* const system = ABSystemImpl::Find()) system->Release(loader);
}

void WrapBundle::Dispose() {
    Clear();
    ObjectPool<WrapBundle>::Release(*this);
}

void ABSystemImpl::SetManifestBundleName(const std::string& file, const std::string& name) {
    try {
        // The new manifest is stored before the old wrapper is disposed of. A null result leaves
        // the old one in use.
        if (const auto manifest = GetAsset<Engine::Manifest>(file, name))
            std::exchange(manifest_, manifest).Dispose();
    } catch (const std::exception& error) {
        Engine::Application::Current().Log().Error(error.what());
    }
}

std::string ABSystemImpl::GetResUrl(const std::string& url) {
    // With the root "data", "/res/a.png" becomes "data/res/a.png", while "/res/a.ab" stays as it
    // is.
    return url.starts_with("/res/") && url.ends_with(".png") ? RootPath + url : url;
}

Varnis::IO::IResourceLoader& ABSystemImpl::DefaultLoader() {
    return Varnis::Engine3D::Impl::EngineDriver::EngineInstance();
}

Varnis::Ref<Varnis::IO::Stream> ABSystemImpl::TryOpenStream(const std::string& path) {
    return DefaultLoader().OpenStream(RootPath + path);
}

std::vector<std::string> ABSystemImpl::GetDeps(const std::string& url) {
    constexpr std::string_view prefix = "/res/";
    const auto known = depsSnap_.find(url);
    if (known != depsSnap_.end()) return known->second;
    const auto manifest = manifest_ ? manifest_->Asset() : nullptr;
    // This empty answer is not stored, so the same url is looked up again once there is a
    // manifest.
    if (!manifest) return {};
    // "/res/object/hat.ab" is looked up as "object/hat.ab". The first five characters are cut
    // without a comparison, and the minimum keeps substr from throwing for shorter urls.
    return depsSnap_[url] =
               manifest->DependenciesOf(std::string_view(url).substr(std::min(url.size(), prefix.size())));
}

Pooled<LoaderBundle> ABSystemImpl::GetBundleLoader(const std::string& url) {
    if (const Pooled<LoaderBundle> known = bundles_.Find(url)) {
        // The loader may have left the queue when an earlier attempt failed.
        if (known->Status() != LoaderStatus::Completed) bundles_.Load(known);
        return known;
    }
    const Pooled<LoaderBundle> loader = ObjectPool<LoaderBundle>::Get();
    loader->Init(url);
    bundles_.Add(url, loader);
    return loader;
}

Pooled<LoaderAsset> ABSystemImpl::GetAssetLoader(const std::string& bundleUrl, const std::string& assetName,
                                                 LoaderAsset::Finder find) {
    const std::string key = LoaderAsset::ToKey(bundleUrl, assetName);
    if (const Pooled<LoaderAsset> known = assets_.Find(key)) return known;
    const Pooled<LoaderAsset> loader = ObjectPool<LoaderAsset>::Get();
    loader->Init(bundleUrl, assetName, find);
    assets_.Add(key, loader);
    return loader;
}

void ABSystemImpl::Release(const Pooled<LoaderBundle>& loader) {
    if (!loader) return;
    bundles_.Release(loader);
    // A count below zero means that a reference was given back more often than it was added.
    if (loader->RefCount() < 0) Engine::Application::Current().Log().Error("error release count !");
}

void ABSystemImpl::Release(const Pooled<LoaderAsset>& loader) {
    if (loader) assets_.Release(loader);
}

std::map<std::string, std::int32_t> ABSystemImpl::RefCounts() const {
    std::map<std::string, std::int32_t> counts;
    bundles_.CountReferences(counts);
    assets_.CountReferences(counts);
    return counts;
}

// Adds a reference, which stays for the caller.
template <class TLoader>
void ABSystemImpl::LoadNow(const Pooled<TLoader>& loader) {
    loader->Retain();
    try {
        loader->LoadImmediate();
    } catch (...) {
        // After a failure the caller gets no wrapper, so nobody else could give this reference
        // back.
        Release(loader);
        throw;
    }
}

Pooled<WrapBundle> ABSystemImpl::GetBundle(const std::string& url) {
    const Pooled<LoaderBundle> loader = GetBundleLoader(url);
    LoadNow(loader);
    return loader->GetWrap();
}

void ABSystemImpl::GetBundleAsync(const std::string& url, LoaderBundle::Handler callback) {
    const Pooled<LoaderBundle> loader = GetBundleLoader(url);
    // The reference is added before anything can call back, because the wrapper for the callback
    // stands for it.
    loader->Retain();
    bundles_.Load(loader);
    loader->Await(std::move(callback));
}

Pooled<LoaderAsset> ABSystemImpl::LoadAsset(const std::string& bundleUrl, const std::string& assetName,
                                            LoaderAsset::Finder find) {
    const Pooled<LoaderAsset> loader = GetAssetLoader(bundleUrl, assetName, find);
    LoadNow(loader);
    return loader;
}

void ABSystemImpl::OnUpdate(float) {
    // Bundles come before assets, so a bundle that loses its last reference when an asset is
    // unloaded below has to wait for a later update.
    bundles_.UnloadUnused();
    bundles_.ContinueLoading();
    assets_.UnloadUnused();
    assets_.ContinueLoading();
}

}  // namespace Code::System::AB

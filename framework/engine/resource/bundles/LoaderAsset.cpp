/*
 * Loads one asset out of its bundle, either over several passes or at once. IsDone starts a
 * background request for the bundle, LoadImmediate fetches it directly, and both end in
 * OnBundleCompleted, which holds the bundle and looks up the asset. Serve then tells those who
 * wait, also when no asset was found.
 */
#include "framework/engine/resource/bundles/LoaderAsset.h"

#include <utility>

#include "framework/engine/resource/bundles/ABSystemImpl.h"

namespace Code::System::AB {

using Pool::ObjectPool;
using Pool::Pooled;
using World::WorldSystem;

bool LoaderAsset::Init(const std::string& bundleUrl, const std::string& assetName, Finder find) {
    if (status_ != LoaderStatus::Invalid) {
        Engine::Application::Current().Log().Error("invalid loader");
        return false;
    }
    bundleUrl_ = bundleUrl;
    assetName_ = assetName;
    find_ = find;
    status_ = LoaderStatus::Inited;
    return true;
}

void LoaderAsset::LoadImmediate() {
    if (status_ != LoaderStatus::Completed) OnBundleCompleted(ABSystemImpl::Inst().GetBundle(bundleUrl_));
    if (!IsAlive()) {
        Engine::Application::Current().Log().Warning("LoadImmediate Error : AssetName=" + assetName_ +
                                                     " BundleUrl=" + bundleUrl_);
    }
    Serve();
}

bool LoaderAsset::IsDone() {
    if (status_ == LoaderStatus::Inited) Start();
    if (status_ != LoaderStatus::Completed) return false;
    Serve();
    // A handler may call Await again while it is served. The result is then false, and a later
    // call serves the newcomer.
    return completed_.empty();
}

void LoaderAsset::Start() {
    status_ = LoaderStatus::Started;
    // The handle is empty once the loader has gone back to its pool. The wrapper is then disposed
    // of, so that its reference to the bundle is not lost.
    ABSystemImpl::Inst().GetBundleAsync(bundleUrl_,
                                        [self = Pooled<LoaderAsset>(*this)](const Pooled<WrapBundle>& wrap) {
                                            self ? self->OnBundleCompleted(wrap) : wrap.Dispose();
                                        });
}

void LoaderAsset::OnBundleCompleted(const Pooled<WrapBundle>& wrap) {
    // Other code has loaded the asset at once meanwhile.
    if (status_ == LoaderStatus::Completed) return wrap.Dispose();
    bundleWrap_ = wrap;
    if (wrap) asset_ = find_(*wrap->Bundle(), assetName_);
    status_ = LoaderStatus::Completed;
}

void LoaderAsset::Serve() {
    for (const Handler& handler : std::exchange(completed_, {})) {
        WorldSystem::Call([&] { handler(*this); });
    }
}

void LoaderAsset::Disposing() {
    ObjectPool<LoaderAsset>::Release(*this);
}

void LoaderAsset::OnClear() {
    std::exchange(bundleWrap_, {}).Dispose();
    // The asset itself is unloaded together with its bundle.
    asset_ = nullptr;
    // Handlers that still wait find no asset by now, but they can read the names, which are
    // cleared afterwards.
    Serve();
    bundleUrl_.clear();
    assetName_.clear();
    find_ = nullptr;
    Loader::OnClear();
}

}  // namespace Code::System::AB

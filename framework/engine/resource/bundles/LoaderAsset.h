#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/engine/resource/bundles/WrapBundle.h"

namespace Code::System::AB {

// Loads the bundle of an asset, and keeps it while somebody needs the asset.
class LoaderAsset final : public Loader {
public:
    using Handler = std::function<void(LoaderAsset& loader)>;
    // Finds an asset of the class that was asked for first.
    using Finder = std::shared_ptr<Engine::Asset> (*)(const Engine::Bundle& bundle, const std::string& name);

    static std::string ToKey(const std::string& bundleUrl, const std::string& assetName) {
        return bundleUrl + "__" + assetName;
    }

    // Only for a loader that is idle. Otherwise there is an error in the log, and the result is false.
    bool Init(const std::string& bundleUrl, const std::string& assetName, Finder find);

    const std::string& BundleUrl() const noexcept { return bundleUrl_; }
    const std::string& AssetName() const noexcept { return assetName_; }
    std::string Key() const { return ToKey(bundleUrl_, assetName_); }
    // Null when there is no such asset, or when it was unloaded.
    const std::shared_ptr<Engine::Asset>& Asset() const noexcept { return asset_; }
    bool IsAlive() const noexcept { return asset_ && asset_->Exists(); }

    // `handler` is called when the load has ended, whether there is an asset or not.
    void Await(Handler handler) { completed_.push_back(std::move(handler)); }

    // Loads before it returns. Raises Varnis::Exception when there is no such bundle.
    void LoadImmediate();
    bool IsDone();
    void Abandon() { completed_.clear(); }

private:
    void Disposing() override;
    void OnClear() override;

    void Start();
    void OnBundleCompleted(const Pool::Pooled<WrapBundle>& wrap);
    void Serve();

    std::string bundleUrl_;
    std::string assetName_;
    Finder find_ = nullptr;
    std::vector<Handler> completed_;
    Pool::Pooled<WrapBundle> bundleWrap_;
    std::shared_ptr<Engine::Asset> asset_;
};

}  // namespace Code::System::AB

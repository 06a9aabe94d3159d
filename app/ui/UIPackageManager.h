#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "app/core/Singleton.h"
#include "app/ui/UIDefine.h"
#include "framework/core/threading/Task.h"
#include "framework/engine/resource/bundles/WrapBundle.h"
#include "platform/engine/assets/FontAsset.h"
#include "platform/engine/bundles/BundleLoad.h"

namespace Quen {

// Where a file lies that belongs to windows but is in no bundle: "lang/en.xml".
std::string PathOfUi(std::string_view file);

// The letters and the packages that all windows use. They are large, so they are read in the background from
// the first Instance on, while the rest of the client starts.
class ResidentPackages : public Singleton<ResidentPackages> {
public:
    using Load = std::pair<UITag, std::shared_ptr<Engine::BundleLoad>>;
    // Each once.
    std::vector<Load> Take() { return std::exchange(loads_, {}); }
    std::shared_ptr<Engine::FontAsset> TakeFont();

protected:
    void Init() override;

private:
    std::shared_ptr<Engine::BundleLoad> font_;
    std::vector<Load> loads_;  // null for one that has no bundle
};

// Loads the package of a tag, which has its windows and their pictures: out of its bundle, or out of loose
// files in the folder of the windows, in the background. What fails is an error in the log and is not tried
// again, until the package is removed. UIManager owns one.
class UIPackageManager {
public:
    // Nothing when it was added before.
    void AddPackage(UITag tag, bool bAsync = false);
    // Those that all windows use. They are never removed.
    void AddResidentPackage();
    bool IsPackageAdded(UITag tag) const { return additional_.contains(tag); }
    // What is shown stays until nobody shows it.
    void RemovePackage(UITag tag);

    // Its pictures alone.
    void UnloadAssets(UITag tag);
    void ReloadAssets(UITag tag);

private:
    using WrapBundle = Code::System::Pool::Pooled<Code::System::AB::WrapBundle>;

    WrapBundle LoadUIAssetsBundle(const std::string& packageName);
    static Varnis::Task<> AddPackageAsync(const UIBaseInfo& info);

    std::map<UITag, bool> additional_;  // whether its assets are loaded
    std::map<std::string, WrapBundle> loadedAsset_;
};

}  // namespace Quen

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

// The path of a file that belongs to the windows but is in no bundle, such as "lang/en.xml".
std::string PathOfUi(std::string_view file);

// The font and the packages that all windows use. They are large, so the first call of Instance starts to
// read them in the background, while the rest of the client starts.
class ResidentPackages : public Singleton<ResidentPackages> {
public:
    using Load = std::pair<UITag, std::shared_ptr<Engine::BundleLoad>>;
    // The loads that have begun. A second call returns none.
    std::vector<Load> Take() { return std::exchange(loads_, {}); }
    std::shared_ptr<Engine::FontAsset> TakeFont();

protected:
    void Init() override;

private:
    std::shared_ptr<Engine::BundleLoad> font_;
    std::vector<Load> loads_;  // null for a package that has no bundle
};

// Loads the package of a tag, which contains its windows and their pictures: from its bundle, or with
// `bAsync` in the background from loose files. A failure is logged, and not tried again until the package is
// removed. UIManager owns the only one.
class UIPackageManager {
public:
    // Does nothing when the package was added before.
    void AddPackage(UITag tag, bool bAsync = false);
    // Adds the packages that all windows use. Nothing removes them later.
    void AddResidentPackage();
    bool IsPackageAdded(UITag tag) const { return additional_.contains(tag); }
    // Nodes that still show something of the package keep it.
    void RemovePackage(UITag tag);

    // Frees the pictures of a package that stays added.
    void UnloadAssets(UITag tag);
    void ReloadAssets(UITag tag);

private:
    using WrapBundle = Code::System::Pool::Pooled<Code::System::AB::WrapBundle>;

    WrapBundle LoadUIAssetsBundle(const std::string& packageName);
    static Varnis::Task<> AddPackageAsync(const UIBaseInfo& info);

    std::map<UITag, bool> additional_;  // true while its assets are loaded
    std::map<std::string, WrapBundle> loadedAsset_;
};

}  // namespace Quen

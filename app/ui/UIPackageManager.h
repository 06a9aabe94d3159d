#pragma once

#include <map>
#include <memory>
#include <string>

#include "app/ui/UIDefine.h"
#include "platform/engine/bundles/Bundle.h"

namespace Quen {

// By its path, as "/res/font/game.ab". An IOException when there is none.
std::shared_ptr<Engine::Bundle> LoadBundle(const std::string& path);

// Loads the package of a tag, which has its windows and their pictures, out of its bundle. What fails is an
// error in the log and is not tried again, until the package is removed. UIManager owns one.
class UIPackageManager {
public:
    // Nothing when it was added before.
    void AddPackage(UITag tag);
    // Those that all windows use. They are never removed.
    void AddResidentPackage();
    bool IsPackageAdded(UITag tag) const { return additional_.contains(tag); }
    // What is shown stays until nobody shows it.
    void RemovePackage(UITag tag);

    // Its pictures alone.
    void UnloadAssets(UITag tag);
    void ReloadAssets(UITag tag);

private:
    std::map<UITag, bool> additional_;  // whether its assets are loaded
    std::map<std::string, std::shared_ptr<Engine::Bundle>> loadedAsset_;

    const std::shared_ptr<Engine::Bundle>& LoadUIAssetsBundle(const std::string& packageName);
};

}  // namespace Quen

#pragma once

#include <functional>
#include <string>
#include <utility>

#include "framework/engine/resource/bundles/ABSystemImpl.h"

namespace Code::System::AB {

// Loads bundles, each one once for all who need it, together with the bundles that it uses:
//
//     const auto hat = ABSystem::GetAsset<Engine::Mesh>("/res/object/hat.ab", "hat");
//     if (hat) Wear(hat->Asset());
//     hat.Dispose();
//
// A wrapper stands for one reference. Whoever gets it disposes of it once. A bundle without references is
// unloaded within the next frames; the bundles that it used stay loaded. Main thread only.
class ABSystem {
public:
    // Loads everything before it returns. Raises Varnis::Exception when there is no such file. Null when the
    // file is broken.
    static Pool::Pooled<WrapBundle> GetBundle(const std::string& url) {
        return ABSystemImpl::Inst().GetBundle(url);
    }
    // Loads in the background. `callback` is called once: in a later frame, or earlier if other code loads
    // the same bundle at once. It gets null when there is no bundle.
    static void GetBundleAsync(const std::string& url, LoaderBundle::Handler callback) {
        ABSystemImpl::Inst().GetBundleAsync(url, std::move(callback));
    }

    // The same for an asset. The class that is asked for first decides which asset of that name is meant.
    template <class T>
    static Pool::Pooled<WrapAsset<T>> GetAsset(const std::string& bundleUrl, const std::string& assetName) {
        return ABSystemImpl::Inst().GetAsset<T>(bundleUrl, assetName);
    }
    template <class T>
    static void GetAssetAsync(const std::string& bundleUrl, const std::string& assetName,
                              std::function<void(const Pool::Pooled<WrapAsset<T>>& wrap)> callback) {
        ABSystemImpl::Inst().GetAssetAsync<T>(bundleUrl, assetName, std::move(callback));
    }
};

}  // namespace Code::System::AB

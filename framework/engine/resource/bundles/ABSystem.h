#pragma once

#include <functional>
#include <string>
#include <utility>

#include "framework/engine/resource/bundles/ABSystemImpl.h"

namespace Code::System::AB {

// Loads bundles, each one once for all who need it, together with those that it uses:
//
//     const auto hat = ABSystem::GetAsset<Engine::Mesh>("/res/object/hat.ab", "hat");
//     if (hat) Wear(hat->Asset());
//     hat.Dispose();
//
// A wrapper stands for one reference, and whoever got it disposes of it once. A bundle that nobody needs any
// more goes within the next frames; those that it used stay. Main thread only.
class ABSystem {
public:
    // Everything at once. Varnis::Exception when there is no such file; null when it is broken.
    static Pool::Pooled<WrapBundle> GetBundle(const std::string& url) {
        return ABSystemImpl::Inst().GetBundle(url);
    }
    // In the background. `callback` is called once, in a later frame, or when somebody else loads the same
    // bundle at once. Its wrapper is null when there is none.
    static void GetBundleAsync(const std::string& url, LoaderBundle::Handler callback) {
        ABSystemImpl::Inst().GetBundleAsync(url, std::move(callback));
    }

    // The same for an asset. The class that is asked for first settles which asset of that name it is.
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

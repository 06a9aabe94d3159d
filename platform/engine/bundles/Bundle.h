#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/bundles/Contents.h"

namespace Engine {

// Assets that were loaded from one file. All of them exist as soon as the bundle does. Made by Bundles; main
// thread only.
class Bundle final {
public:
    ~Bundle() { Unload(); }
    Bundle(const Bundle&) = delete;
    Bundle& operator=(const Bundle&) = delete;

    // Its path below "/res/", as it was written into the bundle.
    const std::string& Name() const noexcept { return contents_.Name; }
    bool Exists() const noexcept { return exists_; }
    // Ends the bundle: its scenes can no longer be added, and Asset::Exists() becomes false for its assets.
    // Assets that are still used stay in memory. The destructor does the same.
    void Unload();

    // The asset with this name and class. If there is none, the first whose name differs only in upper and
    // lower case, or in the part behind its last "."; otherwise null.
    template <class T>
    std::shared_ptr<T> Find(std::string_view name) const {
        std::shared_ptr<T> similar;
        for (const BundleContents::Item& item : contents_.Items) {
            if (!item.IsListed) continue;
            const bool isSame = item.Asset->Name() == name;
            if (!isSame && (similar || !IsSimilar(item.Asset->Name(), name))) continue;
            const std::shared_ptr<T> found = std::dynamic_pointer_cast<T>(item.Asset);
            if (found && isSame) return found;
            if (found) similar = found;
        }
        return similar;
    }

    // All assets, also those that can only be reached through others.
    const std::vector<BundleContents::Item>& Items() const noexcept { return contents_.Items; }

private:
    friend class Bundles;
    friend class BundleAssembly;

    explicit Bundle(BundleContents contents) : contents_(std::move(contents)) {}

    static bool IsSimilar(std::string_view a, std::string_view b);

    BundleContents contents_;
    bool exists_ = true;
    std::vector<std::shared_ptr<const void>> scenes_;  // keep the scenes registered by their names
};

}  // namespace Engine

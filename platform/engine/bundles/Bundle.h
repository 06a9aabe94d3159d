#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/bundles/Contents.h"

namespace Engine {

// Assets that came together. All of them are there as soon as the bundle is. Bundles loads it; main thread
// only.
class Bundle final {
public:
    ~Bundle() { Unload(); }
    Bundle(const Bundle&) = delete;
    Bundle& operator=(const Bundle&) = delete;

    // The place below "/res/" for which it was made.
    const std::string& Name() const noexcept { return contents_.Name; }
    bool Exists() const noexcept { return exists_; }
    // Ends the bundle, its scenes and the existence of its assets. What somebody uses stays in memory until
    // nobody does; the same happens when nobody holds the bundle any more.
    void Unload();

    // The asset of that name and class. When there is none, it is the first one whose name differs only in
    // letters written large or small, or in what follows its last "."; null when there is none either.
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

    // What it holds, also what can only be reached through other assets.
    const std::vector<BundleContents::Item>& Items() const noexcept { return contents_.Items; }

private:
    friend class Bundles;
    friend class BundleAssembly;

    explicit Bundle(BundleContents contents) : contents_(std::move(contents)) {}

    static bool IsSimilar(std::string_view a, std::string_view b);

    BundleContents contents_;
    bool exists_ = true;
    std::vector<std::shared_ptr<const void>> scenes_;  // while they are known by their names
};

}  // namespace Engine

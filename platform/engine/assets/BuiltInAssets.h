#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "platform/engine/assets/Asset.h"

namespace Engine {

// Assets that are part of the program. Their names are paths without an ending, such as "ui/icon". They are
// added at start-up; after that, any thread may look for them.
class BuiltInAssets {
public:
    // Assets of different classes may share a name.
    void Add(std::shared_ptr<Asset> asset) {
        std::string name = asset->Name();
        assets_.emplace(std::move(name), std::move(asset));
    }

    // Null when no T has this name. Allocates nothing.
    template <class T>
    std::shared_ptr<T> Find(std::string_view name) const {
        const auto [first, end] = assets_.equal_range(name);
        for (auto asset = first; asset != end; ++asset)
            if (auto found = std::dynamic_pointer_cast<T>(asset->second)) return found;
        return nullptr;
    }

private:
    std::multimap<std::string, std::shared_ptr<Asset>, std::less<>> assets_;
};

}  // namespace Engine

#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <typeindex>

#include "platform/engine/Kinds.h"
#include "platform/engine/assets/Asset.h"

namespace Engine {

// A class of assets that bundles can hold, by the name that stands in them.
struct AssetKind {
    std::string_view Name;
    std::type_index Type;
    // Makes an empty asset. Called on any thread.
    std::shared_ptr<Asset> (*Make)();

    template <class T>
    static AssetKind Of(std::string_view name) {
        return {name, typeid(T), []() -> std::shared_ptr<Asset> { return std::make_shared<T>(); }};
    }
};

// The table of all classes of assets. Each library lists its own, and the program adds the list once:
//
//     Application::Current().Bundles().Kinds().Add(EngineAssets());
using AssetKinds = Kinds<AssetKind, Asset>;

// The classes of this library; each Bundles object knows them from the beginning.
std::span<const AssetKind> EngineAssets();

}  // namespace Engine

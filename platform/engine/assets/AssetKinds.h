#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <typeindex>

#include "platform/engine/Kinds.h"
#include "platform/engine/assets/Asset.h"

namespace Engine {

// A class of assets that bundles can hold. It tells its fields (Asset::Describe).
struct AssetKind {
    std::string_view Name;
    std::type_index Type;
    // An empty one, on any thread.
    std::shared_ptr<Asset> (*Make)();

    template <class T>
    static AssetKind Of(std::string_view name) {
        return {name, typeid(T), []() -> std::shared_ptr<Asset> { return std::make_shared<T>(); }};
    }
};

// All of them. Each library that has some lists them in one table, and the program adds it once:
//
//     Application::Current().Bundles().Kinds().Add(EngineAssets());
using AssetKinds = Kinds<AssetKind, Asset>;

// Those of this library; every Bundles knows them from the beginning.
std::span<const AssetKind> EngineAssets();

}  // namespace Engine

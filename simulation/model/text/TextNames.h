#pragma once

#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "platform/lockstep/assets/AssetDatabase.h"
#include "simulation/model/assets/LayerMask.h"
#include "simulation/model/prototypes/PrototypeFields.h"

namespace Simulation {

// What the names in maps, prototypes and assets stand for. "none" names nothing.
struct TextNames {
    const Lockstep::AssetDatabase& Assets;
    std::string Folder;                 // the beginning of all paths of assets, which texts leave out
    std::vector<std::string> Layers;    // by index
    std::vector<std::string> Entities;  // of the map, in its order

    // Each raises FormatException for a name that stands for nothing.
    MapEntityId Entity(std::string_view name) const;
    LayerMask LayersOf(std::string_view names) const;
    Lockstep::Layer3D LayerOf(std::string_view name) const;
    const Lockstep::AssetBase& Asset(std::string_view path) const;
    template <class T>
    Lockstep::AssetRef<T> AssetOf(std::string_view path) const {
        if (path == None) return {};
        const Lockstep::AssetBase& asset = Asset(path);
        if (!dynamic_cast<const T*>(&asset)) FailOfKind(asset, typeid(T));
        return {asset.Guid};
    }

    // The other way round. Something without a name raises ArgumentException.
    std::string NameOf(MapEntityId entity) const;
    std::string NameOf(LayerMask layers) const;
    std::string NameOf(Lockstep::Layer3D layer) const;
    std::string NameOf(Lockstep::AssetGuid asset) const;

    // Whether a field can name something like this, also in a list.
    static bool IsUsable(std::string_view name) noexcept;

    static constexpr std::string_view None = "none";
    static constexpr std::string_view Self = "self";  // the only entity of a prototype

private:
    [[noreturn]] void FailOfKind(const Lockstep::AssetBase& asset, const std::type_info& kind) const;
};

}  // namespace Simulation

/*
 * Translates between the names in texts and the ids, layers and assets of the simulation, in both
 * directions. Entities and layers are found by their position in the lists of TextNames, assets
 * through the database with Folder put in front of the path. Reading fails with FormatException
 * and writing with ArgumentException, while "none" stands for the empty value.
 */
#include "simulation/model/text/TextNames.h"

#include <algorithm>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/TextUtils.h"
#include "simulation/model/text/AssetKinds.h"
#include "simulation/model/text/ValueText.h"

namespace Simulation {

using Lockstep::AssetBase;
using Lockstep::AssetGuid;

namespace {

// Only for error messages. Types without an entry among the asset kinds are either the prototype
// or fall through to "Map".
std::string KindName(const std::type_info& type) {
    if (const AssetKind* const kind = AssetKind::Find(type)) return std::string(kind->Name);
    return type == typeid(Lockstep::EntityPrototype) ? "EntityPrototype" : "Map";
}

std::string Quoted(std::string_view name) {
    return "\"" + std::string(name) + "\"";
}

}  // namespace

// Refuses what could not be read back: "none" has its own meaning, SplitList cuts at commas, and
// it trims the blanks around each piece. A layer called "a, b" would come back as two names.
bool TextNames::IsUsable(std::string_view name) noexcept {
    return !name.empty() && name != None && name.find_first_of(",\n") == std::string_view::npos &&
           Varnis::CUtils::Trim(name) == name;
}

// Ids count from 1, since 0 and below mean no entity: the third name gives 3. If a name occurs
// twice, the first one wins.
MapEntityId TextNames::Entity(std::string_view name) const {
    if (name == None) return {};
    const auto found = std::ranges::find(Entities, name);
    if (found == Entities.end()) throw Varnis::FormatException("there is no entity " + Quoted(name));
    return {static_cast<std::int32_t>(found - Entities.begin()) + 1};
}

// Sets one bit for each name, so naming a layer twice changes nothing. Layers at index 3 and 5
// give 8 + 32 = 40. The mask with 31 keeps the shift within the 32 bits.
LayerMask TextNames::LayersOf(std::string_view names) const {
    LayerMask layers;
    if (names == None) return layers;
    for (const std::string_view name : SplitList(names)) layers.Bits |= 1 << (LayerOf(name).Index & 31);
    return layers;
}

// The index counts from 0, unlike the ids of entities.
Lockstep::Layer3D TextNames::LayerOf(std::string_view name) const {
    if (name == None) return {};
    const auto found = std::ranges::find(Layers, name);
    if (found == Layers.end()) throw Varnis::FormatException("there is no layer " + Quoted(name));
    return {static_cast<std::int32_t>(found - Layers.begin())};
}

const AssetBase& TextNames::Asset(std::string_view path) const {
    const AssetBase* const asset = Assets.Find(Folder + std::string(path));
    if (!asset) throw Varnis::FormatException("there is no asset " + Quoted(path));
    return *asset;
}

void TextNames::FailOfKind(const AssetBase& asset, const std::type_info& kind) const {
    throw Varnis::FormatException(Quoted(asset.Path.substr(Folder.size())) + " is a " +
                                  KindName(typeid(asset)) + ", not a " + KindName(kind));
}

std::string TextNames::NameOf(MapEntityId entity) const {
    if (entity.Value <= 0) return std::string(None);
    // The last valid id equals the size of the list, because ids start at 1.
    if (static_cast<std::size_t>(entity.Value) > Entities.size())
        throw Varnis::ArgumentException("there is no entity " + std::to_string(entity.Value));
    return Entities[entity.Value - 1];
}

// Goes from the lowest bit to the highest, so the names come in the order of the layers, whatever
// order a text had.
std::string TextNames::NameOf(LayerMask layers) const {
    std::string names;
    for (std::size_t layer = 0; layer < 32; ++layer) {
        if ((layers.Bits >> layer & 1) == 0) continue;
        names += (names.empty() ? "" : ", ") + NameOf(Lockstep::Layer3D{static_cast<std::int32_t>(layer)});
    }
    return names.empty() ? std::string(None) : names;
}

std::string TextNames::NameOf(Lockstep::Layer3D layer) const {
    // A negative index becomes a huge number here and so fails the test against the size.
    const auto index = static_cast<std::size_t>(layer.Index);
    const bool hasName = index < Layers.size() && IsUsable(Layers[index]);
    // Layer 0 is that of all colliders that name none.
    if (!hasName && index == 0) return std::string(None);
    if (!hasName) throw Varnis::ArgumentException("layer " + std::to_string(layer.Index) + " has no name");
    return Layers[index];
}

std::string TextNames::NameOf(AssetGuid id) const {
    if (!id) return std::string(None);
    const AssetBase* const asset = Assets.Find(id);
    // An asset outside of Folder cannot be named, because Asset puts Folder in front of each path
    // it looks up.
    if (!asset || !asset->Path.starts_with(Folder))
        throw Varnis::ArgumentException("no file holds the asset " + id.ToString());
    return asset->Path.substr(Folder.size());
}

}  // namespace Simulation

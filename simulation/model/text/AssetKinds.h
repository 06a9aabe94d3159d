#pragma once

#include <memory>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "platform/lockstep/assets/AssetBase.h"
#include "platform/lockstep/stream/FrameSerializer.h"
#include "simulation/model/text/FieldReader.h"
#include "simulation/model/text/FieldWriter.h"

namespace Simulation {

// A kind of asset that is no more than its fields.
struct AssetKind {
    std::string_view Name;
    const std::type_info& Type;
    std::shared_ptr<Lockstep::AssetBase> (*Make)();
    void (*Read)(FieldReader& reader, const std::vector<TextNode>& fields, Lockstep::AssetBase& asset);
    std::vector<TextNode> (*Write)(const FieldWriter& writer, const Lockstep::AssetBase& asset);
    void (*Serialize)(Lockstep::FrameSerializer& serializer, Lockstep::AssetBase& asset);
    // The id of the asset that counts where nothing names another one of this kind; 0 when there is none.
    Lockstep::AssetGuid Default = {};

    // Null for an unknown kind.
    static const AssetKind* Find(std::string_view name) noexcept;
    static const AssetKind* Find(const std::type_info& type) noexcept;
};

}  // namespace Simulation

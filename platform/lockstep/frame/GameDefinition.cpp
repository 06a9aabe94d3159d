/*
 * Moves a run's configuration and its dynamic assets through a BitStream, leaving the concrete
 * types to the virtual methods of the game. The same Serialize call reads or writes, depending on
 * the stream, so both directions must keep the same order of fields. An asset travels as guid,
 * path, content.
 */
#include "platform/lockstep/frame/GameDefinition.h"

namespace Lockstep {

std::unique_ptr<RuntimeConfigBase> GameDefinition::CopyConfig(const RuntimeConfigBase& config) const {
    std::unique_ptr<RuntimeConfigBase> copy = CreateConfig();
    copy->Assign(config);
    return copy;
}

void GameDefinition::WriteConfig(BitStream& stream, const RuntimeConfigBase& config) const {
    // Serialize may change the object it is called on, so a copy takes the place of the constant
    // original.
    CopyConfig(config)->Serialize(stream);
}

std::unique_ptr<RuntimeConfigBase> GameDefinition::ReadConfig(BitStream& stream) const {
    std::unique_ptr<RuntimeConfigBase> config = CreateConfig();
    config->Serialize(stream);
    return config;
}

void GameDefinition::WriteAssets(BitStream& stream, const AssetDatabase* assets) const {
    auto count = static_cast<std::uint32_t>(assets ? assets->All().size() : 0);
    stream.Serialize(count);
    // Also keeps a null `assets` from being dereferenced below.
    if (count == 0) return;
    for (const auto& [key, value] : assets->All()) {
        AssetGuid id = key;
        std::optional<std::string> path = value->Path;
        std::shared_ptr<AssetBase> asset = value;
        stream.Serialize(id.Value);
        stream.Serialize(path);
        SerializeAsset(stream, asset);
    }
}

std::shared_ptr<const AssetDatabase> GameDefinition::ReadAssets(BitStream& stream) const {
    auto assets = std::make_shared<AssetDatabase>(DatabaseKind::Dynamic);
    std::uint32_t count = 0;
    for (stream.Serialize(count); count > 0; --count) {
        AssetGuid id;
        std::optional<std::string> path;
        std::shared_ptr<AssetBase> asset;
        stream.Serialize(id.Value);
        stream.Serialize(path);
        SerializeAsset(stream, asset);
        if (!asset) throw std::invalid_argument("an asset is missing");
        // Has to come before Add, because the move leaves `asset` empty.
        asset->Guid = id;
        assets->Add(std::move(asset), path.value_or(""));
    }
    return assets;
}

}  // namespace Lockstep

#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "platform/lockstep/assets/AssetBase.h"

namespace Lockstep {

enum class DatabaseKind { Match = 1, Dynamic = 2, Both = 3 };

// Assets by id and by path. The ids follow from the paths, so all machines name the same asset alike. An
// asset within a file has the path of that file, "|" and its own name.
class AssetDatabase {
public:
    explicit AssetDatabase(DatabaseKind kind = DatabaseKind::Match) noexcept : kind_(kind) {}

    // Returns the asset's id. An asset that brings its own id keeps it; ids up to LastDefault are for the
    // defaults of this layer and of the game. In a dynamic database, an asset needs no path, and gets the id
    // after the last one. Raises std::invalid_argument when the id or the path is taken.
    AssetGuid Add(std::shared_ptr<AssetBase> asset, std::string path = {});
    static constexpr std::int64_t LastDefault = 255;

    // Null when there is none.
    const AssetBase* Find(AssetGuid id) const noexcept;
    const AssetBase* Find(std::string_view path) const noexcept;

    // The folders in which a project keeps its assets. Asset paths begin behind the first "/" of such a
    // folder.
    std::vector<std::string> SearchPaths;
    // A checksum of all that the assets were read from. Clients with different ones cannot play together.
    std::uint64_t Digest = 0;

    const std::map<AssetGuid, std::shared_ptr<AssetBase>>& All() const noexcept { return byId_; }

private:
    DatabaseKind kind_;
    std::map<AssetGuid, std::shared_ptr<AssetBase>> byId_;
    std::map<std::string, const AssetBase*, std::less<>> byPath_;
};

}  // namespace Lockstep

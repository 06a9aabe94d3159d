/*
 * Keeps assets under their ids and, where they have one, their paths. Add settles the id first,
 * then checks it against the kind of database and both maps, and only then changes the asset, so a
 * refused asset keeps its old fields. byId_ shares ownership, while byPath_ holds plain pointers
 * that rely on it.
 */
#include "platform/lockstep/assets/AssetDatabase.h"

#include <span>
#include <stdexcept>

#include "platform/lockstep/memory/Checksum.h"

namespace Lockstep {

std::string AssetGuid::ToString() const {
    std::string text = "[0000000000000000]";
    auto rest = static_cast<std::uint64_t>(Value);
    // Fills the text from its last digit to its first. The unsigned copy makes the shift bring in
    // zeros for negative ids too.
    for (int i = 16; i > 0; --i, rest >>= 4) text[i] = "0123456789ABCDEF"[rest & 15];
    return text;
}

AssetGuid AssetDatabase::Add(std::shared_ptr<AssetBase> asset, std::string path) {
    AssetGuid id = asset->Guid;
    if (!id && kind_ == DatabaseKind::Dynamic) {
        // The map is sorted, so its last key is the largest: an empty database begins with
        // DynamicBit + 1.
        id.Value = (byId_.empty() ? AssetGuid::DynamicBit : byId_.rbegin()->first.Value) + 1;
    } else if (!id) {
        const std::uint64_t sum = Checksum(std::as_bytes(std::span(path)));
        // Clears the top bit, which would mark the id as dynamic.
        id.Value = static_cast<std::int64_t>(sum & INT64_MAX);
        if (path.empty() || id.Value <= LastDefault)
            throw std::invalid_argument("an asset needs a path or an id");
    }
    if (id.IsDynamic() != (kind_ == DatabaseKind::Dynamic))
        throw std::invalid_argument("this id belongs into another database: " + id.ToString());
    if (byId_.contains(id)) throw std::invalid_argument("there is an asset with this id: " + id.ToString());
    if (byPath_.contains(path)) throw std::invalid_argument("there is an asset with this path: " + path);
    asset->Guid = id;
    asset->Path = path;
    if (!path.empty()) byPath_.emplace(std::move(path), asset.get());
    byId_.emplace(id, std::move(asset));
    return id;
}

const AssetBase* AssetDatabase::Find(AssetGuid id) const noexcept {
    const auto found = byId_.find(id);
    return found == byId_.end() ? nullptr : found->second.get();
}

const AssetBase* AssetDatabase::Find(std::string_view path) const noexcept {
    const auto found = byPath_.find(path);
    return found == byPath_.end() ? nullptr : found->second;
}

}  // namespace Lockstep

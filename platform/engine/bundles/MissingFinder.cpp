/*
 * Looks up the places that are still missing, then lets the owner describe itself again to reach
 * the references. Describe must visit them in the order in which they were read. The count of
 * references is not set back, so each Run needs a new finder.
 */
#include "platform/engine/bundles/MissingFinder.h"

#include <algorithm>
#include <stdexcept>

namespace Engine {

bool MissingFinder::Run() {
    std::erase_if(missing_.Places, [&](const MissingAssets::Place& place) {
        std::shared_ptr<Asset> asset = find_(place.Other);
        if (!asset) return false;
        found_.push_back({place.Reference, std::move(asset)});
        return true;
    });
    if (missing_.Component && !found_.empty()) missing_.Component->Describe(*this);
    if (missing_.Asset && !found_.empty()) missing_.Asset->Describe(*this);
    // Without an owner there is nothing left to set, so that counts as done too.
    return missing_.Places.empty() || (!missing_.Asset && !missing_.Component);
}

void MissingFinder::Reference(std::shared_ptr<Asset>& asset) {
    const auto found = std::ranges::find(found_, references_++, &decltype(found_)::value_type::first);
    if (found != found_.end()) asset = found->second;
}

void MissingFinder::Fail(const std::string& what) {
    throw std::invalid_argument("The bundle uses a wrong asset of another one: " + what);
}

}  // namespace Engine

/*
 * Keeps one outfit per sex as an array indexed by slot, with sex_ choosing the present one.
 * Whatever comes from a record or from Wear passes through Complete, which checks each id against
 * the tables, while PutOn and PutOnOrOff change single slots of the present outfit. MapOf and
 * PartsOf turn an array back into a map or into lists to send.
 */
#include "app/core/figures/Dressing.h"

#include <algorithm>
#include <vector>

#include "framework/core/collections/ArrayOf.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Kavra::Data::GameDataManager;

namespace {

const GameDataManager& Tables() {
    return GameDataManager::Instance();
}

// These slots stay empty when nothing usable is stored, even if the tables have a default for
// them.
bool IsExtra(AvatarPart slot) {
    return slot == AvatarPart::Glass || slot == AvatarPart::Ear;
}

// A Sex other than 0 and 1 marks a piece for both.
bool IsFor(const Kavra::Data::Table::Data::Avatar& piece, std::uint32_t sex) {
    return piece.Sex == static_cast<std::int32_t>(sex) || (piece.Sex != 0 && piece.Sex != 1);
}

}  // namespace

Dressing::Dressing(const AvatarInfo& stored) : sex_(stored.Sex == 1 ? 1 : 0) {
    outfits_.at(sex_) = Complete(stored.avatar, sex_);
    outfits_.at(1 - sex_) = Complete(stored.OtherAvatar, 1 - sex_);
}

Dressing::Outfit Dressing::Complete(const Varnis::Ref<PartMap>& outfit, std::uint32_t sex) {
    Outfit complete{};
    for (std::size_t i = 0; i < complete.size(); ++i) {
        const auto slot = static_cast<AvatarPart>(i);
        const std::uint32_t id = outfit ? outfit->Get(slot) : 0;
        const auto piece = Tables().GetAvatarTemplate(id);
        // A piece with Sex 1 in an outfit for 0 fails here and gets the default of its slot, but
        // an id without a table row passes.
        if (id != 0 && (!piece || IsFor(*piece, sex)))
            complete.at(i) = id;
        else if (slot == AvatarPart::Skeleton)
            complete.at(i) = GameDataManager::DefaultSkeleton;
        else if (const auto usual = Tables().GetDefaultAvatarByPart(slot, static_cast<std::int32_t>(sex));
                 usual && !IsExtra(slot))
            complete.at(i) = usual->Id;
    }
    return complete;
}

Varnis::Ref<PartMap> Dressing::MapOf(const Outfit& outfit) {
    auto worn = Varnis::MakeRef<PartMap>();
    for (std::size_t i = 0; i < outfit.size(); ++i)
        if (outfit.at(i) != 0) worn->Put(static_cast<AvatarPart>(i), outfit.at(i));
    return worn;
}

bool Dressing::Wears(std::uint32_t id) const {
    return std::ranges::count(outfits_.at(sex_), id) > 0;
}

bool Dressing::Fits(std::uint32_t id) const {
    const auto piece = Tables().GetAvatarTemplate(id);
    return piece && IsFor(*piece, sex_);
}

bool Dressing::PutOn(std::uint32_t id) {
    if (!Fits(id)) return false;
    const auto slot = static_cast<AvatarPart>(Tables().GetAvatarTemplate(id)->Part);
    Outfit& worn = outfits_.at(sex_);
    // Must come before the next write: when the piece itself goes into the Skeleton slot, its id
    // then replaces the default.
    if (slot != AvatarPart::Head)
        worn.at(static_cast<std::size_t>(AvatarPart::Skeleton)) = GameDataManager::DefaultSkeleton;
    worn.at(static_cast<std::size_t>(slot)) = id;
    return true;
}

bool Dressing::PutOnOrOff(std::uint32_t id) {
    for (const AvatarPart slot : {AvatarPart::Glass, AvatarPart::Ear}) {
        std::uint32_t& worn = outfits_.at(sex_).at(static_cast<std::size_t>(slot));
        // An empty slot holds 0, so without the first test an id of 0 would count as worn.
        if (id != 0 && worn == id) {
            worn = 0;
            return true;
        }
    }
    return PutOn(id);
}

void Dressing::Wear(const PartMap& outfit, std::uint32_t sex) {
    sex_ = sex == 1 ? 1 : 0;
    outfits_.at(sex_) = Complete(Varnis::MakeRef<PartMap>(outfit), sex_);
}

Dressing::Parts Dressing::PartsOf(const Outfit& outfit) {
    std::vector<AvatarPart> slots;
    for (std::size_t i = 0; i < outfit.size(); ++i) slots.push_back(static_cast<AvatarPart>(i));
    return {Varnis::ArrayOf(slots), Varnis::ArrayOf(outfit)};
}

}  // namespace Quen

#include "app/core/figures/Outfit.h"

#include "app/core/Log.h"
#include "framework/core/util/Format.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Kavra::Data::GameDataManager;

namespace {

// Null when the slot shows nothing.
Varnis::Ref<Kavra::Data::Table::Data::Avatar> RowOf(AvatarPart slot, std::uint32_t id, const PartMap& girl,
                                                    const PartMap& boy) {
    const GameDataManager& tables = GameDataManager::Instance();
    if (const auto row = tables.GetAvatarTemplate(id)) return row;
    if (id != 0) Log().Warn(Varnis::Format("{0:G} {1} is in no table", slot, id));
    return tables.GetAvatarTemplate((GameDataManager::GetGenderByID(id) == 1 ? boy : girl).Get(slot));
}

bool IsCovered(AvatarPart slot) {
    return slot == AvatarPart::Hair || slot == AvatarPart::Body || slot == AvatarPart::Lower;
}

}  // namespace

std::string GetNameByType(std::string_view resource, AvatarModeType mode) {
    return (mode == AvatarModeType::h_ ? "h_" : "l_") + std::string(resource);
}

Varnis::Ref<PartMap> SinglePieces(std::uint32_t hair, std::uint32_t head, std::uint32_t body,
                                  std::uint32_t lower) {
    const auto worn = Varnis::MakeRef<PartMap>();
    worn->Add(AvatarPart::Skeleton, GameDataManager::DefaultSkeleton);
    worn->Add(AvatarPart::Hair, hair);
    worn->Add(AvatarPart::Head, head);
    worn->Add(AvatarPart::Body, body);
    worn->Add(AvatarPart::Lower, lower);
    return worn;
}

std::vector<WornPart> VisibleParts(const PartMap& worn, AvatarModeType mode, const PartMap& girl,
                                   const PartMap& boy) {
    std::vector<WornPart> parts;
    const auto add = [&](AvatarPart slot, std::uint32_t id) {
        if (const auto row = RowOf(slot, id, girl, boy))
            parts.push_back({slot, row->Id, GetNameByType(row->Resource, mode)});
    };
    add(AvatarPart::Skeleton, worn[AvatarPart::Skeleton]);
    const bool isWhole = parts.at(0).Id != GameDataManager::DefaultSkeleton;
    for (const auto& [slot, id] : worn)
        if (slot != AvatarPart::Skeleton && !(isWhole && IsCovered(slot))) add(slot, id);
    return parts;
}

}  // namespace Quen

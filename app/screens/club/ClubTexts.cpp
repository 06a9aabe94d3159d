#include "app/screens/club/ClubTexts.h"

#include <algorithm>

#include "app/core/Lang.h"
#include "framework/core/util/Utf16.h"

namespace Quen::ClubTexts {

using Kavra::Data::GameDataManager;

std::string Rank(std::int32_t level) {
    const auto row = GameDataManager::Instance().GetSegmentByLv(level);
    if (row->Lv != level) return {};
    std::string text = Lang(row->Name);
    for (int star = 0; star < row->Star; ++star)
        text += "<img src='ui://CommonPackage/rank_star' width='26' height='26'/>";
    return text;
}

std::string Members(std::int64_t count, std::int32_t level) {
    const auto& levels = GameDataManager::Instance().ClubLevelTemplate;
    // A new club may still be on level 0, which has no row.
    const std::int32_t row = std::max(level, 1);
    if (level < 0 || row > levels.Count()) return std::to_string(count);
    return std::to_string(count) + "/" + std::to_string(levels[row - 1]->max_member);
}

std::string Notice(std::string_view typed) {
    const auto longest = GameDataManager::Instance().GetCommon("ClubNoticeLength")->Value1;
    return Varnis::ReplaceInvalidUtf8(
        typed.substr(0, Varnis::ByteOfUnit(typed, static_cast<std::size_t>(longest))));
}

}  // namespace Quen::ClubTexts

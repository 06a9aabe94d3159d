#include "app/ui/content/Provinces.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "app/ui/content/PlayerNames.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen::Provinces {

namespace {

constexpr std::array<std::string_view, 34> kAll = {
    "河北", "山西", "黑龙江", "吉林", "辽宁", "江苏", "浙江", "安徽", "福建", "江西", "山东", "河南",
    "湖北", "湖南", "广东",   "海南", "四川", "贵州", "云南", "陕西", "甘肃", "青海", "台湾", "内蒙古",
    "广西", "西藏", "宁夏",   "新疆", "北京", "天津", "上海", "重庆", "香港", "澳门"};

}  // namespace

void Offer(Kui::ComboBox& box, std::string_view chosen) {
    std::vector<std::string> names;
    std::ranges::transform(kAll, std::back_inserter(names), Kavra::Data::GameDataManager::Lang);
    box.SetEntries(std::move(names));
    // For an unknown province this is the index behind the last entry, which chooses none.
    box.Choose(static_cast<int>(std::ranges::find(kAll, chosen) - kAll.begin()));
}

std::string ChosenIn(const Kui::ComboBox& box) {
    return box.Chosen() < 0 ? std::string() : std::string(kAll.at(static_cast<std::size_t>(box.Chosen())));
}

std::string NameOf(std::string_view place) {
    return std::ranges::count(kAll, place) > 0 ? Kavra::Data::GameDataManager::Lang(place)
                                               : PlayerNames::OneLine(place);
}

}  // namespace Quen::Provinces

#include "app/screens/shop/gacha/Eggs.h"

#include <numeric>
#include <set>

#include "app/core/Log.h"
#include "framework/core/util/Format.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

using Kavra::Data::GameDataManager;

namespace {

EggColour ColourOf(std::int32_t quality) {
    return quality >= 1 && quality <= 3 ? static_cast<EggColour>(quality) : EggColour::Gold;
}

class Chances {
public:
    explicit Chances(std::uint32_t sex) : sex_(static_cast<std::int32_t>(sex)) {}

    // Adds the items of a drop. `share` is the chance that this drop is opened.
    void Open(std::int32_t dropId, double share) {
        constexpr double certain = 10'000;
        const auto drop = GameDataManager::Instance().TryGetDropList(dropId);
        if (!drop || !open_.insert(dropId).second) return;
        const bool isForBoth = drop->Sex != 0 && drop->Sex != 1;
        if (isForBoth || drop->Sex == sex_) {
            const auto& items = *drop->DropList;
            const double all = drop->DropType == Kavra::Data::kDropsOneItem
                                   ? std::accumulate(items.power->begin(), items.power->end(), 0)
                                   : certain;
            share *= drop->Probability / certain;
            for (int i = 0; i < items.id->Count(); ++i)
                Take((*items.type)[i], (*items.id)[i], share * (*items.power)[i] / all);
        }
        open_.erase(dropId);
    }

    EggChances OfHundred() const {
        EggChances chances = found_;
        const double all = std::accumulate(found_.begin(), found_.end(), 0.0);
        for (double& chance : chances) chance *= all > 0 ? 100 / all : 0;
        return chances;
    }

private:
    void Take(std::int32_t type, std::int32_t id, double share) {
        if (type == 0)
            Open(id, share);
        else if (const auto item = GameDataManager::Instance().GetItemDetail(id))
            found_.at(static_cast<std::size_t>(ColourOf(item->Quality))) += share;
    }

    const std::int32_t sex_;
    EggChances found_{};
    std::set<std::int32_t> open_;
};

}  // namespace

std::vector<Egg> EggsOf(const DrawnItems& items) {
    constexpr std::size_t most = 10;
    std::vector<Egg> eggs;
    for (const auto& item : items) {
        const auto row = GameDataManager::Instance().GetItemDetail(item->id);
        if (row && eggs.size() < most)
            eggs.push_back({item->id, item->num, ColourOf(row->Quality)});
        else
            Log().Error(Varnis::Format("No egg can show item {0}", item->id));
    }
    return eggs;
}

EggChances ChancesOf(const Kavra::Data::Table::Data::Gacha& machine, std::uint32_t sex) {
    Chances chances(sex);
    chances.Open(sex == 0 ? machine.DropBag0 : machine.DropBag1, 1);
    return chances.OfHundred();
}

}  // namespace Quen

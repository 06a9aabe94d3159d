#include "app/screens/shop/wardrobe/OwnThings.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "client/modules/BagModule.h"

namespace Quen::OwnThings {

namespace {

Varnis::Task<> Tell(Varnis::Ref<Varnis::ArrayList<std::int32_t>> items) {
    try {
        co_await GameGlobal::BagModule()->C2S_DepreciationItem(std::move(items));
    } catch (const std::exception& error) {
        // The items stay new until the next time.
        Log().Warn(std::string("The server does not know what was seen: ") + error.what());
    }
}

}  // namespace

void Show(std::int32_t item, CommonMhItem& cell) {
    cell.InitComp(item, 0);
    cell.SetNum("x" + std::to_string(GameGlobal::BagModule()->GetItemAmountByTemplateID(item)));
}

void MarkAsSeen(const std::vector<std::int32_t>& items) {
    auto news = Varnis::MakeRef<Varnis::ArrayList<std::int32_t>>();
    for (const std::int32_t item : items) {
        const auto detail = GameGlobal::BagModule()->GetItemByTemplateID(item);
        if (detail && std::ranges::any_of(detail->UuidData, [](const auto& stack) { return stack.IsNew; }))
            news->Add(item);
    }
    if (news->Count() > 0) static_cast<void>(Tell(news));
}

}  // namespace Quen::OwnThings

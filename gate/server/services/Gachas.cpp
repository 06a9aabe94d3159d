#include <algorithm>

#include "framework/core/collections/ArrayOf.h"
#include "gate/server/News.h"
#include "gate/server/Rewards.h"
#include "gate/server/Services.h"
#include "protocol/messages/shop/Purchases.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::ItemSourceEnum;
using Kavra::Data::Table::Data::Gacha;

namespace Gate::Server {

namespace {

using Answer = KavraResponse;

// The counters of a machine, which begin anew each day.
Ref<GachaInfo> CountersOf(Player& player, const Gacha& machine) {
    const ServerClock& clock = player.Lobby().Clock;
    ArrayList<Ref<GachaInfo>>& all = *player.Get<QuenGachaInfo>().GachaInfoList;
    auto found = std::ranges::find(all.AsSpan(), machine.Id, [](const auto& info) { return info->Id; });
    if (found == all.AsSpan().end()) {
        all.Add(MakeRef<GachaInfo>());
        found = all.AsSpan().end() - 1;
        (*found)->Id = machine.Id;
    }
    GachaInfo& info = **found;
    if (clock.DayOf(info.GachaTime) != clock.Day()) info.LeftGachaCount = 0;
    info.MaxGachaCount = machine.DailyLimit;
    return *found;
}

// The price of a draw. Tickets that the player lacks are paid with what they cost in the shop. Empty when the
// shop does not sell them.
Goods PriceOf(const Player& player, const Goods::Item& tickets) {
    const std::int64_t owned = std::min(Bags::Count(player, tickets.id), tickets.num);
    Goods price(tickets.id, owned);
    if (owned == tickets.num) return price;
    const auto sold = player.Lobby().Tables().GetStoreTemplateByItemId(tickets.id);
    if (sold == nullptr || sold->cost == nullptr || sold->cost->Count() == 0) return {};
    const auto& each = (*sold->cost)[0];
    return price.Add(Goods(each->id, each->price).Times(tickets.num - owned));
}

std::int32_t Refusal(Player& player, const Gacha& machine, std::int32_t count) {
    const std::int32_t sex = Rewards::SexOf(player);
    if (count != 1 && count != Kavra::Data::kManyEggs) return Answer::CODE_ERROR;
    if ((machine.Sex == 0 || machine.Sex == 1) && machine.Sex != sex) return Answer::CODE_ERROR_ERRORSEX;
    if (!player.Lobby().Clock.IsBetween(machine.DateOpen.View(), machine.DateClose.View()))
        return Answer::CODE_ERROR_OPEN_ACTIVITY;
    const Ref<GachaInfo> counters = CountersOf(player, machine);
    if (counters->LeftGachaCount + count > counters->MaxGachaCount)
        return Answer::CODE_ERROR_GameCountNotEnough;
    return OK;
}

// Draws once or ten times. `drawn` gets what came out, in its order.
std::int32_t Draw(Player& player, std::int32_t machineId, std::int32_t count,
                  std::vector<std::pair<std::int32_t, std::int64_t>>& drawn) {
    Lobby& lobby = player.Lobby();
    const Ref<Gacha> machine = lobby.Tables().TryGetGachaTemplate(machineId);
    if (machine == nullptr) return Answer::CODE_ERROR_TEMPLATE;
    if (const std::int32_t refusal = Refusal(player, *machine, count); refusal != OK) return refusal;
    const Goods price = PriceOf(player, *(*machine->cost)[count == 1 ? 0 : 1]);
    if (price.IsEmpty() || !Bags::Has(player, price)) return Answer::CODE_ERROR_Insufficient_Item;

    const std::int32_t drop = Rewards::SexOf(player) == 0 ? machine->DropBag0 : machine->DropBag1;
    Goods all;
    for (int i = 0; i < count; ++i) {
        const Goods egg = Rewards::Draw(player, drop);
        drawn.insert(drawn.end(), egg.begin(), egg.end());
        all.Add(egg);
    }
    if (!Bags::Trade(player, price, ItemSourceEnum::CostNone, all, ItemSourceEnum::GACHA_GET))
        return Answer::CODE_ERROR_Insufficient_Item;
    GachaInfo& counters = *CountersOf(player, *machine);
    counters.LeftGachaCount += count;
    counters.CommonGachaCount += count;
    counters.GachaTime = lobby.Clock.Seconds();
    lobby.On<EggsOpened>()(player, EggsOpened{count});
    return OK;
}

std::int32_t GetInfo(Player& player, const CLGetGachaInfoReq& request, CLGetGachaInfoRsp& answer) {
    const Ref<Gacha> machine = player.Lobby().Tables().TryGetGachaTemplate(request.GachaId);
    if (machine == nullptr) return Answer::CODE_ERROR_TEMPLATE;
    answer.Info = CountersOf(player, *machine);
    return OK;
}

std::int32_t DrawEggs(Player& player, const CLGachaReq& request, CLGachaRsp& answer) {
    std::vector<std::pair<std::int32_t, std::int64_t>> drawn;
    const std::int32_t code = Draw(player, request.GachaId, request.Count, drawn);
    if (code != OK) return code;
    answer.Items = MakeRef<ArrayList<Ref<Goods::Item>>>();
    for (const auto& [id, count] : drawn) {
        auto item = MakeRef<Goods::Item>();
        item->id = id;
        item->num = count;
        answer.Items->Add(item);
    }
    return OK;
}

// Another request for the same machines. Nothing that comes out is sold at once.
std::int32_t OpenBoxes(Player& player, const ClientOpenBlindBoxRequest& request,
                       ClientOpenBlindBoxResponse& answer) {
    std::vector<std::pair<std::int32_t, std::int64_t>> drawn;
    const std::int32_t code = Draw(player, request.id, request.times, drawn);
    if (code != OK) return code;
    std::vector<Ref<ItemSnap>> stacks;
    for (const auto& [id, count] : drawn) {
        stacks.push_back(MakeRef<ItemSnap>());
        stacks.back()->template_id = id;
        stacks.back()->num = count;
    }
    answer.Items = ArrayOf(stacks);
    answer.selllist = MakeRef<Array<Ref<ItemSnap>>>(0);
    return OK;
}

}  // namespace

void AddGachas(Services& services) {
    services.Handle(GetInfo);
    services.Handle(DrawEggs);
    services.Handle(OpenBoxes);
}

}  // namespace Gate::Server

#include <set>
#include <string>

#include "gate/server/Flags.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "gate/server/Rewards.h"
#include "gate/server/Services.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::ItemSourceEnum;

namespace Gate::Server {

namespace {

std::int32_t GetBag(Player& player, const ClientGetBagInfoRequest&, ClientGetBagInfoResponse& answer) {
    Bags::ThrowAwayWhatIsOver(player);
    answer.Map = player.Get<Bag>().Map;
    return OK;
}

// Gifts are opened. All other items stay in the bag, since they can be used again.
std::int32_t Use(Player& player, const ClientUseItemRequest& request, ClientUseItemResponse& answer) {
    const auto row = player.Lobby().Tables().GetItemDetail(request.itemId);
    if (row == nullptr || !row->IsUse) return answer.CODE_ERROR_TEMPLATE;
    if (request.num < 1) return answer.CODE_ERROR;
    const Goods used(request.itemId, request.num);
    if (!Bags::Has(player, used)) return answer.CODE_ERROR_ItemNotEnough;
    if (!Rewards::IsGift(*row)) {
        player.Lobby().On<ItemUsed>()(player, ItemUsed{request.itemId});
        return OK;
    }
    const Goods inside = Rewards::Inside(player, *row, request.num);
    return Bags::Trade(player, used, ItemSourceEnum::OPEN_ITEM_COST, inside, ItemSourceEnum::OPEN_ITEM)
               ? OK
               : answer.CODE_ERROR_ItemNotEnough;
}

// For clothes that the player has more than once. The last one stays.
std::int32_t TakeApart(Player& player, const ClientDecomposeItemRequest& request,
                       ClientDecomposeItemResponse& answer) {
    if (request.Map == nullptr || request.Map->Count() == 0) return answer.CODE_ERROR;
    const auto& tables = player.Lobby().Tables();
    Bags::Pieces pieces;
    Goods parts;
    for (const auto& [uuid, count] : *request.Map) {
        const Ref<Bags::Stack> stack = Bags::Find(player, uuid);
        if (stack == nullptr || count < 1 || count >= stack->num) return answer.CODE_ERROR_ItemNotEnough;
        if (tables.GetAvatarTemplate(static_cast<std::uint32_t>(stack->template_id)) == nullptr)
            return answer.CODE_ERROR_TEMPLATE;
        const Goods price(tables.GetItemDetail(stack->template_id)->price);
        if (price.IsEmpty()) return answer.CODE_ERROR_TEMPLATE;
        pieces.emplace_back(stack, count);
        parts.Add(price.Times(count));
    }
    // Comes first, since it can still fail.
    Bags::Give(player, parts, ItemSourceEnum::DECOMPOSE_ITEM_GET);
    Bags::Take(player, pieces, ItemSourceEnum::DECOMPOSE_ITEM);
    return OK;
}

std::int32_t See(Player& player, const ClientDepreciationItemRequest& request,
                 ClientDepreciationItemResponse& answer) {
    if (request.ItemsId == nullptr) return answer.CODE_ERROR;
    Bags::MarkAsSeen(player, std::set(request.ItemsId->begin(), request.ItemsId->end()));
    // Makes the client look again which badges to show.
    Flags::Set(player, "redItem", 0);
    return OK;
}

// What opens by itself lies in a bag only when it came before it did so. A letter brings what is inside,
// since the player has not asked for it.
void OpenOldThings(Player& player) {
    const Lobby& lobby = player.Lobby();
    Bags::Pieces old;
    Goods inside;
    std::string names;
    for (const auto& bag : player.Look<Bag>().Map->Values())
        for (const Ref<Bags::Stack>& stack : bag->Values()) {
            const auto row = lobby.Tables().GetItemDetail(stack->template_id);
            if (row == nullptr || !row->AutoUse || stack->num < 1) continue;
            old.emplace_back(stack, stack->num);
            inside.Add(Rewards::Inside(player, *row, stack->num));
            names += "\n" + std::string(lobby.Lang(player, row->Name));
        }
    if (old.empty()) return;
    Bags::Take(player, old, ItemSourceEnum::CostNone);
    Mails::Send(player, Kavra::Data::Letters::kSwap, inside, {Value(names)});
}

}  // namespace

void AddBags(Services& services) {
    services.Handle(GetBag);
    services.Handle(Use);
    services.Handle(TakeApart);
    services.Handle(See);
    services.Lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) { OpenOldThings(player); });
}

}  // namespace Gate::Server

#include "client/modules/BagModule.h"

#include <algorithm>

#include "client/core/ClientUtils.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/NumberText.h"
#include "tables/sheets/GameDataManager.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::GameDataManager;

namespace Kavra::Client::Modules {

namespace {

ItemUuidData Describe(const ItemSnap& stack) {
    return {stack.uuid, stack.isNew, stack.life_time, stack.created_time};
}

}  // namespace

BagModule::BagModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<ItemChangeShowNotify>(
        [this](const Ref<ItemChangeShowNotify>& notify) { OnItemChanged(notify); });
}

void BagModule::Disposing() {
    Drop(last_ClientUseItemRequest, last_ClientUseItemResponse, last_ClientGetBagInfoRequest,
         last_ClientGetBagInfoResponse, last_ClientDepreciationItemRequest);
}

// ---- Requests

Task<> BagModule::C2S_GetBagInfo() {
    const auto reply = co_await Ask(last_ClientGetBagInfoRequest, last_ClientGetBagInfoResponse);
    if (!reply.IsSuccess()) co_return;
    if (reply->Map == nullptr) throw NullReferenceException();
    const auto former = std::exchange(BagMap, reply->Map);
    std::vector<Ref<ItemSnap>> stacks;
    for (const Ref<Stacks>& bag : {GetVirtualBag(), GetBag()}) {
        for (const Ref<ItemSnap>& stack : bag->Values()) {
            FillTidToUuidMap(*stack);
            stacks.push_back(stack);
        }
    }
    // Listeners also hear of stacks that are gone, with the count 0.
    for (const Ref<Stacks>& bag : former->Values()) {
        for (const Ref<ItemSnap>& stack : bag->Values()) {
            if (GetBag(stack->template_id)->ContainsKey(stack->uuid)) continue;
            stacks.push_back(MakeRef<ItemSnap>(*stack));
            stacks.back()->num = 0;
        }
    }
    const auto notify = MakeRef<ItemChangeShowNotify>();
    notify->items = ArrayOf(stacks);
    notify->changeItem = MakeRef<Array<Ref<Data::Table::Data::Item>>>(0);
    notify->type = static_cast<Int32>(Data::ItemSourceEnum::GetAndNoShow);
    ItemChangedNotification(notify);
}

Task<> BagModule::C2S_UseItem(Int32 itemID, std::uint32_t num) {
    last_ClientUseItemRequest->itemId = itemID;
    last_ClientUseItemRequest->num = num;
    co_await Ask(last_ClientUseItemRequest, last_ClientUseItemResponse);
}

Task<Reply<ClientDecomposeItemResponse>> BagModule::C2S_DecomposeItem(Ref<HashMap<Text, Int64>> itemMap) {
    last_ClientDecomposeItemRequest->Map = std::move(itemMap);
    co_return co_await Ask(last_ClientDecomposeItemRequest, last_ClientDecomposeItemResponse);
}

Task<> BagModule::C2S_DepreciationItem(Ref<ArrayList<Int32>> itemsID) {
    last_ClientDepreciationItemRequest->ItemsId = std::move(itemsID);
    co_await Ask<ClientDepreciationItemResponse>(last_ClientDepreciationItemRequest);
}

// ---- Changes

// Used up stacks stay in their bag, with the count 0.
void BagModule::OnItemChanged(const Ref<ItemChangeShowNotify>& notify) {
    for (const Ref<ItemSnap>& stack : *notify->items) {
        GetBag(stack->template_id)->Put(stack->uuid, stack);
        FillTidToUuidMap(*stack);
    }
    ItemChangedNotification(notify);
}

void BagModule::FillTidToUuidMap(const ItemSnap& stack) {
    std::vector<Text>* uuids = uuids_.Find(stack.template_id);
    if (stack.num == 0 && uuids != nullptr) std::erase(*uuids, stack.uuid);
    if (stack.num <= 0) return;
    if (uuids == nullptr) {
        uuids_.Put(stack.template_id, {stack.uuid});
    } else if (std::ranges::find(*uuids, stack.uuid) == uuids->end()) {
        uuids->push_back(stack.uuid);
    }
}

// ---- What there is

// Calls the action for each stack of an item, the newest first. Removes expired stacks.
template <class Action>
void BagModule::ForEachLiveStack(Int32 templateID, Action action) {
    std::vector<Text>* const uuids = uuids_.Find(templateID);
    if (uuids == nullptr || uuids->empty()) return;
    const Ref<Stacks> bag = GetBag(templateID);
    const Int64 now = ClientUtils::GetNowTimeStamp();
    for (std::size_t i = uuids->size(); i-- > 0;) {
        const Ref<ItemSnap> stack = bag->Get((*uuids)[i]);
        if (stack == nullptr) continue;
        if (stack->end_time > 0 && stack->end_time < now) {
            bag->Remove(stack->uuid);
            uuids->erase(uuids->begin() + static_cast<std::ptrdiff_t>(i));
        } else {
            action(*stack);
        }
    }
}

Ref<ItemDetail> BagModule::GetItemByTemplateID(Int32 templateID) {
    const auto row = GameDataManager::Instance().GetItemDetail(templateID);
    if (row == nullptr) return nullptr;
    auto detail = MakeRef<ItemDetail>();
    detail->TemplateID = templateID;
    detail->Template = row;
    ForEachLiveStack(templateID, [&](const ItemSnap& stack) {
        detail->UuidData.push_back(Describe(stack));
        detail->Count += stack.num;
    });
    return detail;
}

std::int64_t BagModule::GetItemAmountByTemplateID(Int32 templateID) {
    Int64 amount = 0;
    ForEachLiveStack(templateID, [&](const ItemSnap& stack) { amount += stack.num; });
    return amount;
}

// Stacks of the virtual bag have the id of their item as their uuid.
Ref<ItemDetail> BagModule::GetItemByUuid(const Text& uuid) const {
    Int32 counter = 0;
    const bool isCounter = TryParseNumber(uuid.View(), counter);
    const Ref<ItemSnap> stack = (isCounter ? GetVirtualBag() : GetBag())->Get(uuid);
    if (stack == nullptr) return nullptr;
    auto detail = MakeRef<ItemDetail>();
    detail->TemplateID = isCounter ? counter : stack->template_id;
    detail->Template = GameDataManager::Instance().GetItemDetail(detail->TemplateID);
    detail->Count = stack->num;
    detail->UuidData.push_back(Describe(*stack));
    return detail;
}

void BagModule::GetDropItems(Int32 dropId, HashMap<Int32, Int64>& itemList) {
    std::set<Int32> open;
    AddDrop(dropId, itemList, open);
}

// A drop that leads back to itself adds nothing the second time.
void BagModule::AddDrop(Int32 dropId, HashMap<Int32, Int64>& itemList, std::set<Int32>& open) {
    const auto drop = GameDataManager::Instance().TryGetDropList(dropId);
    if (drop == nullptr || !open.insert(dropId).second) return;
    const Data::Table::Data::DropItem& items = *drop->DropList;
    for (int i = 0; i < items.id->Count(); ++i) {
        const Int32 id = (*items.id)[i];
        if ((*items.type)[i] == 0)
            AddDrop(id, itemList, open);
        else
            itemList.Put(id, itemList.Get(id) + (*items.num)[i]);
    }
    open.erase(dropId);
}

}  // namespace Kavra::Client::Modules

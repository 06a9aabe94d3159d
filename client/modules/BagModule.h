#pragma once

#include <cstdint>
#include <set>
#include <vector>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tables/sheets/GoodsRows.schema.h"

namespace Kavra::Client::Modules {

struct ItemUuidData {
    Varnis::Text Uuid;
    bool IsNew = false;
    std::int64_t LifeTime = 0;
    Varnis::DateTime CreateTime;
};

// What the player has of one item.
struct ItemDetail {
    std::int32_t TemplateID = 0;
    std::int64_t Count = 0;
    Varnis::Ref<Data::Table::Data::ItemInfo> Template;
    // One for each stack, the newest first.
    std::vector<ItemUuidData> UuidData;
};

// What the player owns: the main bag, and the virtual one with currencies and other counters. Both are empty
// until the server has sent them, and pushes keep them current. Expired stacks are left out, and removed when
// somebody asks for their item.
class BagModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using Int64 = std::int64_t;
    using Text = Varnis::Text;
    template <class T>
    using Ref = Varnis::Ref<T>;
    template <class T = void>
    using Task = Varnis::Task<T>;
    using Stacks = Varnis::HashMap<Text, Ref<Data::Info::ItemSnap>>;  // by their uuid

    explicit BagModule(KavraClient& client);

    // The bags by their keys, Bag_Key_Main and Bag_Key_Virtual.
    Ref<Varnis::HashMap<Text, Ref<Stacks>>> BagMap = Data::Info::Bag::Create()->Map;
    // Raised after each change of a bag, also when the server has sent all bags anew.
    Varnis::Event<const Ref<Data::Info::ItemChangeShowNotify>&> ItemChangedNotification;

    Task<> C2S_GetBagInfo();
    // The results of these requests arrive as pushes.
    Task<> C2S_UseItem(Int32 itemID, std::uint32_t num);
    // `itemMap` tells how many items of each stack to break up.
    Task<Reply<Data::Info::ClientDecomposeItemResponse>> C2S_DecomposeItem(
        Ref<Varnis::HashMap<Text, Int64>> itemMap);
    // Tells the server that the player has seen these items: they are no longer marked as new.
    Task<> C2S_DepreciationItem(Ref<Varnis::ArrayList<Int32>> itemsID);

    Ref<Stacks> GetBag() const { return BagMap->Get(Data::Info::Bag::Bag_Key_Main); }
    Ref<Stacks> GetVirtualBag() const { return BagMap->Get(Data::Info::Bag::Bag_Key_Virtual); }
    // The bag in which such items lie.
    Ref<Stacks> GetBag(Int32 templateID) const { return IsVirtual(templateID) ? GetVirtualBag() : GetBag(); }
    static bool IsVirtual(Int32 templateID) { return templateID <= Data::Info::Bag::VirtualMax; }

    // Null for an unknown item. One that the player does not have gets the count 0.
    Ref<ItemDetail> GetItemByTemplateID(Int32 templateID);
    Int64 GetItemAmountByTemplateID(Int32 templateID);
    // The content of a single stack, also of an expired one. Null when there is no such stack.
    Ref<ItemDetail> GetItemByUuid(const Text& uuid) const;

    // Adds all that a drop can give, by the id of the item. Chances are ignored.
    static void GetDropItems(Int32 dropId, Varnis::HashMap<Int32, Int64>& itemList);

    Ref<Data::Info::ClientUseItemRequest> last_ClientUseItemRequest =
        Varnis::MakeRef<Data::Info::ClientUseItemRequest>();
    Ref<Data::Info::ClientUseItemResponse> last_ClientUseItemResponse;
    Ref<Data::Info::ClientGetBagInfoRequest> last_ClientGetBagInfoRequest =
        Varnis::MakeRef<Data::Info::ClientGetBagInfoRequest>();
    Ref<Data::Info::ClientGetBagInfoResponse> last_ClientGetBagInfoResponse =
        Varnis::MakeRef<Data::Info::ClientGetBagInfoResponse>();
    Ref<Data::Info::ClientDecomposeItemRequest> last_ClientDecomposeItemRequest =
        Varnis::MakeRef<Data::Info::ClientDecomposeItemRequest>();
    Ref<Data::Info::ClientDecomposeItemResponse> last_ClientDecomposeItemResponse;
    Ref<Data::Info::ClientDepreciationItemRequest> last_ClientDepreciationItemRequest =
        Varnis::MakeRef<Data::Info::ClientDepreciationItemRequest>();

protected:
    void Disposing() override;

private:
    void OnItemChanged(const Ref<Data::Info::ItemChangeShowNotify>& notify);
    void FillTidToUuidMap(const Data::Info::ItemSnap& stack);
    template <class Action>
    void ForEachLiveStack(Int32 templateID, Action action);
    static void AddDrop(Int32 dropId, Varnis::HashMap<Int32, Int64>& itemList, std::set<Int32>& open);

    // The stacks of each item that were not empty when the server last told of them.
    Varnis::HashMap<Int32, std::vector<Text>> uuids_;
};

}  // namespace Kavra::Client::Modules

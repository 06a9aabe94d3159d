#include "client/modules/RedPointModule.h"

#include <algorithm>

#include "client/modules/ActivityModule.h"
#include "client/modules/AvatarModule.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/MailModule.h"
#include "client/modules/TaskModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::GameDataManager;
using Kavra::Data::ItemDetailTypeEnum;

namespace Kavra::Client::Modules {

namespace {

const GameDataManager& Tables() {
    return GameDataManager::Instance();
}

bool HasNew(const BagModule& module, ItemDetailTypeEnum type) {
    const auto isNew = [&](const Ref<ItemSnap>& stack) {
        const auto item = Tables().GetItemDetail(stack->template_id);
        return item != nullptr && stack->isNew && stack->num > 0 &&
               static_cast<ItemDetailTypeEnum>(item->Type) == type;
    };
    return std::ranges::any_of(module.GetBag()->Values(), isNew) ||
           std::ranges::any_of(module.GetVirtualBag()->Values(), isNew);
}

}  // namespace

RedPointModule::RedPointModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<CLRedPointUpdateNty>(
        [this](const Ref<CLRedPointUpdateNty>& notify) { static_cast<void>(OnRedPointUpdate(notify)); });
}

Task<> RedPointModule::Init() {
    if (std::exchange(isInit_, true)) co_return;
    for (const auto& [id, row] : Tables().RedPointTemplate) {
        if (row->Type == Condition) continue;
        auto object = MakeRef<RedPointObject>();
        object->RedPoint = row;
        redPoints_.Add(id, object);
        Ref<Objects> ofTag;
        redPointObjectMap_.TryGetOrCreate(row->Tag, ofTag, [](const Text&) { return MakeRef<Objects>(); });
        ofTag->push_back(object);
    }
    co_await UpdateAll();
}

Task<> RedPointModule::UpdateAll() {
    const auto client = Client.shared_from_this();
    for (const Ref<RedPointObject>& object : redPoints_.Values())
        if (object->Status == RedPointStatus::NotRequired) object->Status = RedPointStatus::None;
    co_await UpdateTask();
    co_await UpdateEmail();
    co_await UpdateWelfare();
    co_await UpdateTurnTable();
    co_await UpdateGachaTicket();
    co_await UpdateItem();
    co_await UpdateRank();
    static_cast<void>(OnRedUpdate.InvokeAsync(MakeRef<CLRedPointUpdateNty>()));
}

Task<> RedPointModule::OnRedPointUpdate(Ref<CLRedPointUpdateNty> notify) {
    const auto client = Client.shared_from_this();
    const struct {
        std::int32_t Flag;
        Varnis::Task<> (RedPointModule::*Update)();
    } rules[] = {
        {2000001000, &RedPointModule::UpdateTask},        {2000001001, &RedPointModule::UpdateEmail},
        {2000001002, &RedPointModule::UpdateWelfare},     {2000001003, &RedPointModule::UpdateTurnTable},
        {2000001004, &RedPointModule::UpdateGachaTicket}, {2000001005, &RedPointModule::UpdateItem},
        {2000001007, &RedPointModule::UpdateRank},
    };
    for (const auto& rule : rules) {
        const auto flag = Tables().TrgGetRedPoint(rule.Flag);
        if (flag != nullptr && flag->FlagKey == notify->FlagKey) co_await (this->*rule.Update)();
    }
    static_cast<void>(OnRedUpdate.InvokeAsync(notify));
}

bool RedPointModule::Hide(std::string_view tag) {
    const auto badge = Tables().GetRedPointByTypeAndTag(Condition, tag);
    if (badge != nullptr) conditionRedPointExistMap_.Put(badge->Id, false);
    return badge != nullptr;
}

template <class Find>
void RedPointModule::Look(std::string_view tag, const Find& find) {
    if (!Hide(tag)) return;
    conditionRedPointExistMap_.Put(Tables().GetRedPointByTypeAndTag(Condition, tag)->Id, find());
}

Task<> RedPointModule::UpdateTask() {
    const auto client = Client.shared_from_this();
    const auto all = co_await client->TaskModule->GetMuiTaskInfo();
    if (all == nullptr) co_return;

    // Shows a badge if the reward of such a task waits.
    const auto look = [&](std::string_view tag, const auto& condition) {
        Look(tag, [&] {
            return std::ranges::any_of(*all->taskinfo, [&](const Ref<TaskInfo>& task) {
                const auto row = Tables().TryGetQuenTask(task->id);
                return row != nullptr && task->status == TaskStatus::Claimed && condition(*task, *row);
            });
        });
    };
    const auto ofType = [](TaskType type) {
        return [type](const TaskInfo& task, const auto&) { return task.taskType == type; };
    };
    const auto ofDate = [](std::int32_t date) {
        return [date](const TaskInfo& task, const auto& row) {
            return task.taskType == TaskType::Task && row.Date == date;
        };
    };
    const auto ofKind = [](std::int32_t kind) {
        return [kind](const TaskInfo& task, const auto& row) {
            return task.taskType == TaskType::Achieve && row.Kind == kind;
        };
    };
    look("TaskDaily", ofDate(Data::TaskDates::kDaily));
    look("TaskWeek", ofDate(Data::TaskDates::kWeekly));
    if (HasGift()) Look("TaskWeek", [] { return true; });
    look("TaskLevel", ofType(TaskType::Level));
    look("AchievementPointTask", ofKind(5));
    look("AchievementCGWTask", ofKind(1));
    look("AchievementSCJTask", ofKind(2));
    look("AchievementSJDRTask", ofKind(3));
    look("AchievementQTTask", ofKind(4));
    look("ClubTask", [](const TaskInfo& task, const auto&) {
        return task.taskType == TaskType::Club || task.taskType == TaskType::ClubWeekActive;
    });
}

bool RedPointModule::HasGift() const {
    return std::ranges::any_of(Tables().TaskPointRewardTemplate.Values(), [&](const auto& gift) {
        return gift->Type == Data::PointRewards::kGift && !Client.TaskModule->IsGetReward(gift->Id) &&
               Client.BagModule->GetItemAmountByTemplateID(gift->CostItem->id) >= gift->CostItem->num;
    });
}

Task<> RedPointModule::UpdateEmail() {
    if (!Hide("Email")) co_return;
    const auto client = Client.shared_from_this();
    co_await client->MailModule->QueryMails(0);
    Look("Email", [&] {
        return std::ranges::any_of(client->MailModule->Mails->Values(),
                                   [](const auto& mail) { return !mail->opened; });
    });
}

Task<> RedPointModule::UpdateWelfare() {
    const ActivityModule& activities = *Client.ActivityModule;
    Look("MonthCardPage", [&] { return activities.HasMonthCardGift(); });
    for (const std::int32_t id : Tables().NoviceActivityTemplate.Keys())
        Look("Activity" + std::to_string(id), [&] { return activities.HasGift(id); });
    co_return;
}

Task<> RedPointModule::UpdateTurnTable() {
    Look("TaskTurnTable", [&] {
        const auto rewards = Tables().TaskPointRewardTemplate.Values();
        const auto found =
            std::ranges::find(rewards, Data::PointRewards::kWheel, [](const auto& row) { return row->Type; });
        if (found == rewards.end()) throw NullReferenceException();
        const auto& cost = (*found)->CostItem;
        return Client.BagModule->GetItemAmountByTemplateID(cost->id) >= cost->num;
    });
    co_return;
}

Task<> RedPointModule::UpdateGachaTicket() {
    Look("GachaTicket", [&] {
        return Client.BagModule->GetItemAmountByTemplateID(Data::Items::kDrawTickets) >= Data::kManyEggs;
    });
    co_return;
}

Task<> RedPointModule::UpdateItem() {
    using enum ItemDetailTypeEnum;
    using Data::Table::Data::AvatarPart;
    const auto avatar = Client.AvatarModule->avatarInfo();
    const auto parts =
        avatar != nullptr ? Client.AvatarModule->NewParts(avatar->Sex) : std::set<AvatarPart>();
    const auto isFace = [](AvatarPart part) { return part == AvatarPart::Hair || part == AvatarPart::Head; };
    Look("WardrobeNewFace", [&] { return std::ranges::any_of(parts, isFace); });
    Look("WardrobeNewCloth", [&] { return !std::ranges::all_of(parts, isFace); });
    const std::pair<const char*, ItemDetailTypeEnum> things[] = {
        {"WardrobeNewItem", Item},          {"WardrobeNewGift", GiftBag},      {"RoleInfoHead", Head},
        {"RoleInfoHeadFrame", AvatarFrame}, {"RoleInfoNewCard", BusinessCard}, {"RoleInfoNewTitle", Title}};
    for (const auto& [tag, type] : things) Look(tag, [&] { return HasNew(*Client.BagModule, type); });
    co_return;
}

// The server knows which ranks the player has ever reached.
Task<> RedPointModule::UpdateRank() {
    static const Text flag = "redRank";
    const auto client = Client.shared_from_this();
    const auto flags = co_await client->CharacterModule->GetFlag(ArrayOf({flag}));
    Look("RankReward", [&] { return flags != nullptr && flags->Get(flag) == Data::Badges::kNew; });
}

}  // namespace Kavra::Client::Modules

#include "gate/server/Lobby.h"
#include "gate/server/News.h"
#include "gate/server/Quests.h"
#include "gate/server/Quests.schema.h"
#include "gate/server/Seasons.h"
#include "protocol/messages/activity/Activities.schema.h"
#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

// Gives the player a gift to open, and clothes to take apart.
void FillWardrobe(Gate::Server::Player&, Gate::Server::Player& player) {
    constexpr std::int32_t kJar = 2002, kHair = 100004;
    for (const std::int32_t item : {kJar, kHair})
        Gate::Server::Bags::Give(player, Gate::Server::Goods(item, 9),
                                 Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
}

void GiveTickets(Gate::Server::Player&, Gate::Server::Player& player) {
    constexpr std::int32_t kTickets = 4;
    Gate::Server::Bags::Give(player, Gate::Server::Goods(kTickets, 100),
                             Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
}

// The player has been in the game for a week and has completed all tasks, but has taken no gift.
void BeHereForAWeek(Gate::Server::Player&, Gate::Server::Player& player) {
    player.Lobby().On<Gate::Server::DayBegan>()(player, {});
    for (const auto& activity : player.Get<Kavra::Data::Proto::ActivityData>().ActivityInfoMap->Values())
        activity->TaskProgress = 7;
    for (const std::int32_t id : player.Lobby().Tables().TaskTemplate.Keys())
        if (const auto task = Gate::Server::Quests::Find(player, id))
            task->status = Gate::Server::Quests::kReady;
}

void BuyMonthCard(Gate::Server::Player&, Gate::Server::Player& player) {
    Gate::Server::Lobby& lobby = player.Lobby();
    lobby.On<Gate::Server::DayBegan>()(player, {});
    lobby.On<Gate::Server::OrderPaid>()(player, {*lobby.Tables().GetRecharge("2001")});
}

void FillPiggyBank(Gate::Server::Player&, Gate::Server::Player& player) {
    constexpr std::int32_t kPig = 1001, kTasks[] = {5401, 5402, 5403, 5404, 5405};
    const auto pig = Varnis::MakeRef<Kavra::Data::Proto::ActivityInfo>();
    pig->TemplateId = kPig;
    player.Get<Kavra::Data::Proto::ActivityData>().ActivityInfoMap->Put(kPig, pig);
    player.Get<Gate::Server::ActivityTimes>().Begun->Put(kPig,
                                                         Gate::Server::Seasons::Current(player.Lobby()));
    Gate::Server::Quests::Begin(player, kTasks);
    for (const std::int32_t task : kTasks)
        Gate::Server::Quests::Find(player, task)->status = Gate::Server::Quests::kReady;
}

const Step kSteps[] = {
    {.Window = UITag::Gacha,
     .Taps = {"btn_lucky"},
     .Tap = "oneBtn",
     .Then = "gachaReward/okBtn",
     .Before = GiveTickets},
    {.Window = UITag::Gacha,
     .Taps = {"btn_lucky", "animRadioBtn"},
     .Tap = "tenBtn",
     .Then = "gachaReward/againBtn",
     .Before = GiveTickets},
    {.Window = UITag::Shop,
     .Taps = {"btn_store", "show_item_list/0", "btn_buy"},
     .Tap = "ShopBuyConfirmWnd/btn_ok",
     .Then = "btn_clear_clothes",
     .Reason = "The purchase did not work. You have paid nothing."},
    {.Window = UITag::NewHandActivity, .Taps = {"btn_event"}, .Tap = "btn_claim", .Before = BeHereForAWeek},
    {.Window = UITag::NewHandActivity,
     .Taps = {"btn_event", "sortList/1"},
     .Tap = "taskList/0/claimBtn",
     .Before = BeHereForAWeek},
    {.Window = UITag::Welfare, .Taps = {"btn_vip"}, .Tap = "ConsumePage/list/0", .Next = UITag::CommonReward},
    {.Window = UITag::Welfare,
     .Taps = {"btn_vip", "Toggle/sortList/1"},
     .Tap = "btn_buy",
     .Next = UITag::CommonReward},
    {.Window = UITag::Welfare,
     .Taps = {"btn_vip", "Toggle/sortList/1/selIconLoader"},
     .Tap = "btn_buy",
     .Next = UITag::CommonReward,
     .Before = BuyMonthCard},
    {.Window = UITag::Welfare,
     .Taps = {"btn_piggy_bank", "TaskList/0"},
     .Tap = "btn_get",
     .Next = UITag::CommonReward,
     .Before = FillPiggyBank},
    {.Window = UITag::Wardrobe,
     .Taps = {"btn_wardrobe", "btn_save"},
     .Tap = "save_avatar_list/0/btn_save",
     .Reason = "That outfit could not be saved."},
    {.Window = UITag::Wardrobe,
     .Taps = {"btn_wardrobe", "toggle/sortList/1", "sort_list/1", "item_list/0"},
     .Tap = "btn_use",
     .Next = UITag::CommonReward,
     .Before = FillWardrobe},
    {.Window = UITag::CommonConfirm,
     .Taps = {"btn_wardrobe", "btn_decompose", "avatar_list/0/n14", "btn_ok"},
     .Tap = "bg/rightButton",
     .Then = "btn_ok",
     .Before = FillWardrobe},
};

INSTANTIATE_TEST_SUITE_P(Shop, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen

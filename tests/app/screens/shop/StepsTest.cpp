#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

// A gift to open, and clothes to take apart.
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
     .Reason = "The till is stuck. Your coins are safe."},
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

#include "gate/server/Friends.h"
#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Gate::Server::Friends::Befriend;

void Apply(Player& neighbour, Player& her) {
    Gate::Server::Friends::Apply(neighbour, her);
}

const Step kSteps[] = {
    {.Window = UITag::Friend,
     .Taps = {"btn_social"},
     .Tap = "Friends/friendList/0/likeBtn",
     .Before = Befriend},
    {.Window = UITag::CommonConfirm,
     .Taps = {"btn_social", "Friends/friendList/0/delBtn"},
     .Tap = "rightButton",
     .Next = UITag::Friend,
     .Before = Befriend},
    {UITag::Friend, {"btn_social", "leftTab/sortList/1"}, "FriendRecommend/recommondList/0/addBtn"},
    {.Window = UITag::Friend,
     .Taps = {"btn_social", "leftTab/sortList/1"},
     .Tap = "FriendRecommend/replaceBtn",
     .Reason = "Not so fast! Wait a moment, then refresh again."},
    {.Window = UITag::Friend,
     .Taps = {"btn_social", "leftTab/sortList/1"},
     .Tap = "FriendRecommend/searchBtn",
     .Input = "FriendRecommend/searchInputTxt"},
    {.Window = UITag::Friend,
     .Taps = {"btn_social"},
     .Tap = "applyLilstBtn",
     .Then = "closeDialogBtn",
     .Reason = nullptr},
    {.Window = UITag::Friend,
     .Taps = {"btn_social", "applyLilstBtn"},
     .Tap = "ApplyListCom/playerList/0/acceptBtn",
     .Before = Apply},
    {.Window = UITag::Friend,
     .Taps = {"btn_social", "applyLilstBtn"},
     .Tap = "ApplyListCom/playerList/0/refuseBtn",
     .Before = Apply},
    {.Window = UITag::Friend,
     .Taps = {"btn_social", "applyLilstBtn"},
     .Tap = "ApplyListCom/refuseAllBtn",
     .Before = Apply},
    {.Window = UITag::Email,
     .Taps = {"btn_email"},
     .Tap = "email_list/0",
     .Then = "btn_claim",
     .Reason = nullptr},
    {UITag::Email, {"btn_email", "email_list/0"}, "btn_claim", UITag::CommonReward},
    {UITag::Email, {"btn_email"}, "btn_claim_all", UITag::CommonReward},
    {UITag::Email, {"btn_email", "btn_claim_all", "CommonRewardWnd/btn_close", "email_list/0"}, "btn_delete"},
    {UITag::Email, {"btn_email", "btn_claim_all", "CommonRewardWnd/btn_close"}, "btn_delete_all"},
};

INSTANTIATE_TEST_SUITE_P(Social, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen

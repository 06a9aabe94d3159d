#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "app/core/GameGlobal.h"
#include "app/screens/social/ApplicationsPage.h"
#include "app/screens/social/PlayerCard.h"
#include "app/screens/social/PlayersWnd.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/content/Rows.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/FriendModule.h"
#include "framework/uikit/text/Markup.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Client::Modules::FriendModule;
using Kavra::Data::Info::FriendInfo;
using Kavra::Data::Info::KavraResponse;
using Kavra::Data::Info::PlayerState;
using Varnis::Ref;
using Varnis::Task;

namespace {

FriendModule& Friends() {
    return *GameGlobal::Client()->FriendModule;
}

// The player's friends, other players to get to know, and those of the last match.
class FriendWnd final : public PlayersWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        friends_.Begin(Part<Kui::List>("Friends/friendList"),
                       [this](const Player& one, Kui::Component& card) { ShowFriend(one, card); });
        found_.Begin(Part<Kui::List>("FriendRecommend/recommondList"),
                     [this](const Player& one, Kui::Component& card) { ShowOther(one, card); });
        played_.Begin(Part<Kui::List>("LastMatch/playerList"),
                      [this](const Player& one, Kui::Component& card) { ShowOther(one, card); });
        OnTap("applyLilstBtn", [this] { Page<ApplicationsPage>("ApplyListCom").Show(); });
        OnTap("FriendRecommend/searchBtn",
              [this] { return Search(Part("FriendRecommend/searchInputTxt")->Text()); });
        OnEnter("FriendRecommend/searchInputTxt", "FriendRecommend/searchBtn");
        OnTap("FriendRecommend/replaceBtn", [this] { return Recommend(true); });
        OnTap("FriendRecommend/clearBtn", [this] {
            Part("FriendRecommend/searchInputTxt")->SetText("");
            Find()->Controller("showReplace")->Select("no");
            return Recommend(true);
        });
        OnEvent(EventConstants::OnUpdateFriend, [this] { return LearnFriends(); });
        OnEvent(EventConstants::OnReconnectSuccess, [this] { return Refresh(); });
        Part<CommonLeftTabNew>("leftTab")->InitComp(
            {{Lang("好友"), "icon/friends"},
             {Lang("查找玩家"), "tab_icon_sj_czwj"},
             {Lang("历史游玩"), "tab_icon_sj_lsyw"}},
            [this](int tab) { SelectTab(tab); }, 0, false);
    }
    Task<> Refresh() override {
        Begin(LearnLikes());
        SelectTab(View()->Controller("showWnd")->Selected());
        return LearnFriends();
    }

private:
    using Player = Ref<FriendInfo>;
    enum Tab : int { kFriends, kFind, kHistory };

    Kui::Ref<Kui::Component> Find() const { return Part<Kui::Component>("FriendRecommend"); }
    // The lists of the other tabs are asked for when they are opened.
    void SelectTab(int tab) {
        SetPage("showWnd", tab);
        if (tab == kFind && wanted_) Begin(wanted_->empty() ? Recommend(false) : Search(*wanted_));
        if (tab == kHistory) Begin(LearnPlayed());
    }
    void ShowRows() override {
        for (Rows<Player>* const list : {&friends_, &found_, &played_}) list->ShowAgain();
    }

    // ---- Cards

    void ShowCard(const FriendInfo& player, const Kui::Component& card) {
        const std::string id(player.RoleId);
        ShowPlayer(player, card);
        card.Controller("isLiked")->Select(IsLiked(id));
        OnTap(card.Child("likeBtn"), [this, id] { return LikeOrLearn(id); });
    }
    void ShowFriend(const Player& player, Kui::Component& card) {
        card.Controller("showState")->Select(static_cast<int>(player->State));
        card.Controller("canDel")->Select("yes");
        ShowCard(*player, card);
        card.Child("stateTxt")->SetText(StateOf(*player));
        OnTap(card.Child("delBtn"), [this, player] { return EndFriendship(player); });
    }
    void ShowOther(const Player& player, Kui::Component& card) {
        const std::string id(player->RoleId);
        card.Controller("showState")->Select("nothing");
        card.Controller("isRecommend")->Select(CanBeAsked(id));
        ShowCard(*player, card);
        OnTap(card.Child("addBtn"), [this, id] { return Befriend(id); });
    }
    static std::string StateOf(const FriendInfo& player) {
        switch (player.State) {
            case PlayerState::Gameing:
                return Lang("游戏中");
            case PlayerState::Empty:
                return Lang("空闲");
            case PlayerState::Team:
                return Lang("队伍中");
            default:
                return TimeSince(player.RoleSnap->last_login_time, Varnis::DateTime::UtcNow());
        }
    }
    // The like may have been refused because this player was liked in another window.
    Task<> LikeOrLearn(std::string id) {
        if (!co_await Here(Like(std::move(id)))) co_await Here(LearnLikes());
    }

    // ---- Friends

    Task<> LearnFriends() {
        const auto known = co_await Here(Friends().GetFriendList(false));
        if (!known) co_return;
        const auto sorted = FriendModule::GetSortedList(known)->ToArray();
        const auto online = std::ranges::count_if(
            sorted, [](const Player& one) { return one->State != PlayerState::Offline; });
        Part("Friends/onlineNumTxt")->SetText(Lang("在线好友：{0}/{1}", online, sorted.size()));
        Part<Kui::Component>("Friends")->Controller("showNoBody")->Select(sorted.empty());
        Part("crowd")->SetVisible(!sorted.empty());
        friends_.Fill(sorted);
        // The cards of other players show whether they are friends.
        ShowRows();
    }
    Task<> EndFriendship(Player player) {
        const std::string name = Kui::AsWritten(PlayerNames::OneLine(player->RoleSnap->name));
        if (!co_await Ask(Lang("是否确定删除好友 【{0}】?", name))) co_return;
        if (co_await Here(Friends().DelFriend(player->RoleId, player->AccountId)) == KavraResponse::CODE_OK)
            FloatingTipsManager::Instance().Fire("删除好友成功");
    }

    // ---- Others. The last wish counts.

    Task<> Recommend(bool isAgain) {
        wanted_ = "";
        const int wish = ++wishes_;
        const auto players = co_await Here(Friends().GetRecommendList());
        if (wish != wishes_) co_return;
        if (players) co_return ShowFound(*players, "recommended");
        GiveUp();
        if (isAgain) FloatingTipsManager::Instance().Fire("刷新太频繁了，休息一下吧~");
    }
    Task<> Search(std::string wanted) {
        if (wanted.empty()) co_return;
        const auto& self = *GameGlobal::CharacterModule()->RoleInfo;
        if (wanted == self.name || wanted == self.digitID)
            co_return FloatingTipsManager::Instance().Fire("搜索账号为当前账号~");
        wanted_ = wanted;
        const int wish = ++wishes_;
        const auto players = co_await Here(Friends().SearchPlayer(wanted));
        if (wish != wishes_) co_return;
        if (!players) co_return GiveUp();
        ShowFound(*players, "results");
        Find()->Controller("showReplace")->Select("yes");
    }
    // The server has refused. A list that is there stays; without one, anybody is welcome.
    void GiveUp() {
        wanted_.reset();
        if (found_.Data().empty()) wanted_ = "";
    }
    void ShowFound(const FriendModule::FriendList& players, const char* how) {
        wanted_.reset();
        Find()->Controller("isRecommend")->Select(how);
        Find()->Controller("showNoBody")->Select(players.Count() == 0);
        found_.Fill(players.ToArray());
    }

    Task<> LearnPlayed() {
        const auto players = co_await Here(Friends().GetLastMatchMembers());
        if (!players) co_return;
        Part<Kui::Component>("LastMatch")->Controller("showNoBody")->Select(players->Count() == 0);
        played_.Fill(players->ToArray());
    }

    Rows<Player> friends_;
    Rows<Player> found_;
    Rows<Player> played_;
    // Whom the player looks for, until the answer is there; empty for anybody.
    std::optional<std::string> wanted_ = "";
    int wishes_ = 0;
};

}  // namespace

Ref<UIBaseWnd> MakeFriendWnd() {
    return Varnis::MakeRef<FriendWnd>();
}

}  // namespace Quen

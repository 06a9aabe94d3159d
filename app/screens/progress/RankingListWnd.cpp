#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/screens/social/PlayersWnd.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/content/RankedPlayers.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "client/modules/AchievementModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/FriendModule.h"
#include "client/modules/RaceModule.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::KavraResponse;
using Kavra::Data::Info::QuenRoleSnap;
using Kavra::Data::Info::RankingType;
using Varnis::Ref;
using Varnis::Task;

namespace {

// How each ranking shows its scores, by the number of its RankingType. Ranks have pictures and names of their
// own, and levels are plain numbers.
struct Kind {
    const char* Board;
    const char* Picture = nullptr;
    const char* Score = nullptr;
};
constexpr std::array kKinds = {Kind{"segment"}, Kind{"level", "experience"},
                               Kind{"achieve", "trophy", "成就积分 {0}"}, Kind{"like", "like", "点赞 {0}"},
                               Kind{"likeWeek", "like", "周点赞 {0}"}};

// Rankings of all players and of the player's friends. Each is asked for once in an opening.
class RankingListWnd final : public PlayersWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        for (std::size_t i = 0; i < kKinds.size(); ++i)
            lists_.at(i).Begin(
                Part<Kui::List>(std::string(kKinds.at(i).Board) + "/playerList"),
                [this](const auto& one, auto& row, int index) { ShowPlayer(one, row, index); });
        for (const char* const scope : {"allBtn", "friendBtn"})
            OnTap(scope, [this] {
                isFirstToStand_ = true;
                ShowBoard();
            });
        OnTap("rankTypeBtn", [this] { ShowSelector(!Part<Kui::Button>("rankTypeBtn")->AnswersBack()); });
        OnTap("fullscreen_bg_closeBtn", [this] { ShowSelector(false); });
        for (const char* const board : {"segmentBtn", "levelBtn", "achieveBtn", "likeBtn", "likeWeekBtn"})
            OnTap(board, [this] {
                ShowSelector(false);
                ShowBoard();
            });
        OnTap("againBtn", [this] { ShowBoard(); });
        OnEvent(EventConstants::OnUpdateFriend, [this] { ShowRows(); });
        OnEvent(EventConstants::OnReconnectSuccess, [this] { return LookAgain(); });
    }
    Task<> Refresh() override {
        SetPage("showRankingIndex", "segment");
        ShowSelector(false);
        boards_.clear();
        // The player's own figure stands there until the first ranking has arrived.
        LetStand(*GameGlobal::CharacterModule()->GetRoleSnap());
        isFirstToStand_ = true;
        return LookAgain();
    }

private:
    using Key = std::pair<RankingType, bool>;  // true for the ranking of the friends
    using Players = std::vector<RankedPlayer>;

    Key Chosen() const {
        return {static_cast<RankingType>(View()->Controller("showRankingIndex")->Selected()),
                View()->Controller("isFriend")->Selected() == 1};
    }
    // While the other boards show, the back key hides them.
    void ShowSelector(bool isShown) {
        SetPage("showSelector", isShown ? "shown" : "hidden");
        Part<Kui::Button>("rankTypeBtn")->SetAnswersBack(isShown);
    }
    Rows<RankedPlayer>& List() { return lists_.at(static_cast<std::size_t>(Chosen().first)); }

    // ---- Boards

    Task<> LookAgain() {
        ShowBoard();
        Begin(LearnPoints());
        Begin(LearnFriends());
        return LearnOwnLikes();
    }
    void ShowBoard() {
        const Key key = Chosen();
        if (boards_.try_emplace(key).second) Begin(Learn(key));
        ShowRows();
    }
    Task<> Learn(Key key) {
        std::optional<Players> players = co_await Here(Find(key));
        if (players)
            boards_[key] = std::move(players);
        else
            boards_.erase(key);
        if (key == Chosen()) ShowRows();
    }
    // Empty when the server gives no ranking.
    static Task<std::optional<Players>> Find(Key key) {
        const auto [type, ofFriends] = key;
        const auto client = GameGlobal::Client();
        auto& ranks = *client->RankModule;
        try {
            if (co_await (ofFriends ? ranks.GetFriendRanking(type) : ranks.GetRanking(type)) ==
                KavraResponse::CODE_OK)
                co_return RankedPlayers((ofFriends ? ranks.FriendRankingList : ranks.RankingList)->Get(type));
        } catch (const Varnis::Exception& error) {
            Log().Warn("Nobody tells who stands on a board", error);
        }
        co_return std::nullopt;
    }

    // Shows the chosen ranking.
    void ShowRows() override {
        const auto board = boards_.find(Chosen());
        const bool hasFailed = board == boards_.end(), isThere = !hasFailed && board->second;
        List().Fill(isThere ? *board->second : Players());
        const Players& players = List().Data();
        SetPage("showWhy", hasFailed ? "failed" : isThere && players.empty() ? "nobody" : "nothing");
        ShowSelf(isThere);
        if (players.empty() || !std::exchange(isFirstToStand_, false)) return;
        LetStand(*players.front().Player);
    }

    // ---- Players

    void ShowPlayer(const RankedPlayer& one, Kui::Component& row, int index) {
        constexpr int kMedals = 3;
        const std::string id(one.Player->uuid);
        const bool isOther = !Utilities::IsSelf(id);
        row.Controller("showRanking")->Select(std::min(index, kMedals));
        row.Child("rankTxt")->SetText(std::to_string(index + 1));
        row.Controller("isSelected")->Select(index == selected_);
        row.Controller("isLiked")->Select(IsLiked(id));
        row.Controller("showLike")->Select(isOther);
        row.Controller("showFriend")->Select(CanBeAsked(id));
        ShowWho(*one.Player, row);
        ShowScore(one.Score, row);
        OnTap(row.Child("itemBtn"), [this, index, one] {
            selected_ = index;
            isFirstToStand_ = false;
            LetStand(*one.Player);
            ShowRows();
        });
        OnTap(row.Child("likeBtn"), [this, id] { return LikeAndCount(id); });
        OnTap(row.Child("friendBtn"), [this, id] { return Befriend(id); });
    }
    static void ShowWho(const QuenRoleSnap& player, const Kui::Component& view) {
        PlayerNames::Show(*view.Child<Kui::TextField>("playerNameTxt"), player.name, player.nameColorId);
        view.Child<CharacterHeader>("playerIcon")->ShowFace(player);
    }
    // Shows a score as the chosen ranking does.
    void ShowScore(std::int64_t score, const Kui::Component& view) const {
        const RankingType type = Chosen().first;
        const GameDataManager& tables = GameDataManager::Instance();
        const auto rank =
            type == RankingType::Segment ? tables.GetSegment(static_cast<std::int32_t>(score)) : nullptr;
        const Kind& kind = kKinds.at(static_cast<std::size_t>(type));
        if (type == RankingType::Level) score = tables.GetLevelAndExpByExp(score).Level;
        view.Child("infoTxt")->SetText(rank         ? Lang(rank->Name)
                                       : kind.Score ? Lang(kind.Score, score)
                                                    : std::to_string(score));
        view.Child("iconLoader")
            ->SetIcon(rank ? Utilities::GetItemUrl(UITag::Common, rank->Icon)
                           : Utilities::GetItemUrl(UITag::Common2, kind.Picture));
        const bool hasStars = rank && rank->Star > 0;
        view.Controller("hasStars")->Select(hasStars);
        if (hasStars)
            view.Child("stars")->SetIcon(
                Utilities::GetItemUrl(UITag::RankingList, "stars-" + std::to_string(rank->Star)));
    }

    // Shows the player's own row beside the list, also when the player is not on it.
    void ShowSelf(bool isBoardThere) {
        const Players& players = List().Data();
        const auto own = FindOwn(players);
        const auto place = static_cast<int>(own - players.begin()) + 1;
        const bool isListed = own != players.end();
        const auto row = Part<Kui::Component>("playerSelfItem");
        constexpr int kOff = 0, kNumber = 4;
        row->Controller("showRankingIndex")
            ->Select(isListed       ? std::min(place, kNumber)
                     : isBoardThere ? kOff
                                    : kNumber);
        row->Child("rankingTxt")->SetText(isListed ? std::to_string(place) : "");
        ShowWho(*GameGlobal::CharacterModule()->GetRoleSnap(), *row);
        ShowScore(isListed ? own->Score : OwnScore(), *row);
    }
    std::int64_t OwnScore() const {
        switch (Chosen().first) {
            case RankingType::Segment: {
                const auto& races = GameGlobal::RaceModule()->RaceInfo;
                return races ? races->segmentScore : 0;
            }
            case RankingType::Level:
                return GameGlobal::CharacterModule()->GetExp();
            case RankingType::Achieve:
                return points_;
            case RankingType::Like:
                return likes_;
            default:
                return likesOfWeek_;
        }
    }
    // Rows show who can still be asked to be a friend.
    Task<> LearnFriends() {
        co_await Here(GameGlobal::Client()->FriendModule->GetFriendList(false));
        ShowRows();
    }
    Task<> LearnPoints() {
        points_ = co_await Here(GameGlobal::Client()->AchievementModule->GetAchievementPoint());
        ShowRows();
    }
    Task<> LearnOwnLikes() {
        const auto info = co_await Here(LearnLikes());
        if (!info) co_return;
        likes_ = info->Like;
        likesOfWeek_ = info->LikeWeek;
        ShowRows();
    }

    void LetStand(const QuenRoleSnap& player) {
        if (!player.avatar) return;
        PlayerNames::Show(*Part<Kui::TextField>("figureNameTxt"), player.name, player.nameColorId);
        Begin(LetGreet(player.avatar));
    }
    Task<> LetGreet(Ref<PartMap> worn) {
        const auto graph = Part<Kui::Graph>("roleGraph");
        co_await Here(Figure(graph).ShowIn(graph, worn));
        const bool isGirl = GameDataManager::Instance().GetAvatarSex(*worn) == 0;
        Figure(graph).PlayAnim(isGirl ? "ShowShowFemale" : "ShowShowMale");
    }

    Task<> LikeAndCount(std::string id) {
        if (!co_await Here(Like(id))) co_return Begin(LearnOwnLikes());
        for (const RankingType type : {RankingType::Like, RankingType::LikeWeek})
            for (const bool ofFriends : {false, true})
                if (const Key key{type, ofFriends}; key == Chosen())
                    Begin(Learn(key));
                else
                    boards_.erase(key);
    }

    std::array<Rows<RankedPlayer>, kKinds.size()> lists_;
    // An empty value means that the ranking is on its way.
    std::map<Key, std::optional<Players>> boards_;
    int selected_ = 0;  // index of the selected row; stays when the ranking changes
    // Whether the first player of the next ranking that arrives takes the place of the figure.
    bool isFirstToStand_ = false;
    std::int64_t points_ = 0;
    std::int64_t likes_ = 0;
    std::int64_t likesOfWeek_ = 0;
};

}  // namespace

Ref<UIBaseWnd> MakeRankingListWnd() {
    return Varnis::MakeRef<RankingListWnd>();
}

}  // namespace Quen

#include "app/screens/profile/HomePage.h"

#include <algorithm>
#include <cmath>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/screens/profile/CardParts.h"
#include "app/screens/social/FriendRequest.h"
#include "app/ui/content/Dates.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/GenderIcon.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/ClubModule.h"
#include "client/modules/EventConstants.h"
#include "framework/core/util/OneLine.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::KavraResponse;
using Varnis::Task;

namespace {

constexpr std::size_t kLongestName = 40;
// A text for players who have written nothing about themselves.
constexpr std::int32_t kNoSign = 122;

// Empty when the server gives no answer.
Task<std::string> NameOfClub(Varnis::Text club) {
    try {
        const auto detail = co_await GameGlobal::Client()->ClubModule->ClientGetClubDetail(club);
        if (detail && detail->Data) co_return Varnis::OneLine(detail->Data->Name, kLongestName);
    } catch (const Varnis::Exception& error) {
        Log().Warn("Nobody tells what a club is called", error);
    }
    co_return "";
}

}  // namespace

void HomePage::OnAwake() {
    tags_.Begin(Part<Kui::List>("tagList"),
                [](const Tag& tag, Kui::Component& chip) { ShowTag(*tag, chip); });
    OnTap("dianzaBtn", [this] { return Like(); });
    OnTap("addFriendBtn", [this] { return AddFriend(); });
    OnTap("changeHeadBtn", [this] { EditWanted(Edit::Head); });
    OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return ShowClub(); });
    BindMenu();
}

void HomePage::BindMenu() {
    OnTap("btn_edit", [this] { SetPage("isShow", "open"); });
    OnTap("closeMenuBtn", [this] { SetPage("isShow", "closed"); });
    const std::pair<const char*, Edit> edits[] = {{"name", Edit::Name},
                                                  {"sign", Edit::Sign},
                                                  {"tags", Edit::Tags},
                                                  {"card", Edit::Card},
                                                  {"title", Edit::Title}};
    for (const auto& [row, edit] : edits)
        OnTap(std::string("tabList/") + row, [this, edit = edit] {
            SetPage("isShow", "closed");
            EditWanted(edit);
        });
    OnTap("tabList/uid", [this] {
        SetPage("isShow", "closed");
        Kui::Root::Current().Clipboard().SetText(std::string(Role().digitID));
        FloatingTipsManager::Instance().Fire("复制成功");
    });
}

Task<> HomePage::Refresh() {
    SetPage("isShow", "closed");
    Part("uidTxt")->SetText("UID " + std::string(Role().digitID));
    Part<GenderIcon>("sexComp")->SetGender(Role().sex == 1 ? 1 : 0);
    const auto worn = Role().Avatar ? Role().Avatar->avatar : nullptr;
    if (worn) ShowFigure(Part<Kui::Graph>("roleGraph"), worn);
    Part("avatar_value/value")
        ->SetText(worn ? std::to_string(GameDataManager::Instance().GetAvatarValue(*worn)) : "");
    Part("finishCount")->SetText(Lang("完成数量：{0}", Shown()->AchievementPoint));
    club_ = nullptr;
    Part("clubName")->SetText("");
    ShowRole();
    ShowRanks();
    ShowStrengths();
    ShowJourney();
    ShowFriendship();
    co_return;
}

// ---- The card

void HomePage::ShowRole() {
    const auto& role = Role();
    Part<CharacterHeader>("headerComp")->ShowFace(role);
    PlayerNames::Show(*Part<Kui::TextField>("nameTxt"), role.name, role.nameColorId);
    Part("signTxt")->SetText(role.role_sign.IsNullOrEmpty()
                                 ? Lang(GameDataManager::Instance().GetAlertConstans(kNoSign))
                                 : SignOf(role));
    Part("showBg")->SetIcon(Utilities::GetItemIconUrl(CardOf(role.show_bg)));
    SetPage("hasTitle", ShowTitleOn(*Part<Kui::Component>("title_icon"), role.show_title));
    ShowTags();
    Begin(ShowClub());
}

void HomePage::ShowTags() {
    constexpr std::size_t kRoom = 3;
    std::vector<Tag> tags;
    if (Role().tags)
        for (const std::uint32_t id : *Role().tags)
            if (const auto row =
                    GameDataManager::Instance().RoleTagTemplates.Get(static_cast<std::int32_t>(id));
                row && tags.size() < kRoom)
                tags.push_back(row);
    tags_.Fill(std::move(tags));
}

Task<> HomePage::ShowClub() {
    const Varnis::Text club = Role().club_uuid;
    if (std::exchange(club_, club) == club) co_return;
    Part("clubName")->SetText("");
    if (club.IsNullOrEmpty()) co_return;
    const std::string name = co_await Here(NameOfClub(club));
    if (club != club_) co_return;
    if (name.empty())
        club_ = nullptr;  // and asks again the next time
    else
        Part("clubName")->SetText(Lang("俱乐部：{0}", name));
}

// ---- What he has done

void HomePage::ShowRanks() const {
    const auto show = [this](const char* part, std::int32_t score) {
        const auto rank = GameDataManager::Instance().GetSegment(score);
        Part(part)->SetIcon(Utilities::GetItemUrl(UITag::Common, rank->Icon));
    };
    show("currentLevel", Shown()->CurrentSegment);
    show("hghestLevel", Shown()->MaxSegment);
}

// Hides the chart when its data are incomplete.
void HomePage::ShowStrengths() const {
    constexpr std::size_t kCorners = 4;
    std::vector<float> corners;
    if (Shown()->FourDimensionalData)
        for (const float value : *Shown()->FourDimensionalData)
            corners.push_back(std::clamp(value, 0.F, 1.F));
    const bool isChart = corners.size() == kCorners &&
                         std::ranges::all_of(corners, [](float value) { return std::isfinite(value); });
    const auto chart = Part<Kui::Graph>("chart/attrGraph");
    chart->SetVisible(isChart);
    if (isChart) chart->SetDistances(std::move(corners));
}

void HomePage::ShowJourney() const {
    const auto came = Role().create_time.ToLocalTime();
    // The first day is 1.
    const auto day =
        static_cast<std::int64_t>((Varnis::DateTime::Now().Date() - came.Date()).TotalDays()) + 1;
    Part("des")->SetText(Lang("在{0} 进入Zorvik小镇，距今 {1} 天总共进行了 {2} 次地图挑战。", DateText(came),
                              std::max<std::int64_t>(1, day), Shown()->TotalMatchCount));
}

// ---- What one can do for others

void HomePage::ShowFriendship() const {
    const bool canAsk = !Shown()->IsFriend && asked_ != Shown();
    SetPage("others", IsOwn() ? "own" : canAsk ? "stranger" : "friend");
    SetPage("isLiked", Shown()->IsLike);
}

Task<> HomePage::Like() {
    if (Shown()->IsLike) co_return;
    if (co_await Here(GameGlobal::CharacterModule()->DoLikeReq(Role().uuid)) != KavraResponse::CODE_OK)
        co_return;
    Shown()->IsLike = true;
    ++Shown()->LikeCount;
    ShowFriendship();
    FloatingTipsManager::Instance().Fire("点赞成功");
}

Task<> HomePage::AddFriend() {
    if (co_await Here(AskToBeFriends(std::string(Role().uuid))) != KavraResponse::CODE_OK) co_return;
    asked_ = Shown();
    ShowFriendship();
}

}  // namespace Quen

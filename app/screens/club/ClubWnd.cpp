#include <utility>

#include "app/core/GameGlobal.h"
#include "app/screens/club/ApplicantsPage.h"
#include "app/screens/club/ClubDetailPage.h"
#include "app/screens/club/ClubEvents.h"
#include "app/screens/club/ClubListPage.h"
#include "app/screens/club/ClubSettingsPage.h"
#include "app/screens/club/ContestPage.h"
#include "app/screens/club/MembersPage.h"
#include "app/screens/club/NoticePage.h"
#include "app/screens/club/OverviewPage.h"
#include "app/screens/club/QuestsPage.h"
#include "app/ui/ClubWndArgs.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "app/ui/widgets/CommonTopCoinBar.h"
#include "client/modules/CharacterModule.h"

namespace Quen {

using Varnis::Task;

namespace {

// All about clubs. One page fills the window, and dialogs lie above it.
class ClubWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        Part<CommonTopCoinBar>("top_bar")->SetItemId({2, 3});
        Part<CommonLeftTabNew>("leftTab")->InitComp(
            {{Lang("主页"), "tab_icon_sj_zy"},
             {Lang("任务"), "tab_icon_sj_rcxl"},
             {Lang("成员"), "tab_icon_sj_tc"}},
            [this](int tab) { ShowTab(tab); }, 0, false);
        Connect();
        OnEvent(ClubEvents::State, [this] { OnClub(); });
    }
    Task<> Refresh() override {
        const auto wish = std::exchange(args, nullptr).As<ClubWndArgs>();
        if (wish)
            Open(wish->OpenType);
        else if (!page_)
            Open(Type::Overview);
        else
            page_->Show();
        co_return;
    }
    void OnHide() override {
        page_ = nullptr;
        args = nullptr;
    }

private:
    using Type = ClubWndArgs::ClubWndOpenType;
    enum Tab : int { kOverview, kQuests, kMembers };

    OverviewPage& Overview() { return Page<OverviewPage>("t0"); }
    QuestsPage& Quests() { return Page<QuestsPage>("t1"); }
    MembersPage& Members() { return Page<MembersPage>("t2"); }
    ClubListPage& List() { return Page<ClubListPage>("ClubJoin"); }
    ContestPage& Contest() { return Page<ContestPage>("ClubMatch"); }
    ClubSettingsPage& Settings() { return Page<ClubSettingsPage>("ClubCreate"); }
    BadgePage& Badges() { return Page<BadgePage>("ClubChangeLogo"); }
    ApplicantsPage& Applications() { return Page<ApplicantsPage>("ClubApplyList"); }
    ClubDetailPage& Detail() { return Page<ClubDetailPage>("ClubDetail"); }
    NoticePage& Notice() { return Page<NoticePage>("ClubModifyNotice"); }

    void Connect() {
        Overview().SettingsWanted.Add([this] { Settings().OpenForOwn(); });
        Overview().NoticeWanted.Add([this] { Notice().Show(); });
        Overview().ContestWanted.Add([this] { Open(Type::ClubMatch); });
        Quests().ContestWanted.Add([this] { Open(Type::ClubMatch); });
        Contest().Closed.Add([this] { Open(Type::Overview); });
        Members().ApplicationsWanted.Add([this] { Applications().Show(); });
        List().FoundWanted.Add([this] { Settings().OpenForNew(); });
        Settings().Closed.Add([this] {
            if (Settings().IsForNew()) Close();
        });
        Settings().BadgeWanted.Add([this](Badge badge) { Badges().Open(badge); });
        Badges().Closed.Add([this](Badge badge) { Settings().TakeBadge(badge); });
    }

    static bool HasClub() { return !GameGlobal::CharacterModule()->RoleInfo->club_uuid.IsNullOrEmpty(); }

    void Open(Type type) {
        switch (type) {
            case Type::Overview:
            case Type::Rank:
                return HasClub() ? SelectTab(kOverview) : Open(Type::JoinClub);
            case Type::Quest:
                return SelectTab(kQuests);
            case Type::ClubMatch:
                // The results of a club race lead back here, and the player may have lost the club meanwhile.
                return HasClub() ? Fill(Contest(), "contest") : Open(Type::JoinClub);
            case Type::Member:
                return SelectTab(kMembers);
            case Type::JoinClub:
                return Fill(List(), "list");
            case Type::CreateClub:
            case Type::ChangeLogo:
                Fill(List(), "list");
                return Settings().OpenForNew();
            case Type::ApplyList:
                SelectTab(kMembers);
                return Applications().Show();
            case Type::ClubDetail:
                Open(Type::JoinClub);
                return Detail().Show();
            case Type::ModifyInfo:
                Open(Type::Overview);
                return Settings().OpenForOwn();
        }
    }
    void SelectTab(Tab tab) const { Part<CommonLeftTabNew>("leftTab")->ItemSelect(tab); }
    void ShowTab(int tab) {
        if (tab == kOverview)
            Fill(Overview(), "overview");
        else if (tab == kQuests)
            Fill(Quests(), "quests");
        else
            Fill(Members(), "members");
    }
    // Shows the page in place of the former one, and closes all dialogs.
    void Fill(IPage& page, const char* name) {
        HideAllBut(page);
        page_ = &page;
        SetPage("page_controller", name);
        page.Show();
    }

    void OnClub() {
        const bool isOutside = page_ == &List();
        if (GameGlobal::Client()->ClubModule->ClubData) isOutside ? Open(Type::Overview) : page_->Show();
        // This event also comes after each reconnect. The list then stays, since the player may be founding a
        // club above it.
        else if (!isOutside)
            Open(Type::JoinClub);
    }

    IPage* page_ = nullptr;  // the page below the dialogs
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeClubWnd() {
    return Varnis::MakeRef<ClubWnd>();
}

}  // namespace Quen

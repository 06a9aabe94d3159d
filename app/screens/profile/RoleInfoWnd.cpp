#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/screens/profile/CardPicker.h"
#include "app/screens/profile/HomePage.h"
#include "app/screens/profile/OutfitsPage.h"
#include "app/screens/profile/RacesPage.h"
#include "app/screens/profile/SeasonPage.h"
#include "app/screens/profile/SkillsPage.h"
#include "app/screens/profile/TagEditor.h"
#include "app/screens/profile/TextEditor.h"
#include "app/ui/RoleInfoArg.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/widgets/CommonLeftTabNew.h"

namespace Quen {

using Varnis::Ref;
using Varnis::Task;

namespace {

// The profile of a player: card, clothes, skills and races. Each opening shows one player.
class RoleInfoWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        OnTap("BackTitleBtn", [this] { Close(); });
        OnTap("againBtn", [this] { return Load(); });
        tabs_ = {{"主页", "tab_icon_sj_zy", &Page<HomePage>("RoleBaseInfoPage")},
                 {"展示", "tab_icon_hz_tj", &Page<OutfitsPage>("RoleShowAvatarPage")},
                 {"能力", "tab_icon_grxx_nl", &Page<SkillsPage>("RoleSkillComp"), true},
                 {"历史参赛", "tab_icon_grxx_lscs", &Page<RacesPage>("RoleRaceInfoPage")},
                 {"排位", "tab_icon_grxx_pw", &Page<SeasonPage>("RoleRankInfoPage")}};
        Page<HomePage>("RoleBaseInfoPage").EditWanted.Add([this](HomePage::Edit edit) { Open(edit); });
        Page<OutfitsPage>("RoleShowAvatarPage").PickWanted.Add([this] {
            Page<OutfitPicker>("ChangeShowAvatarComp").Show();
        });
        OnEvent(ClientEvents::Role, [this](const auto& change) {
            if (!profile_ || !Utilities::IsSelf(player_) || !change->role) return;
            profile_->RoleSnap = change->role;
            offered_[tab_]->ShowRole();
        });
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] {
            if (!profile_) Begin(Load());
        });
    }
    Task<> Refresh() override {
        // The window was only covered by another one, and keeps its player.
        if (!player_.empty()) co_return;
        const auto asked = GetArgs<RoleInfoArg>();
        player_ = asked ? asked->uuid : std::string(GameGlobal::CharacterModule()->GetUuid());
        ShowTabs(asked && asked->beginsWithSkills);
        co_await Here(Load());
    }
    void OnHide() override {
        args = nullptr;
        player_.clear();
        profile_ = nullptr;
    }

private:
    struct Tab {
        const char* Name;
        const char* Icon;
        ProfilePage* Page;
        bool IsOwn = false;  // only in the player's own profile
    };

    // ---- Tabs

    void ShowTabs(bool beginsWithSkills) {
        offered_.clear();
        int first = 0;
        std::vector<LeftTabItemData> items;
        for (const Tab& tab : tabs_) {
            if (tab.IsOwn && !Utilities::IsSelf(player_)) continue;
            if (beginsWithSkills && tab.Page == &Page<SkillsPage>("RoleSkillComp"))
                first = static_cast<int>(items.size());
            offered_.push_back(tab.Page);
            items.push_back({Lang(tab.Name), tab.Icon});
        }
        Part<CommonLeftTabNew>("leftTab")->InitComp(
            std::move(items), [this](int tab) { Select(static_cast<std::size_t>(tab)); }, first, true);
    }
    void Select(std::size_t tab) {
        tab_ = tab;
        HideAllBut(*offered_[tab_]);
        if (profile_) offered_[tab_]->Open(profile_);
    }

    // ---- The player

    Task<> Load() {
        SetPage("state", "waiting");
        profile_ = co_await Here(Find(player_));
        SetPage("state", profile_ ? "there" : "failed");
        if (profile_) Select(tab_);
    }
    // Null when the server does not send the profile.
    static Task<ProfilePage::Profile> Find(std::string id) {
        try {
            auto found = co_await GameGlobal::CharacterModule()->GetOtherPlayerDetailInfo(id);
            if (found && found->RoleSnap && found->RoleSnap->uuid == id) co_return found;
        } catch (const Varnis::Exception& error) {
            Log().Warn("Nobody tells who a player is", error);
        }
        co_return nullptr;
    }

    // ---- Editors

    void Open(HomePage::Edit edit) {
        switch (edit) {
            case HomePage::Edit::Name:
                return Page<TextEditor>("changeNameComp").Open(TextEditor::Kind::Name);
            case HomePage::Edit::Sign:
                return Page<TextEditor>("changeNameComp").Open(TextEditor::Kind::Sign);
            case HomePage::Edit::Tags:
                return Page<TagEditor>("ChangeTagComp").Show();
            case HomePage::Edit::Head:
                return Page<CardPicker>("picker").Open(CardPicker::Kind::Head);
            case HomePage::Edit::Card:
                return Page<CardPicker>("picker").Open(CardPicker::Kind::Card);
            case HomePage::Edit::Title:
                return Page<CardPicker>("picker").Open(CardPicker::Kind::Title);
        }
    }

    std::vector<Tab> tabs_;
    std::vector<ProfilePage*> offered_;
    std::size_t tab_ = 0;
    std::string player_;  // empty while the window is closed
    ProfilePage::Profile profile_;
};

}  // namespace

Ref<UIBaseWnd> MakeRoleInfoWnd() {
    return Varnis::MakeRef<RoleInfoWnd>();
}

}  // namespace Quen

#include "app/screens/club/ClubListPage.h"

#include <set>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/screens/club/ClubTexts.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/ClubLogo.h"
#include "app/ui/widgets/GenderIcon.h"
#include "client/modules/ClubModule.h"
#include "client/modules/EventConstants.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/Utf16.h"

namespace Quen {

using Varnis::Task;

void ClubListPage::OnAwake() {
    clubs_.Begin(Part<Kui::List>("list"), ShowRow, [this] { ShowChosen(); });
    OnTap("btn_create", [this] { FoundWanted(); });
    OnTap("btn_fresh", [this] {
        Part("quick_query/input_club_id/content")->SetText("");
        return Refresh();
    });
    OnTap("quick_query/btn_search",
          [this] { return Search(Part("quick_query/input_club_id/content")->Text()); });
    OnEnter("quick_query/input_club_id/content", "quick_query/btn_search");
    OnTap("btn_apply", [this] { return Apply(); });
    // Who reads a list keeps it.
    OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] {
        if (View()->Controller("showWhy")->SelectedPage() == "failed")
            Begin(wanted_.empty() ? Refresh() : Search(wanted_));
    });
}

Task<> ClubListPage::Refresh() {
    wanted_ = "";
    const Clubs all = co_await Here(Find(0));
    if (wanted_.empty()) Fill(all, "nobody");
}

Task<ClubListPage::Clubs> ClubListPage::Find(int offset) {
    try {
        co_return co_await GameGlobal::Client()->ClubModule->ClientGetClubListRequest(offset, 0);
    } catch (const Varnis::Exception& error) {
        Log().Warn("Nobody tells which clubs there are", error);
        co_return nullptr;
    }
}

void ClubListPage::Fill(const Clubs& clubs, const char* whyEmpty) {
    std::vector<Club> known;
    if (clubs)
        for (const Club& club : *clubs)
            if (club) known.push_back(club);
    SetPage("showWhy", !clubs ? "failed" : known.empty() ? whyEmpty : "nothing");
    clubs_.Fill(std::move(known), 0);
    ShowChosen();
}

void ClubListPage::ShowRow(const Club& club, Kui::Component& row) {
    row.Child<ClubLogo>("club_logo")->Show(club->Logo, club->LogoBg);
    row.Child("title")->SetText(PlayerNames::OneLine(club->name));
    row.Child("level")->SetText("Lv" + std::to_string(club->level));
    row.Child("member")->SetText(ClubTexts::Members(club->CurrMemberCount, club->level));
    row.Child("point")->SetText(std::to_string(club->WeekSorce));
    const std::string join = ClubTexts::Rank(club->JoinLevel),
                      joinAtOnce = ClubTexts::Rank(club->AutoJoinLevel);
    row.Child("rank")->SetText(join.empty() || joinAtOnce.empty() ? join + joinAtOnce
                                                                  : join + " / " + joinAtOnce);
}

void ClubListPage::ShowChosen() {
    const Club* const chosen = clubs_.Chosen();
    SetPage("hasChoice", chosen != nullptr);
    if (!chosen) return;
    const auto& club = **chosen;
    Part<ClubLogo>("club_logo")->Show(club.Logo, club.LogoBg);
    Part("name")->SetText(PlayerNames::OneLine(club.name));
    const auto captain = club.Captain.As<Kavra::Data::Info::QuenRoleSnap>();
    SetPage("hasCaptain", captain != nullptr);
    if (captain) {
        PlayerNames::Show(*Part<Kui::TextField>("captain_name"), captain->name, captain->nameColorId);
        Part<CharacterHeader>("header")->ShowFace(*captain);
        Part<GenderIcon>("gender")->SetGender(captain->gender);
    }
    Part("slogan")->SetText(club.Notice ? ClubTexts::Notice(Varnis::AsText(club.Notice->AsSpan())) : "");
}

// The server sends only some clubs at a time, so this asks until nothing new arrives.
Task<> ClubListPage::Search(std::string text) {
    if (text.empty()) co_return FloatingTipsManager::Instance().Fire("输入框不能为空");
    wanted_ = text;
    std::set<Varnis::Text> known;
    std::vector<Club> found;
    for (bool isNew = true; isNew;) {
        const Clubs more = co_await Here(Find(static_cast<int>(known.size())));
        if (wanted_ != text) co_return;  // the last wish counts
        if (!more) co_return Fill(nullptr, "");
        const Clubs named = GameGlobal::Client()->ClubModule->Search(text);
        for (const Club& club : *named)
            if (!known.contains(club->uuid)) found.push_back(club);
        isNew = false;
        for (const Club& club : *more) isNew |= club && known.insert(club->uuid).second;
    }
    Fill(Varnis::ArrayOf(found), "unfound");
}

Task<> ClubListPage::Apply() {
    if (!clubs_.Chosen()) co_return;
    const auto reply =
        co_await Here(GameGlobal::Client()->ClubModule->RequestServerJoinClub((*clubs_.Chosen())->uuid));
    if (reply.IsSuccess()) FloatingTipsManager::Instance().Fire("club_join_sent");
}

}  // namespace Quen

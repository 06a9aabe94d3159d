#include "app/screens/club/MembersPage.h"

#include "app/core/GameGlobal.h"
#include "app/screens/club/ClubEvents.h"
#include "app/screens/club/ClubTexts.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/GenderIcon.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/ClubModule.h"

namespace Quen {

using Varnis::Task;

void MembersPage::OnAwake() {
    members_.Begin(Part<Kui::List>("list"), ShowMember);
    OnEvent(ClubEvents::People, [this] { return Refresh(); });
    OnEvent(ClubEvents::Score, [this] { members_.ShowAgain(); });
    OnTap("btn_quit", [this] { return Quit(); });
    OnTap("btn_apply", [this] { ApplicationsWanted(); });
}

Task<> MembersPage::Refresh() {
    const auto module = GameGlobal::Client()->ClubModule;
    if (!module->Detail) co_await Here(module->GetSelfClub());
    const auto detail = module->Detail;
    if (!detail) co_return;
    SetPage("isLeader", Utilities::IsSelf(detail->Data->CaptainID));
    const auto found = co_await Here(detail->Members(*GameGlobal::CharacterModule()));
    std::vector<Member> members;
    for (const auto& [id, member] : *found) members.push_back(member);
    Part("member_count")
        ->SetText(Lang("成员数量：{0}", ClubTexts::Members(std::ssize(members), detail->Data->Level)));
    members_.Fill(std::move(members));
}

void MembersPage::ShowMember(const Member& member, Kui::Component& row) {
    const auto& module = *GameGlobal::Client()->ClubModule;
    const auto record = module.GetClubMemberInfo(member->uuid);
    PlayerNames::Show(*row.Child<Kui::TextField>("title"), member->name, member->nameColorId);
    row.Child<CharacterHeader>("header")->ShowFace(*member);
    row.Child<GenderIcon>("gender")->SetGender(member->gender);
    row.Child("level")->SetText(std::to_string(member->level));
    row.Child("weekly_point")->SetText(record ? std::to_string(record->WeekScore) : "");
    row.Child("total_point")->SetText(record ? std::to_string(record->TotalScore) : "");
    const bool isThere = member->onlineState == Gate::Data::RoleState::STATE_ONLINE;
    row.Controller("state")->Select(isThere ? "there" : "away");
    row.Controller("posts")->Select(module.ClubData && module.ClubData->CaptainID == member->uuid);
    row.Controller("isSelf")->Select(Utilities::IsSelf(member->uuid));
}

Task<> MembersPage::Quit() {
    if (co_await Ask(Lang("club_leave_ask")))
        co_await Here(GameGlobal::Client()->ClubModule->QuitClubRequest());
}

}  // namespace Quen

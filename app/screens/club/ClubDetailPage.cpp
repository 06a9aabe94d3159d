#include "app/screens/club/ClubDetailPage.h"

#include "app/core/GameGlobal.h"
#include "app/screens/club/ClubTexts.h"
#include "app/ui/content/Dates.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/widgets/ClubLogo.h"
#include "app/ui/widgets/GenderIcon.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/ClubModule.h"

namespace Quen {

Varnis::Task<> ClubDetailPage::Refresh() {
    SetPage("hasCaptain", false);
    const auto detail = GameGlobal::Client()->ClubModule->Detail;
    if (!detail) co_return;
    const auto& club = *detail->Data;
    Part<ClubLogo>("club_logo")->Show(club.Logo, club.LogoBg);
    Part("club_name")->SetText(PlayerNames::OneLine(club.Name));
    Part("club_level")->SetText("Lv" + std::to_string(club.Level));
    Part("create_time")->SetText(Lang("{0}创建", DateText(club.CreateTime.ToLocalTime())));
    Part("club_integral")->SetText(std::to_string(club.TotalScore));
    Part("weekly_point")->SetText(std::to_string(club.WeekScore));
    Part("member_count")->SetText(std::to_string(club.Member->Count()));
    Part("notice")->SetText(ClubTexts::Notice(club.Notice));
    const auto captain = co_await Here(detail->CaptainInfo(*GameGlobal::CharacterModule()));
    if (!captain) co_return;
    SetPage("hasCaptain", true);
    PlayerNames::Show(*Part<Kui::TextField>("captain_name"), captain->name, captain->nameColorId);
    Part<GenderIcon>("gender")->SetGender(captain->sex);
}

}  // namespace Quen

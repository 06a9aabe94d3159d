#include "app/screens/club/ContestBoards.h"

#include <algorithm>
#include <functional>

#include "app/core/GameGlobal.h"
#include "app/screens/club/ClubEvents.h"
#include "app/screens/club/ClubTexts.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/content/Provinces.h"
#include "app/ui/content/RowOf.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/ClubLogo.h"
#include "app/ui/widgets/CommonItem.h"
#include "app/ui/widgets/GenderIcon.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::QuenRoleSnap;
using Varnis::Task;

namespace {

// The first three places show a medal, others their number. 0 is no place.
void ShowPlace(int place, Kui::Component& row) {
    constexpr int kOther = 3;
    row.Controller("showRankingIndex")->Select(place > 0 ? std::min(place - 1, kOther) : kOther);
    row.Child("rankTxt")->SetText(place > 0 ? std::to_string(place) : "–");
}

// Null leaves the row without a player.
void ShowPlayer(const Varnis::Ref<QuenRoleSnap>& player, Kui::Component& row) {
    row.Controller("hasPlayer")->Select(player != nullptr);
    if (!player) return;
    row.Child<CharacterHeader>("header")->ShowFace(*player);
    PlayerNames::Show(*row.Child<Kui::TextField>("playername"), player->name, player->nameColorId);
    row.Child<GenderIcon>("gender")->SetGender(player->gender);
}

std::vector<Varnis::Ref<Kavra::Data::Info::ClubSnap>> Ranking() {
    const auto& ranking = GameGlobal::Client()->ClubModule->CurrentWeekRank;
    if (!ranking) return {};
    return {ranking->begin(), ranking->end()};
}

}  // namespace

// ---- Clubs

void ClubRankingPage::OnAwake() {
    clubs_.Begin(Part<Kui::List>("list"),
                 [](const Club& club, Kui::Component& row, int index) { ShowClub(club, index + 1, row); });
    OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return Refresh(); });
}

Task<> ClubRankingPage::Refresh() {
    clubs_.Fill(Ranking());
    ShowOwn();
    co_await Here(GameGlobal::Client()->ClubModule->GetClubPointWeekRankAndLastWeekChampoin());
    clubs_.Fill(Ranking());
    ShowOwn();
}

void ClubRankingPage::ShowClub(const Club& club, int place, Kui::Component& row) {
    ShowPlace(place, row);
    ShowPlayer(club->Captain.As<QuenRoleSnap>(), row);
    row.Child<ClubLogo>("club_logo")->Show(club->Logo, club->LogoBg);
    row.Child("clubName")->SetText(PlayerNames::OneLine(club->name));
    row.Child("city")->SetText(Provinces::NameOf(club->Location));
    row.Child("AllPoint")->SetText(std::to_string(club->AllGamePoint));
    row.Child("weekPoint")->SetText(std::to_string(club->WeekGamePoint));
    row.Child("memberNum")->SetText(ClubTexts::Members(club->CurrMemberCount, club->level));
}

void ClubRankingPage::ShowOwn() const {
    const auto own = GameGlobal::Client()->ClubModule->ClubData;
    SetPage("hasOwn", own != nullptr);
    SetPage("isEmpty", clubs_.Data().empty());
    if (!own) return;
    const int place = RowOf(clubs_.Data(), [&](const Club& club) { return club->uuid == own->uuid; }) + 1;
    Club row = place > 0 ? clubs_.Data()[static_cast<std::size_t>(place) - 1] : nullptr;
    if (!row) {
        row = own->ToSnap();
        const auto leader = own->MemberData->Get(own->CaptainID);
        if (leader) row->Captain = leader->RoleSnap;
    }
    ShowClub(row, place, *Part<Kui::Component>("ClubBattleSelfItem"));
}

// ---- Rewards

void ClubRewardsPage::OnAwake() {
    rewards_.Begin(Part<Kui::List>("rewardlist"),
                   [this](const Reward& reward, Kui::Component& row) { ShowReward(reward, row); });
    OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return Refresh(); });
}

Task<> ClubRewardsPage::Refresh() {
    std::vector<Reward> rewards;
    for (const auto& [id, row] : GameDataManager::Instance().QuenRankingRewardsTemplate)
        rewards.push_back(row);
    rewards_.Fill(std::move(rewards));
    co_await Here(GameGlobal::Client()->ClubModule->GetClubPointWeekRankAndLastWeekChampoin());
    rewards_.ShowAgain();
}

void ClubRewardsPage::ShowReward(const Reward& reward, Kui::Component& row) const {
    constexpr std::int32_t kMedals = 3;
    const auto ranking = Ranking();
    const std::int32_t first = reward->Rank1, last = reward->Rank2;
    const auto& module = *GameGlobal::Client()->ClubModule;
    // A club without points gets nothing.
    const std::int32_t own = module.ClubData->WeekGamePoints > 0 ? module.GetMyClubRank() : 0;
    const bool hasClub = first == last && first <= kMedals && first <= std::ssize(ranking);
    row.Controller("place")->Select(first == last && first <= kMedals ? first - 1 : kMedals);
    row.Controller("isShowClubInfo")->Select(hasClub);
    row.Controller("isSelf")->Select(own >= first && own <= last);
    const std::string places = (first < last ? std::to_string(first) + "-" : "") + std::to_string(last);
    row.Child("rank")->SetText(Lang("第{0}名", places));
    if (hasClub) {
        const auto& club = *ranking[static_cast<std::size_t>(first) - 1];
        row.Child<ClubLogo>("logo")->Show(club.Logo, club.LogoBg);
        row.Child("clubName")->SetText(PlayerNames::OneLine(club.name));
    }
    const auto list = row.Child<Kui::List>("rewards");
    list->SetCount(reward->Reward->Count());
    for (int i = 0; i < list->Count(); ++i)
        list->RowAt(i).Cast<CommonItem>()->InitCommonItem((*reward->Reward)[i]->id,
                                                          (*reward->Reward)[i]->num);
}

// ---- Members

void MemberPointsPage::OnAwake() {
    members_.Begin(Part<Kui::List>("Memberlist"), [](const Member& member, Kui::Component& row, int index) {
        ShowMember(member, index + 1, row);
    });
    OnEvent(ClubEvents::Score, [this] { return Refresh(); });
    OnEvent(ClubEvents::People, [this] { return Refresh(); });
}

Task<> MemberPointsPage::Refresh() {
    const auto module = GameGlobal::Client()->ClubModule;
    const auto detail = module->Detail;
    if (!detail) co_return;
    // Asks the server only if members have come or gone.
    const auto players = co_await Here(detail->Members(*GameGlobal::CharacterModule()));
    std::vector<Member> members;
    for (const auto& record : module->MemberRecords())
        if (const auto player = players->Get(record->uuid)) members.push_back({record, player});
    std::ranges::stable_sort(members, std::greater(),
                             [](const Member& member) { return member.Record->WeekGamePoint; });
    members_.Fill(std::move(members));
    const int place =
        RowOf(members_.Data(), [](const Member& one) { return Utilities::IsSelf(one.Record->uuid); }) + 1;
    SetPage("hasOwn", place > 0);
    if (place > 0)
        ShowMember(members_.Data()[static_cast<std::size_t>(place) - 1], place,
                   *Part<Kui::Component>("PlayerSelfItem"));
}

void MemberPointsPage::ShowMember(const Member& member, int place, Kui::Component& row) {
    ShowPlace(place, row);
    ShowPlayer(member.Player, row);
    row.Child("AP")->SetText(std::to_string(member.Record->TotalScore));
    row.Child("weekNum")->SetText(std::to_string(member.Record->WeekGameCount));
    row.Child("weekpoints")->SetText(std::to_string(member.Record->WeekGamePoint));
}

}  // namespace Quen

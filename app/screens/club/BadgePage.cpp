#include "app/screens/club/BadgePage.h"

#include "app/ui/content/RowOf.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Kavra::Data::Rows::ClubIconType;

namespace {

void Fill(Rows<std::int32_t>& parts, ClubIconType type, std::int32_t chosen) {
    std::vector<std::int32_t> ids;
    for (const auto& row : Kavra::Data::GameDataManager::Instance().GetClubLogosByType(type))
        ids.push_back(row->Id);
    const int index = RowOf(ids, [chosen](std::int32_t id) { return id == chosen; });
    parts.Fill(std::move(ids), index);
}

}  // namespace

void BadgePage::OnAwake() {
    // Each emblem is shown on the chosen shape, and each shape with the chosen emblem.
    emblems_.Begin(
        Part<Kui::List>("logoIconList"),
        [this](std::int32_t emblem, Kui::Component& row) {
            row.Child<ClubLogo>("club_logo")->Show(emblem, badge_.Shape);
        },
        [this] { Choose(); });
    shapes_.Begin(
        Part<Kui::List>("logobgList"),
        [this](std::int32_t shape, Kui::Component& row) {
            row.Child<ClubLogo>("club_logo")->Show(badge_.Emblem, shape);
        },
        [this] { Choose(); });
    OnTap("btn_cancle", [this] { Close(former_); });
    OnTap("btn_comfirm", [this] { Close(badge_); });
}

void BadgePage::Open(Badge badge) {
    former_ = badge_ = badge;
    Show();
}

Varnis::Task<> BadgePage::Refresh() {
    Part<ClubLogo>("club_logo")->Show(badge_.Emblem, badge_.Shape);
    Fill(emblems_, ClubIconType::logoIcon, badge_.Emblem);
    Fill(shapes_, ClubIconType::logoBg, badge_.Shape);
    co_return;
}

void BadgePage::Choose() {
    if (const auto* const emblem = emblems_.Chosen()) badge_.Emblem = *emblem;
    if (const auto* const shape = shapes_.Chosen()) badge_.Shape = *shape;
    Part<ClubLogo>("club_logo")->Show(badge_.Emblem, badge_.Shape);
    emblems_.ShowAgain();
    shapes_.ShowAgain();
}

void BadgePage::Close(Badge badge) {
    Hide();
    Closed(badge);
}

}  // namespace Quen

/*
 * Draws a club's badge from two ids, each looked up in the same table and shown by its own loader.
 */
#include "app/ui/widgets/ClubLogo.h"

#include "app/core/UITag.h"
#include "app/ui/Utilities.h"

namespace Quen {

void ClubLogo::Show(std::int32_t logo, std::int32_t bg) {
    // ShowRow leaves a loader alone when the id has no row, so without this a part of the former
    // badge would remain.
    for (const char* const loader : {"icon", "bg"}) Child(loader)->SetIcon("");
    logoID_ = logo;
    bgID_ = bg;
    OnLogoIDChange();
    OnBgChange();
}

void ClubLogo::SetLogoID(std::int32_t id) {
    if (id == logoID_) return;
    logoID_ = id;
    OnLogoIDChange();
}

void ClubLogo::SetBgID(std::int32_t id) {
    if (id == bgID_) return;
    bgID_ = id;
    OnBgChange();
}

void ClubLogo::ShowRow(std::int32_t id, std::string_view loader) {
    const auto row = Kavra::Data::GameDataManager::Instance().ClubLogoDicTemplate.Get(id);
    if (row) Child(loader)->SetIcon(Utilities::GetItemUrl(UITag::Common, row->icon));
}

}  // namespace Quen

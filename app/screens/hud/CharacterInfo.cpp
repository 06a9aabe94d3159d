#include "app/screens/hud/CharacterInfo.h"

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/ui/content/PlayerNames.h"

namespace Quen {

using Kavra::Data::Info::RoleChangeField;

void CharacterInfo::Constructed() {
    exp_bar_ = Child<ExpBar>("exp_bar");
    header_ = Child<CharacterHeader>("header");
    title_ = Child<Kui::TextField>("title");
    level_ = Child("level");
}

void CharacterInfo::RefreshInfo() {
    client_.Stop();
    client_.Register<&CharacterInfo::OnRoleInfoChange>(ClientEvents::Role, this);
    ShowName();
    ShowLevel();
    ShowHead();
}

void CharacterInfo::OnRoleInfoChange(const Notify& notify) {
    if (!notify || !notify->role || !notify->fields) return;
    for (const RoleChangeField field : *notify->fields) {
        const bool isAll = field == RoleChangeField::All;
        if (isAll || field == RoleChangeField::Name) ShowName();
        if (isAll || field == RoleChangeField::Exp) ShowLevel();
        if (isAll || field == RoleChangeField::Icon) ShowHead();
    }
}

void CharacterInfo::ShowName() {
    const auto& role = *GameGlobal::CharacterModule()->RoleInfo;
    PlayerNames::Show(*title_, role.name.Str(), role.nameColorId);
}

void CharacterInfo::ShowLevel() {
    const auto level = GameGlobal::CharacterModule()->GetLevelAndExp();
    level_->SetText(std::to_string(level.Level));
    exp_bar_->SetMaximum(static_cast<double>(level.NeedExp));
    exp_bar_->SetValue(static_cast<double>(level.Exp));
}

void CharacterInfo::ShowHead() {
    const auto& role = *GameGlobal::CharacterModule()->RoleInfo;
    header_->SetFrame(static_cast<std::int32_t>(role.iconId), static_cast<std::int32_t>(role.iconFrameId),
                      std::string(role.uuid), false);
}

}  // namespace Quen

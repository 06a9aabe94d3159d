#include "app/screens/profile/SkillsPage.h"

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/SkillModule.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

using namespace Kavra::Data::SkillStates;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::CLUnLockSkillRsp;
using Kavra::Data::SkillTypes::kActive;
using Varnis::Task;

namespace {

bool IsSuccess(std::int32_t code) {
    return code >= 200 && code < 300;
}
bool IsReached(const Kavra::Data::Rows::Skill& skill) {
    return GameGlobal::CharacterModule()->GetLevelAndExp().Level >= skill.LockLevel;
}

}  // namespace

void SkillsPage::OnAwake() {
    std::map<std::int32_t, int> places;
    for (const auto& [id, skill] : GameDataManager::Instance().SkillTemplates) {
        const std::string group = "skill" + std::to_string(skill->Type - 1);
        cells_.emplace_back(skill, group + "/item" + std::to_string(places[skill->Type]++));
    }
    OnTap("unLockBtn", [this] { return Learn(); });
    OnTap("takeOnBtn", [this] { return TakeAlong(); });
    OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return LookAgain(); });
}

Task<> SkillsPage::Refresh() {
    chosen_ = cells_.empty() ? nullptr : cells_.front().first;
    ShowAll();
    return LookAgain();
}

Task<> SkillsPage::LookAgain() {
    std::vector<std::int32_t> ids;
    for (const auto& [skill, place] : cells_) ids.push_back(skill->Id);
    const auto states = co_await Here(GameGlobal::Client()->SkillModule->GetSkillsState(ids));
    for (const std::int32_t id : ids) states_[id] = states->Get(std::to_string(id));
    ShowAll();
}

void SkillsPage::ShowAll() {
    for (const auto& [skill, place] : cells_) ShowCell(skill, *Part<Kui::Component>(place));
    ShowDetails();
}

void SkillsPage::ShowCell(const Skill& skill, Kui::Component& cell) {
    const auto state = states_.find(skill->Id);
    const bool isLocked = state == states_.end() || state->second == kLocked;
    const bool canLearn = isLocked && state != states_.end() && IsReached(*skill);
    cell.Controller("showLock")->Select(isLocked);
    cell.Controller("showRedPoint")->Select(canLearn);
    cell.Controller("isChosen")->Select(skill == chosen_);
    cell.Controller("isOn")->Select(!isLocked && skill->Type == kActive && state->second == kWorks);
    if (isLocked)
        cell.Controller("showColor")->Select("off");
    else
        cell.Controller("showColor")->Select(skill->Type - 1);
    cell.Child("lockTxt")->SetText(canLearn ? Lang("可解锁") : Lang("{0}级解锁", skill->LockLevel));
    cell.Child("skillIconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common2, skill->Icon));
    OnTap(cell.shared_from_this(), [this, skill] {
        chosen_ = skill;
        ShowAll();
    });
}

void SkillsPage::ShowDetails() const {
    if (!chosen_) return;
    const auto state = states_.find(chosen_->Id);
    SetPage("showColor", chosen_->Type - 1);
    SetPage("showButton", state == states_.end()                             ? "unknown"
                          : state->second == kLocked && !IsReached(*chosen_) ? "level"
                          : state->second == kLocked                         ? "unlock"
                          : chosen_->Type != kActive                         ? "works"
                          : state->second == kWorks                          ? "taken"
                                                                             : "takeOn");
    Part("showSkillIconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common2, chosen_->Icon));
    Part("showSkillNameTxt")->SetText(Lang(chosen_->Name));
    Part("showSkillDescTxt")->SetText(Lang(chosen_->Desc));
    Part("spendLoader")->SetIcon(Utilities::GetItemIconUrl(chosen_->UnLockSpendItemId));
    Part("costTxt")->SetText(std::to_string(chosen_->UnLockSpend));
    Part("levelTxt")->SetText(Lang("{0}级解锁", chosen_->LockLevel));
}

Task<> SkillsPage::Learn() {
    const Skill skill = chosen_;
    const auto lacks = [&] {
        return GameGlobal::BagModule()->GetItemAmountByTemplateID(skill->UnLockSpendItemId) <
               skill->UnLockSpend;
    };
    const auto tellLack = [&] {
        const auto item = GameDataManager::Instance().GetItemDetail(skill->UnLockSpendItemId);
        FloatingTipsManager::Instance().Fire(Lang("{0}不足，无法解锁", Lang(item->Name)));
    };
    if (lacks()) co_return tellLack();
    const std::string price = Utilities::GetItemCountStr(skill->UnLockSpendItemId, skill->UnLockSpend);
    if (!co_await Ask(Lang("是否花费{0} 解锁？", price))) co_return;
    const std::int32_t code = co_await Here(GameGlobal::Client()->SkillModule->UnLockSkill(skill->Id));
    if (code == CLUnLockSkillRsp::CODE_NOTHING_TO_PAY_WITH) co_return tellLack();
    if (code == CLUnLockSkillRsp::CODE_LEVEL_TOO_LOW)
        co_return FloatingTipsManager::Instance().Fire("等级不足，无法解锁");
    if (!IsSuccess(code)) co_return;
    FloatingTipsManager::Instance().Fire("解锁成功");
    co_await Here(LookAgain());
}

Task<> SkillsPage::TakeAlong() {
    const Skill skill = chosen_;
    if (!co_await Ask(Lang("是否将装备技能替换为{0}？", Lang(skill->Name)))) co_return;
    if (!IsSuccess(co_await Here(GameGlobal::Client()->SkillModule->TakeOnSkill(skill->Id)))) co_return;
    FloatingTipsManager::Instance().Fire("装备成功");
    co_await Here(LookAgain());
}

}  // namespace Quen

#include "app/screens/hud/BattleGuide.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/TeachBase.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/GameDataModule.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::GameDataManager;

namespace {

std::int32_t CurrentGuide() {
    return GameGlobal::GameDataModule()->FightGuideId;
}

template <class List>
auto ToVector(const List& list) {
    using T = std::remove_cvref_t<decltype(*list->begin())>;
    return list ? std::vector<T>(list->begin(), list->end()) : std::vector<T>();
}

}  // namespace

BattleGuide::BattleGuide(Kui::Ref<Kui::Component> view)
    : view_(std::move(view)), gameGuide_(view_->Child<Kui::Component>("gameGuide")) {
    client_.Register<&BattleGuide::OnFightGuideHandle>(EventConstants::OnFightGuideAdd, this);
    client_.Register<&BattleGuide::DeleteGuideHandle>(EventConstants::OnFightGuideRemove, this);
    client_.Register<&BattleGuide::OnExitBattle>(EventConstants::OnExitBattle, this);
    client_.Register<&BattleGuide::FinishOpera>(EventConstants::OnStoryOperaSkip, this);
}

void BattleGuide::OnFightGuideHandle() {
    constexpr std::int32_t kTalk = 2;
    const auto guide = GameDataManager::Instance().GetGuideFight(CurrentGuide());
    if (!guide) return;
    if (guide->Type == kTalk) return OpenGuideOpera(ToVector(guide->Art));
    SetPage("showRockerBar", guide->ShowRocker);
    SetPage("showJumpBtn", guide->ShowJump);
    for (const std::int32_t art : ToVector(guide->Art)) AddArt(guide->Id, art);
}

// Less than 0 leaves it as it is.
void BattleGuide::SetPage(const char* controller, std::int32_t shows) const {
    if (shows >= 0) view_->Controller(controller)->Select(shows == 1 ? 0 : 1);
}

void BattleGuide::AddArt(std::int32_t guide, std::int32_t art) {
    constexpr std::int32_t kTip = 3;
    const auto row = GameDataManager::Instance().GetGuideArt(art);
    if (!row || row->Res.IsNullOrEmpty()) return;
    const auto piece = Utilities::GetGComponent(UITag::Common, std::string(row->Res));
    if (!piece) return;
    // Places are those of the screen for which they were drawn.
    const Kui::Vector2 more = gameGuide_->Size() - Kui::Vector2(1920, 1080);
    Kui::Vector2 place((*row->Position)[0], (*row->Position)[1]);
    if ((*row->Alignment)[0] == 1) place.X += more.X;
    if ((*row->Alignment)[0] == 2) place.X += more.X / 2;
    if ((*row->Alignment)[1] == 1) place.Y += more.Y;
    gameGuide_->AddChild(piece);
    piece->SetPosition(place);
    piece->SetRotation(row->Angel);
    piece->SetTouchable(false);
    piece->SetScale(Kui::Vector2(row->Scale));
    if (row->Type == kTip) piece->Child("infoTxt")->SetText(GameDataManager::Lang(row->Tips));
    guideComp_[guide].push_back(piece);
}

void BattleGuide::DeleteGuideHandle() {
    EndOpera();
    const auto pieces = guideComp_.extract(CurrentGuide());
    if (!pieces) return;
    for (const auto& piece : pieces.mapped()) gameGuide_->RemoveChild(piece, true);
}

// Whoever leaves the tutorial leaves nothing of it behind.
void BattleGuide::OnExitBattle() {
    for (const auto& [guide, pieces] : std::exchange(guideComp_, {}))
        for (const auto& piece : pieces) gameGuide_->RemoveChild(piece, true);
    SetPage("showRockerBar", 1);
    SetPage("showJumpBtn", 1);
    EndOpera();
}

// ---- Talks

void BattleGuide::OpenGuideOpera(std::vector<std::int32_t> ids) {
    operaId_ = std::move(ids);
    currentIndex_ = 0;
    ShowOpera();
}

void BattleGuide::EndOpera() {
    if (!std::exchange(operaId_, {}).empty()) FloatingTipsManager::Instance().DelDialogPop();
}

void BattleGuide::ShowOpera() {
    Varnis::Ref<Kavra::Data::Rows::T_GuideOpera> line;
    // One that is not there is left out, or the player would wait for ever.
    while (!line && currentIndex_ < operaId_.size())
        line = GameDataManager::Instance().GetGuideOpera(operaId_[currentIndex_++]);
    if (line) {
        std::vector<std::string> icons;
        if (line->RoleIcon)
            for (const auto& icon : *line->RoleIcon) icons.emplace_back(icon);
        return FloatingTipsManager::Instance().CreateLongerDialogue(
            icons, ToVector(line->Position), ToVector(line->Scale), std::string(line->Background),
            GameDataManager::Lang(line->RoleName), GameDataManager::Lang(line->Info),
            [self = weak_from_this()] {
                if (const auto guide = self.lock()) guide->ShowOpera();
            },
            nullptr);
    }
    FinishOpera();
}

void BattleGuide::FinishOpera() {
    // Scenes of the story can be skipped, too.
    if (operaId_.empty()) return;
    EndOpera();
    if (Fight::FightBase* const fight = Fight::FightBase::Inst()) fight->Teach().SendCommand_NextStep();
}

}  // namespace Quen

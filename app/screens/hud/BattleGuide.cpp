#include "app/screens/hud/BattleGuide.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/TeachBase.h"
#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/HeldDevice.h"
#include "app/core/UITag.h"
#include "app/ui/Utilities.h"
#include "client/modules/GameDataModule.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/text/TextField.h"
#include "simulation/model/frame/Frame.h"

namespace Quen {

using Fight::FightBase;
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

// Lets the tutorial go on, if it waits until somebody has finished talking.
void GoOnAfterTalk() {
    const Simulation::Frame* const frame = FightBase::VerifiedFrame();
    const auto* const teach = frame ? frame->TryGetSingleton<Simulation::Teach>() : nullptr;
    if (teach && teach->mainTeachData.teachType == Simulation::TeachType::Talk)
        FightBase::Inst()->Teach().SendCommand_NextStep();
}

}  // namespace

BattleGuide::BattleGuide(Kui::Ref<Kui::Component> view)
    : view_(std::move(view)), gameGuide_(view_->Child<Kui::Component>("gameGuide")) {
    client_.Register<&BattleGuide::OnFightGuideHandle>(EventConstants::OnFightGuideAdd, this);
    client_.Register<&BattleGuide::DeleteGuideHandle>(EventConstants::OnFightGuideRemove, this);
    client_.Register<&BattleGuide::OnExitBattle>(EventConstants::OnExitBattle, this);
}

void BattleGuide::Greet() {
    constexpr std::int32_t kGreeting = 1;
    Show(kGreeting);
}

void BattleGuide::OnFightGuideHandle() {
    Show(CurrentGuide());
}

void BattleGuide::Show(std::int32_t id) {
    constexpr std::int32_t kTalk = 2;
    const auto guide = GameDataManager::Instance().GetGuideFight(id);
    if (!guide) return;
    SetPage("showRockerBar", guide->ShowRocker);
    SetPage("showJumpBtn", guide->ShowJump);
    if (guide->Type == kTalk) return OpenGuideOpera(ToVector(guide->Art));
    EndOpera();
    for (const std::int32_t art : ToVector(guide->Art)) AddArt(guide->Id, art);
    Update();
}

// 1 shows the control and 0 hides it. A negative number changes nothing.
void BattleGuide::SetPage(const char* controller, std::int32_t shows) const {
    if (shows >= 0) view_->Controller(controller)->Select(shows == 1 ? 0 : 1);
}

void BattleGuide::AddArt(std::int32_t guide, std::int32_t art) {
    constexpr std::int32_t kTip = 3;
    const auto row = GameDataManager::Instance().GetGuideArt(art);
    if (!row || row->Res.IsNullOrEmpty()) return;
    const auto piece = Utilities::GetGComponent(UITag::Common, std::string(row->Res));
    if (!piece) return;
    // The table has places on a screen of 1920 × 1080. On a larger one, alignment 1 keeps the distance to the
    // right or bottom edge, and 2 that to the middle.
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
    if (row->Type == kTip) piece->SetText(GameDataManager::Lang(row->Tips));
    NameKeys(*piece);
    guideComp_[guide].push_back(piece);
}

// Keys count by their place, so the words name what is printed there.
void BattleGuide::NameKeys(const Kui::Component& piece) {
    const auto words = piece.TryChild<Kui::TextField>("words/title");
    if (!words) return;
    using enum Window::Key;
    for (const Window::Key key : {W, A, S, D, Q, R})
        words->SetVariable(std::string(NameOf(key)), Engine::Application::Current().Window().PrintedOn(key));
    words->ApplyVariables();
}

void BattleGuide::Update() {
    if (line_ && Engine::Application::Current().Input().WentDown(Window::Key::N)) {
        EndOpera();
        GoOnAfterTalk();
    }
    // The player may change the device at any time. Each piece then shows its page for the new one.
    const int device = static_cast<int>(HeldDevice::Instance().Now());
    for (const auto& [guide, pieces] : guideComp_)
        for (const auto& piece : pieces)
            if (const auto shown = piece->TryController("device")) shown->Select(device);
}

void BattleGuide::DeleteGuideHandle() {
    const auto pieces = guideComp_.extract(CurrentGuide());
    if (!pieces) return;
    for (const auto& piece : pieces.mapped()) gameGuide_->RemoveChild(piece, true);
    AudioMixerManager::Instance().PlayActiveEffectAudio("LessonDone");
}

// Removes all pieces, and shows all controls again.
void BattleGuide::OnExitBattle() {
    for (const auto& [guide, pieces] : std::exchange(guideComp_, {}))
        for (const auto& piece : pieces) gameGuide_->RemoveChild(piece, true);
    SetPage("showRockerBar", 1);
    SetPage("showJumpBtn", 1);
    EndOpera();
}

// ---- Talks

void BattleGuide::OpenGuideOpera(std::vector<std::int32_t> ids) {
    EndOpera();
    operaId_ = std::move(ids);
    ShowOpera();
}

void BattleGuide::EndOpera() {
    operaId_.clear();
    currentIndex_ = 0;
    if (const auto line = std::exchange(line_, nullptr)) gameGuide_->RemoveChild(line, true);
}

void BattleGuide::ShowOpera() {
    // Beside the numbers of the count-down.
    constexpr Kui::Vector2 kPlace(48, 24);
    constexpr double kReading = 2.6;  // seconds for each line
    Varnis::Ref<Kavra::Data::Rows::T_GuideOpera> said;
    while (!said && currentIndex_ < operaId_.size())
        said = GameDataManager::Instance().GetGuideOpera(operaId_[currentIndex_++]);
    if (!said) return GoOnAfterTalk();
    if (line_) gameGuide_->RemoveChild(line_, true);
    line_ = Utilities::GetGComponent(UITag::Common, "guide_coach");
    gameGuide_->AddChild(line_);
    line_->SetPosition(kPlace);
    line_->SetTouchable(false);
    if (said->RoleIcon && said->RoleIcon->Count() > 0)
        line_->Child("coach")->SetIcon(Utilities::GetItemUrl(UITag::Common2, (*said->RoleIcon)[0]));
    line_->SetText(GameDataManager::Lang(said->Info));
    Kui::Root::Current().Tweens().Call(kReading, [this] { ShowOpera(); }).SetTarget(line_);
}

}  // namespace Quen

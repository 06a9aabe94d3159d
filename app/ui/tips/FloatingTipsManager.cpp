#include "app/ui/tips/FloatingTipsManager.h"

#include <utility>

#include "app/core/ClientEvents.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/ui/Refusals.h"
#include "app/ui/Utilities.h"
#include "app/ui/dialogs/CommonRewardWnd.h"
#include "protocol/data/TaskEnums.schema.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::GameDataManager;
using Kui::Ref;

// ---- Pieces

void FloatingTipsManager::Init() {
    for (std::size_t i = 0; i < ExpansionCount; ++i)
        if (const auto item = CreateItem()) Free(item);
    client_.Follow([this](ClientFollower::Client&) { BeginAnew(); });
    client_.Register<&FloatingTipsManager::Listener>(EventConstants::Event_ErrorMessage, this);
}

// Hides what the last player has seen.
void FloatingTipsManager::BeginAnew() {
    if (commonFloatingItem_) commonFloatingItem_->RemoveFromParent();
    if (commonTipDialog_) commonTipDialog_->Hide();
    if (commonGamePlayTips_) commonGamePlayTips_->Hide();
    StopTurnRound();
    for (const auto& [key, container] : commonTipContainer_) container->Hide();
    HideGlobalMask();
    DelDialogPop();
}

template <class T>
Ref<T> FloatingTipsManager::Create(std::string_view item) {
    return Kui::Root::Current().Packages().Create<T>(Utilities::GetItemUrl(UITag::Common, item));
}

template <class T>
const Ref<T>& FloatingTipsManager::Piece(Ref<T>& piece, std::string_view item) {
    if (piece) return piece;
    piece = Create<T>(item);
    if (!piece) return piece;
    piece->MakeFullScreen();
    root_->Add(piece);
    return piece;
}

// ---- Short texts

void FloatingTipsManager::PlayItem(const std::string& text) {
    Refusals::Instance().Forget();
    if (!commonFloatingItem_) commonFloatingItem_ = CreateItem();
    if (!commonFloatingItem_) return;
    root_->Add(commonFloatingItem_);
    commonFloatingItem_->SetPosition({root_->Size().X * 0.5f, root_->Size().Y * 0.5f - 100});
    commonFloatingItem_->Play(GameDataManager::Lang(text),
                              [this](const Ref<CommonFloatingItem>& item) { root_->Remove(item, false); });
}

void FloatingTipsManager::Withdraw(const std::string& text) {
    if (commonFloatingItem_ && commonFloatingItem_->Text() == GameDataManager::Lang(text))
        commonFloatingItem_->RemoveFromParent();
}

Ref<CommonFloatingItem> FloatingTipsManager::CreateItem() {
    const auto item = Create<CommonFloatingItem>("common_floating_item");
    if (!item) return nullptr;
    item->SetPosition({root_->Size().X * 2, 0});
    root_->Add(item);
    return item;
}

Ref<CommonFloatingItem> FloatingTipsManager::Alloc() {
    for (std::size_t i = 0; pool_.empty() && i < ExpansionCount; ++i)
        if (const auto item = CreateItem()) Free(item);
    if (pool_.empty()) return nullptr;
    const Ref<CommonFloatingItem> item = pool_.front();
    pool_.erase(pool_.begin());
    item->SetVisible(true);
    return item;
}

void FloatingTipsManager::Free(const Ref<CommonFloatingItem>& item) {
    if (pool_.size() >= PoolMaxCapacity) return item->Dispose();
    // When the window becomes much wider, its edge would come into view.
    item->SetVisible(false);
    pool_.push_back(item);
}

// ---- Dialogs

void FloatingTipsManager::ShowTipDialog(const std::string& title, const std::string& text, Call okCall,
                                        Call cancelCall, bool isonlyConf) {
    const auto& dialog = Piece(commonTipDialog_, "CommonTipDialog");
    if (!dialog) return;
    dialog->Refresh(GameDataManager::Lang(title), GameDataManager::Lang(text), std::move(okCall),
                    std::move(cancelCall), isonlyConf);
    // Added again, to lie above everything that has opened since.
    root_->Add(dialog);
    dialog->Show();
}

void FloatingTipsManager::ShowGamePlayDialog(std::int32_t alertId) {
    const auto& tips = Piece(commonGamePlayTips_, "CommonGamePlayTips");
    if (!tips) return;
    tips->Refresh(alertId);
    tips->Show();
    // The text explains the window below, and disappears with it.
    if (const auto window = windows_.GetTopUIBaseWnd())
        window->On(Kui::Events::StageLeft).Add<&CommonGamePlayTips::Hide>(tips.Get());
}

// ---- While somebody waits

Varnis::Task<> FloatingTipsManager::ShowLoading() {
    return windows_.ShowLoading(root_);
}

void FloatingTipsManager::HideLoading() {
    windows_.HideLoading();
}

void FloatingTipsManager::HideSmallLoading() {
    if (loading_) loading_->Hide();
}

Ref<CommonTipContainer> FloatingTipsManager::ShowTip(const std::string& path, const std::string& name,
                                                     bool isKui) {
    Ref<CommonTipContainer>& container = commonTipContainer_[path + name];
    if (container) {
        container->Show();
        return container;
    }
    container = Kui::MakeRef<CommonTipContainer>();
    container->MakeFullScreen();
    root_->Add(container);
    // Buttons below an effect still work, and no effect covers a question.
    container->SetTouchable(isKui);
    if (!isKui && commonTipDialog_) root_->Add(commonTipDialog_);
    if (isKui)
        container->LoadKuiComp(path, name);
    else
        static_cast<void>(container->LoadEffect(path, name));
    return container;
}

// On the bottom of the layer, so that questions can still be answered.
void FloatingTipsManager::ShowGlobalMask() {
    const auto& mask = Piece(commonGlobalMask_, "CommonGlobalMask");
    if (!mask) return;
    root_->AddChild(mask, 0);
    mask->Show();
}

void FloatingTipsManager::HideGlobalMask() {
    if (commonGlobalMask_) commonGlobalMask_->Hide();
}

// ---- Decoration

void FloatingTipsManager::PlayClickEffect(const Varnis::Geometry::Vector3& place) {
    const auto& effect = Piece(clickEffect_, "ClickEffect");
    if (!effect) return;
    root_->AddChild(effect);
    effect->Play(place);
}

void FloatingTipsManager::ShowTurnRound(Call call) {
    const auto& curtain = Piece(turnRound_, "TurnRound");
    if (!curtain) {
        if (call) call();
        return;
    }
    curtain->Show();
    curtain->Open(std::move(call));
}

void FloatingTipsManager::CloseTurnRound() {
    if (turnRound_) turnRound_->Close([this] { turnRound_->Hide(); });
}

void FloatingTipsManager::IdleTurnRound() {
    if (turnRound_) turnRound_->Idle();
}

void FloatingTipsManager::StopTurnRound() {
    if (turnRound_) turnRound_->Stop();
}

// ---- What the player gets

void FloatingTipsManager::AddItemChange() {
    items_.Stop();
    items_.Register<&FloatingTipsManager::OnItemChanged>(ClientEvents::Items, this);
}

void FloatingTipsManager::OnItemChanged(const Ref<Kavra::Data::Info::ItemChangeShowNotify>& notify) {
    using Source = Kavra::Data::ItemSourceEnum;
    const auto& changed = notify->changeItem;
    const int count = changed == nullptr ? 0 : changed->Count();
    Log().InfoFormat("OnItemChanged{0},ItemSourceEnum:{1}", count, notify->type);
    // Other windows show things from these sources.
    if (count == 0 || notify->type >= static_cast<int>(Source::GetAndNoShow)) return;
    const auto args = Varnis::MakeRef<CommonRewardArgs>();
    args->Rewards.assign(changed->begin(), changed->end());
    if (const auto open = windows_.GetUI(UITag::CommonReward).As<CommonRewardWnd>())
        return open->Add(args->Rewards);
    windows_.OpenUI(UITag::CommonReward, args);
}

// ---- Scenes of the story

void FloatingTipsManager::CreateLongerDialogue(const std::vector<std::string>& roleIcon,
                                               const std::vector<int>& position,
                                               const std::vector<int>& scale, const std::string& background,
                                               const std::string& name, const std::string& info,
                                               Call completeCall, Call nextCall) {
    const auto& pop = Piece(dialogPop_, "DialogPopComp");
    if (!pop) return;
    root_->AddChild(pop, 0);
    pop->SetCompletedCallback(std::move(completeCall));
    pop->SetNextCall(std::move(nextCall));
    pop->SetRole(roleIcon, position, scale);
    pop->SetBackground(background);
    pop->SetInfo(name, info);
    pop->Show();
}

void FloatingTipsManager::DelDialogPop() {
    DelDialogHistroyPop();
    if (!dialogPop_) return;
    dialogPop_->Stop();
    dialogPop_->Hide();
}

void FloatingTipsManager::CreateHistroyDialogue(const std::string& roleUrl,
                                                std::vector<DialogHistroyItem> lines, Call closeCall) {
    const auto& histroy = Piece(dialogHitroyPop_, "DialogHistroyPopComp");
    if (!histroy) return;
    root_->AddChild(histroy);
    histroy->SetRole(roleUrl);
    histroy->Refresh(std::move(lines));
    histroy->SetCloseCall(std::move(closeCall));
    histroy->Show();
}

void FloatingTipsManager::DelDialogHistroyPop() {
    if (dialogHitroyPop_) dialogHitroyPop_->Hide();
}

template FloatingTipsManager& Singleton<FloatingTipsManager>::Make();

}  // namespace Quen

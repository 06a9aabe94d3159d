#include "app/ui/tips/dialogue/DialogPop.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "framework/core/util/Utf16.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

void DialogPop::Constructed() {
    nameTxt_ = Child<Kui::TextField>("nameTxt");
    infoTxt_ = Child<Kui::TextField>("infoTxt");
    roleLoaders_[0] = Child<Kui::Loader>("roleLoader1");
    roleLoaders_[1] = Child<Kui::Loader>("roleLoader2");
    roleLoaders_[2] = Child<Kui::Loader>("roleLoader3");
    bgLoader_ = Child<Kui::Loader>("fullscreen_bg_bgLoader");
    const auto next = Child<Kui::Button>("fullscreen_bg_ClickBtn");
    next->OnClick().Add<&DialogPop::OnNextClick>(this);
    next->SetCallsForFocus(true);
    Child<Kui::Button>("histroyBtn")->OnClick().Add<&DialogPop::OnHistroyClick>(this);
    Child<Kui::Button>("skipBtn")->OnClick().Add<&DialogPop::OnSkipClilck>(this);
    CallMeInFrames();
}

// ---- What it shows

void DialogPop::SetRole(const std::vector<std::string>& roleIcon, const std::vector<int>& position,
                        const std::vector<int>& scale) {
    ClearRole();
    for (std::size_t i = 0; i < std::min({roleIcon.size(), position.size(), scale.size()}); ++i) {
        const auto& loader = roleLoaders_[position[i] == -1 ? 0 : position[i] == 0 ? 1 : 2];
        loader->SetIcon(Utilities::GetItemUrl(UITag::Common2, roleIcon[i]));
        loader->SetScale({static_cast<float>(scale[i]), loader->Scale().Y});
    }
}

void DialogPop::ClearRole() {
    for (const auto& loader : roleLoaders_) loader->SetIcon("");
}

void DialogPop::SetBackground(const std::string& name) {
    bgLoader_->SetIcon(name.empty() ? "" : Utilities::GetItemUrl(UITag::Common2, name));
}

void DialogPop::SetInfo(const std::string& name, const std::string& info) {
    Halt();
    histroyDialog_.push_back({name, info});
    nameTxt_->SetText(name);
    info_ = info;
    currentInfoIndex_ = 0;
    canUpdate_ = !info.empty();
    if (!canUpdate_) return;
    infoTxt_->SetText(info);
    ShowTyped();
}

// ---- How a line goes

void DialogPop::Updating(double) {
    if (!canUpdate_) return;
    if (++currentInfoIndex_ < Varnis::LengthUtf16(info_)) return ShowTyped();
    canUpdate_ = false;
    Kui::Tweens& tweens = Kui::Root::Current().Tweens();
    tweener_ = tweens.Hold(tweens.Call(kHoldSeconds, [this] { Completed(); }).SetTarget(shared_from_this()));
}

void DialogPop::ShowTyped() {
    // A character of two UTF-16 units appears with the second one.
    const std::string_view typed =
        std::string_view(info_).substr(0, Varnis::ByteOfUnit(info_, currentInfoIndex_ + 1));
    const auto begins = [](char byte) { return (byte & 0xC0) != 0x80; };
    infoTxt_->ShowLetters(static_cast<std::uint32_t>(std::ranges::count_if(typed, begins)));
}

void DialogPop::Completed() {
    Halt();
    if (const Call call = completeCall_) call();
}

void DialogPop::ClearTweener() {
    if (tweener_) tweener_->Stop();
    tweener_ = nullptr;
}

void DialogPop::Halt() {
    ClearTweener();
    canUpdate_ = false;
}

void DialogPop::Stop() {
    Halt();
    completeCall_ = nullptr;
    nextCall_ = nullptr;
    histroyDialog_.clear();
}

// ---- Buttons

void DialogPop::OnNextClick() {
    // Taken before Completed, whose callback may begin the next line and set another one.
    const Call next = nextCall_;
    Completed();
    if (next) next();
}

void DialogPop::OnHistroyClick() {
    Halt();
    Hide();
    // The picture of the first person who is on the screen.
    const auto speaker =
        std::ranges::find_if(roleLoaders_, [](const auto& loader) { return !loader->Icon().empty(); });
    const std::string portrait = speaker == std::end(roleLoaders_) ? "" : (*speaker)->Icon();
    FloatingTipsManager::Instance().CreateHistroyDialogue(portrait, histroyDialog_, [this] {
        Show();
        canUpdate_ = true;
    });
}

void DialogPop::OnSkipClilck() {
    Halt();
    GameGlobal::Fire(Kavra::Client::EventConstants::OnStoryOperaSkip);
}

}  // namespace Quen

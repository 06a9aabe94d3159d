/*
 * Passes on what app/core asks of the user interface: windows go to UIManager, while messages,
 * dialogs, the loading display and click effects go to FloatingTipsManager. It keeps no window
 * state itself and asks the managers anew in each call.
 */
#include "app/ui/UIWindows.h"

#include <utility>

#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"

namespace Quen {

void UIWindows::OpenUI(UITag tag, const Varnis::Ref<IArgs>& args) {
    UIManager::Instance().OpenUI(tag, args);
}

void UIWindows::UnCacheAll() {
    UIManager::Instance().UnCacheAll(true);
}

std::optional<UITag> UIWindows::TopWindow() {
    const auto top = UIManager::Instance().GetTopUIBaseWnd();
    return top ? std::optional(top->Info->Tag) : std::nullopt;
}

bool UIWindows::IsExistWnd() {
    return UIManager::Instance().IsExistWnd();
}

// True only while the top window has the controller "SaveAvatarComp.show" and its page 1 is
// selected. No window or no such controller means false.
bool UIWindows::IsSavingAvatar() {
    const auto top = UIManager::Instance().GetTopUIBaseWnd();
    const auto show = top ? top->View()->TryController("SaveAvatarComp.show") : nullptr;
    return show && show->Selected() == 1;
}

void UIWindows::SwitchBg(const Kui::Component& window, std::uint32_t avatarId) {
    UIManager::SwitchBg(window, avatarId);
}

void UIWindows::Fire(const std::string& text) {
    FloatingTipsManager::Instance().Fire(text);
}

void UIWindows::ShowTipDialog(const std::string& title, const std::string& text, std::function<void()> ok,
                              std::function<void()> cancel) {
    // Worked out before `cancel` is moved away, since a moved-from function no longer tells
    // whether it was empty.
    const bool isOnlyConf = cancel == nullptr;
    FloatingTipsManager::Instance().ShowTipDialog(title, text, std::move(ok), std::move(cancel), isOnlyConf);
}

Varnis::Task<> UIWindows::ShowLoading() {
    return FloatingTipsManager::Instance().ShowLoading();
}

void UIWindows::HideLoading() {
    FloatingTipsManager::Instance().HideLoading();
}

void UIWindows::PlayClickEffect(const Varnis::Geometry::Vector3& place) {
    FloatingTipsManager::Instance().PlayClickEffect(place);
}

}  // namespace Quen

#include "app/ui/UIWindows.h"

#include "app/ui/UIManager.h"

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

bool UIWindows::IsSavingAvatar() {
    const auto top = UIManager::Instance().GetTopUIBaseWnd();
    const auto show = top ? top->View()->TryController("SaveAvatarComp.show") : nullptr;
    return show && show->Selected() == 1;
}

void UIWindows::SwitchBg(const Kui::Component& window, std::uint32_t avatarId) {
    UIManager::SwitchBg(window, avatarId);
}

}  // namespace Quen

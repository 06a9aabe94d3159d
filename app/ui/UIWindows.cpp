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

void UIWindows::SwitchBg(std::uint32_t avatarId) {
    if (const auto top = UIManager::Instance().GetTopUIBaseWnd()) UIManager::SwitchBg(*top->View(), avatarId);
}

}  // namespace Quen

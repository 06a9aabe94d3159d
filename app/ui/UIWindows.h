#pragma once

#include "app/core/Upstairs.h"

namespace Quen {

// Lets app/core open windows and show messages, from the first call of Instance on.
class UIWindows : public Singleton<UIWindows>, public IWindows {
public:
    ~UIWindows() override { upstairs_.Set(static_cast<IWindows*>(nullptr)); }

    void OpenUI(UITag tag, const Varnis::Ref<IArgs>& args) override;
    void UnCacheAll() override;
    std::optional<UITag> TopWindow() override;
    bool IsExistWnd() override;
    bool IsSavingAvatar() override;
    void SwitchBg(const Kui::Component& window, std::uint32_t avatarId) override;
    void Fire(const std::string& text) override;
    void ShowTipDialog(const std::string& title, const std::string& text, std::function<void()> ok,
                       std::function<void()> cancel) override;
    Varnis::Task<> ShowLoading() override;
    void HideLoading() override;
    void PlayClickEffect(const Varnis::Geometry::Vector3& place) override;

protected:
    void Init() override { upstairs_.Set(this); }

private:
    // Initialised here so that it is made first and ends last: the destructor uses it.
    Upstairs& upstairs_ = Upstairs::Instance();
};

}  // namespace Quen

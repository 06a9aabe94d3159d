#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/core/ChatMessages.h"
#include "app/core/IArgs.h"
#include "app/core/Singleton.h"
#include "app/core/UIRows.h"
#include "base/geometry/Vector3.h"
#include "framework/core/threading/Task.h"
#include "platform/engine/scene/Handle.h"

namespace Engine {
class Camera;
}
namespace Kui {
class Component;
}

namespace Quen {

// What this library and those below it need from the windows.
class IWindows {
public:
    virtual ~IWindows() = default;

    virtual void OpenUI(UITag, const Varnis::Ref<IArgs>& = nullptr) {}
    // Closes all windows and forgets those that are kept, with their packages.
    virtual void UnCacheAll() {}
    virtual std::optional<UITag> TopWindow() { return std::nullopt; }
    // Whether a window is open above the hub.
    virtual bool IsExistWnd() { return false; }
    // Whether the player is asked where to save an outfit.
    virtual bool IsSavingAvatar() { return false; }
    // Puts the background that belongs to an avatar part behind everything else in a window.
    virtual void SwitchBg(const Kui::Component& /*window*/, std::uint32_t /*avatarId*/) {}

    // Shows a text, or the text for a key, which goes away by itself.
    virtual void Fire(const std::string& /*text*/) {}
    // Without `cancel`, the dialog only has the button that confirms.
    virtual void ShowTipDialog(const std::string& /*title*/, const std::string& /*text*/,
                               std::function<void()> /*ok*/, std::function<void()> /*cancel*/ = nullptr) {}
    virtual Varnis::Task<> ShowLoading() { co_return; }
    virtual void HideLoading() {}
    // In pixels from the bottom left.
    virtual void PlayClickEffect(const Varnis::Geometry::Vector3& /*place*/) {}
};

// What this library and those below it need from battles.
class IBattle {
public:
    virtual ~IBattle() = default;

    virtual bool IsRoundRunning() { return false; }
    virtual Engine::Handle<Engine::Camera> Camera() { return {}; }
};

// What this library and those below it need from the messages between players.
class IMessages {
public:
    virtual ~IMessages() = default;

    virtual void InitSdk() {}
    virtual void Disposed() {}
    // `uuid` is that of the role.
    virtual void Login(const std::string& /*uuid*/) {}

    // The newest messages of all channels together, the oldest one first.
    virtual std::vector<Varnis::Ref<ImChatMessage>> GetAllMessageList() { return {}; }
    // Empty when there is no such channel.
    virtual std::string GetLobbyChannelId() { return {}; }
};

// Gives this library access to the ones above it, which it must not include. Until one of them has set its
// implementation, the calls do nothing. It has to set null again before the implementation is destroyed.
//
//     Upstairs::Instance().Windows().OpenUI(UITag::Login);
class Upstairs : public Singleton<Upstairs> {
public:
    IWindows& Windows() noexcept { return *windows_; }
    IBattle& Battle() noexcept { return *battle_; }
    IMessages& Messages() noexcept { return *messages_; }

    // Null takes the implementation away.
    void Set(IWindows* windows) noexcept { windows_ = windows != nullptr ? windows : &noWindows_; }
    void Set(IBattle* battle) noexcept { battle_ = battle != nullptr ? battle : &noBattle_; }
    void Set(IMessages* messages) noexcept { messages_ = messages != nullptr ? messages : &noMessages_; }

private:
    IWindows noWindows_;
    IBattle noBattle_;
    IMessages noMessages_;
    IWindows* windows_ = &noWindows_;
    IBattle* battle_ = &noBattle_;
    IMessages* messages_ = &noMessages_;
};

}  // namespace Quen

#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/core/ChatMessages.h"
#include "app/core/IArgs.h"
#include "app/core/Singleton.h"
#include "app/core/UITag.h"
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

// What this floor wants of the windows.
class IWindows {
public:
    virtual ~IWindows() = default;

    virtual void OpenUI(UITag, const Varnis::Ref<IArgs>& = nullptr) {}
    // Closes all windows and forgets those that are kept, with their packages.
    virtual void UnCacheAll() {}
    virtual std::optional<UITag> TopWindow() { return std::nullopt; }
    // Whether one is open above the hub.
    virtual bool IsExistWnd() { return false; }
    // Whether it asks where to save an outfit.
    virtual bool IsSavingAvatar() { return false; }
    // Behind everything else in a window: what the row of an avatar names.
    virtual void SwitchBg(const Kui::Component& /*window*/, std::uint32_t /*avatarId*/) {}

    // A text that goes by itself, or its key.
    virtual void Fire(const std::string& /*text*/) {}
    // Without `cancel` it only has the button that confirms.
    virtual void ShowTipDialog(const std::string& /*title*/, const std::string& /*text*/,
                               std::function<void()> /*ok*/, std::function<void()> /*cancel*/ = nullptr) {}
    virtual Varnis::Task<> ShowLoading() { co_return; }
    virtual void HideLoading() {}
    // In pixels from the bottom left.
    virtual void PlayClickEffect(const Varnis::Geometry::Vector3& /*place*/) {}
};

// What it wants of the battle.
class IBattle {
public:
    virtual ~IBattle() = default;

    virtual bool IsRoundRunning() { return false; }
    virtual Engine::Handle<Engine::Camera> Camera() { return {}; }
};

// What it wants of the messages between players.
class IMessages {
public:
    virtual ~IMessages() = default;

    virtual void InitSdk() {}
    virtual void Disposed() {}
    // By the uuid of the role.
    virtual void Login(const std::string& /*uuid*/) {}

    // Of all channels, the oldest one first.
    virtual std::vector<Varnis::Ref<ImChatMessage>> GetAllMessageList() { return {}; }
    // Empty when there is none.
    virtual std::string GetLobbyChannelId() { return {}; }
};

// The floors above, as far as they are there: each answers "nothing" until its owner has put himself in its
// place. He has to take himself away before he ends.
//
//     Upstairs::Instance().Windows().OpenUI(UITag::Login);
class Upstairs : public Singleton<Upstairs> {
public:
    IWindows& Windows() noexcept { return *windows_; }
    IBattle& Battle() noexcept { return *battle_; }
    IMessages& Messages() noexcept { return *messages_; }

    // Null for nobody.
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

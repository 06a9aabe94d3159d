#pragma once

#include "app/core/Singleton.h"
#include "base/events/Event.h"

namespace Quen {

// The mouse belongs to the keys. Components that go by it have a controller with these pages.
enum class Device { Finger, Keys, GamePad };

// What the player holds: the device that he used last. Whatever names a key or a button on the screen asks in
// each frame, and changes as soon as he takes something else.
//
//     view->Controller("device")->Select(static_cast<int>(HeldDevice::Instance().Now()));
class HeldDevice : public Singleton<HeldDevice> {
public:
    Device Now() const noexcept { return device_; }

private:
    void Init() override;

    Device device_ = Device::Keys;
    Varnis::Subscription update_;
};

}  // namespace Quen

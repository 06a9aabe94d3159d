#pragma once

#include "app/core/Singleton.h"
#include "base/events/Event.h"

namespace Quen {

// The mouse counts as Keys. Components that depend on the device have a controller with these pages.
enum class Device { Finger, Keys, GamePad };

// The device that the player used last. Everything that names a key or a button on the screen asks for it in
// each frame, so that it changes at once.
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

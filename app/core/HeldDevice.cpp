#include "app/core/HeldDevice.h"

#include <optional>

#include "platform/engine/Application.h"

namespace Quen {

using Engine::Platform;

namespace {

// The device that an event comes from. Empty for keys that are held or released, and for events without a
// device.
std::optional<Device> DeviceOf(const Window::Event& event) {
    // Smaller motions do not count: a table that shakes moves a mouse by a few pixels, and a released stick
    // does not rest exactly in the middle.
    constexpr float kMouse = 3, kStick = 0.2f;
    const auto* const key = std::get_if<Window::KeyChange>(&event);
    const auto* const mouse = std::get_if<Window::PointerMove>(&event);
    const auto* const stick = std::get_if<Window::StickMove>(&event);
    const auto* const finger = std::get_if<Window::FingerChange>(&event);
    if (key && key->isDown && !key->isRepeat)
        return key->key >= Window::Key::GameSouth ? Device::GamePad : Device::Keys;
    if (mouse && mouse->moved.Length() > kMouse) return Device::Keys;
    if (stick && stick->position.Length() > kStick) return Device::GamePad;
    if (finger && finger->phase <= Window::FingerPhase::Moved) return Device::Finger;
    return {};
}

}  // namespace

void HeldDevice::Init() {
    Engine::Application& application = Engine::Application::Current();
    const Platform platform = application.Platform();
    if (platform == Platform::IPhone || platform == Platform::Android) device_ = Device::Finger;
    update_ = application.Loop().On(Engine::Phase::Input, [this] {
        for (const Window::Event& event : Engine::Application::Current().Input().Arrived())
            device_ = DeviceOf(event).value_or(device_);
    });
}

}  // namespace Quen

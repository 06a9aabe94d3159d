#include <chrono>
#include <functional>
#include <gtest/gtest.h>

#include "app/core/HeldDevice.h"
#include "platform/engine/Application.h"
#include "platform/window/ScriptedWindow.h"

namespace Quen {
namespace {

using Window::Key;

TEST(HeldDevice, IsTheOneThatWasUsedLast) {
    const auto window = std::make_shared<Window::ScriptedWindow>();
    Engine::Application application({.window = window});
    const HeldDevice& held = HeldDevice::Instance();
    EXPECT_EQ(held.Now(), Device::Keys);
    const struct {
        const char* What;
        std::function<void()> Act;
        Device Then;
    } cases[] = {
        {"a finger",
         [&] {
             window->Touch({10, 10}, Window::FingerPhase::Began);
         },
         Device::Finger},
        {"a table that shakes",
         [&] {
             window->Arrive(Window::PointerMove{{1, 0}, {1, 0}});
         },
         Device::Finger},
        {"the mouse",
         [&] {
             window->MovePointer({200, 100});
         },
         Device::Keys},
        {"a stick at rest",
         [&] {
             window->Arrive(Window::StickMove{Window::Stick::Left, {0.1f, 0}});
         },
         Device::Keys},
        {"a stick",
         [&] {
             window->Arrive(Window::StickMove{Window::Stick::Right, {0, 1}});
         },
         Device::GamePad},
        {"a finger that goes",
         [&] {
             window->Touch({10, 10}, Window::FingerPhase::Ended);
         },
         Device::GamePad},
        {"a key", [&] { window->Press(Key::W); }, Device::Keys},
        {"a button", [&] { window->Press(Key::GameSouth); }, Device::GamePad},
        {"a key that types on",
         [&] { window->Arrive(Window::KeyChange{.key = Key::W, .isDown = true, .isRepeat = true}); },
         Device::GamePad},
        {"a key that is let go", [&] { window->Release(Key::W); }, Device::GamePad},
    };
    for (const auto& one : cases) {
        one.Act();
        application.Loop().Step(std::chrono::milliseconds(16));
        EXPECT_EQ(held.Now(), one.Then) << one.What;
    }
}

TEST(HeldDevice, APhoneBeginsWithAFinger) {
    const Engine::Application application({.platform = Engine::Platform::Android});
    EXPECT_EQ(HeldDevice::Instance().Now(), Device::Finger);
}

}  // namespace
}  // namespace Quen

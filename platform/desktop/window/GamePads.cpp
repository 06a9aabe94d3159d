/*
 * Keeps the connected game pads open and turns their events into key changes and stick moves. Read
 * adds or drops pads as they come and go, translates buttons by their number, and passes axes to
 * ReadAxis. The state kept for each pad is needed because SDL reports one axis at a time, while a
 * stick move carries both coordinates and a trigger counts only when it changes between up and
 * down.
 */
#include "platform/desktop/window/GamePads.h"

#include <algorithm>

namespace Desktop {

using Window::Key;

namespace {

// Both list the buttons of a game pad in the same order.
static_assert(static_cast<int>(Key::GameRight) - static_cast<int>(Key::GameSouth) ==
              SDL_CONTROLLER_BUTTON_DPAD_RIGHT - SDL_CONTROLLER_BUTTON_A);

// A trigger counts as pressed from its middle on.
constexpr int kTriggerPressed = SDL_JOYSTICK_AXIS_MAX / 2;

}  // namespace

GamePads::GamePads() {
    for (int device = 0; device < SDL_NumJoysticks(); ++device) Open(device);
}

void GamePads::Open(int device) {
    if (!SDL_IsGameController(device)) return;
    // SDL counts how often a pad is opened. If this one is known already, the destructor of `pad`
    // gives back only the new opening, and the entry in pads_ stays valid.
    Pad pad{{SDL_GameControllerOpen(device), &SDL_GameControllerClose}, {}};
    // A pad that was there at the start is reported once more; it is the same object then.
    if (pad.Device && std::ranges::find(pads_, pad.Device, &Pad::Device) == pads_.end())
        pads_.push_back(std::move(pad));
}

void GamePads::Read(const SDL_Event& event, std::vector<Window::Event>& arrived) {
    switch (event.type) {
        case SDL_CONTROLLERDEVICEADDED:
            // Here `which` is an index of a device, as Open expects; in events of buttons and axes
            // it is an instance ID.
            Open(event.cdevice.which);
            break;
        case SDL_CONTROLLERDEVICEREMOVED:
            // Events for the release of all its buttons came before this one.
            std::erase_if(pads_,
                          [](const Pad& pad) { return !SDL_GameControllerGetAttached(pad.Device.get()); });
            break;
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            // Buttons that SDL numbers after the directional pad have no Key and are dropped.
            if (event.cbutton.button <= SDL_CONTROLLER_BUTTON_DPAD_RIGHT) {
                const int key = static_cast<int>(Key::GameSouth) + event.cbutton.button;
                arrived.push_back(Window::KeyChange{.key = static_cast<Key>(key),
                                                    .isDown = event.cbutton.state == SDL_PRESSED});
            }
            break;
        case SDL_CONTROLLERAXISMOTION:
            ReadAxis(event.caxis, arrived);
            break;
        default:
            break;
    }
}

void GamePads::ReadAxis(const SDL_ControllerAxisEvent& axis, std::vector<Window::Event>& arrived) {
    const SDL_GameController* const device = SDL_GameControllerFromInstanceID(axis.which);
    const auto pad = std::ranges::find(pads_, device, [](const Pad& one) { return one.Device.get(); });
    // An unknown ID gives a null device, which pads_ never holds, so that ends here, too.
    if (pad == pads_.end()) return;
    if (axis.axis >= SDL_CONTROLLER_AXIS_TRIGGERLEFT) {
        const int side = axis.axis - SDL_CONTROLLER_AXIS_TRIGGERLEFT;
        const bool isDown = axis.value > kTriggerPressed;
        // Values of 16000, 17000 and 20000 give a single press, at 17000.
        if (side > 1 || isDown == pad->Triggers[side]) return;
        pad->Triggers[side] = isDown;
        arrived.push_back(Window::KeyChange{.key = side == 0 ? Key::GameLeftTrigger : Key::GameRightTrigger,
                                            .isDown = isDown});
        return;
    }
    const int side = axis.axis / 2;
    // The axis reaches from -32768 to 32767, so its lowest value would come out slightly below -1.
    const float value = std::max(static_cast<float>(axis.value) / SDL_JOYSTICK_AXIS_MAX, -1.0f);
    if (axis.axis % 2 == 0) {
        pad->Sticks[side].X = value;
    } else {
        // SDL counts down as positive, the game up.
        pad->Sticks[side].Y = 0 - value;
    }
    // A pad at rest thus does not cancel a stick held on another.
    const auto away = [&](const Pad& one) { return one.Sticks[side].Length(); };
    arrived.push_back(Window::StickMove{.stick = side == 0 ? Window::Stick::Left : Window::Stick::Right,
                                        .position = std::ranges::max_element(pads_, {}, away)->Sticks[side]});
}

}  // namespace Desktop

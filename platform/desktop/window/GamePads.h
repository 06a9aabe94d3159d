#pragma once

#include <SDL2/SDL_events.h>
#include <SDL2/SDL_gamecontroller.h>
#include <array>
#include <memory>
#include <vector>

#include "platform/window/Event.h"

namespace Desktop {

// All game pads of this machine, as if they were one. Of their sticks, the one farthest from its middle
// counts.
class GamePads {
public:
    // Opens the game pads that are connected now. Later ones are opened by events.
    GamePads();

    // Converts an event of a game pad, and adds it to `arrived`. Ignores others.
    void Read(const SDL_Event& event, std::vector<Window::Event>& arrived);

private:
    struct Pad {
        std::unique_ptr<SDL_GameController, decltype(&SDL_GameControllerClose)> Device;
        std::array<Varnis::Geometry::Vector2, 2> Sticks;
        std::array<bool, 2> Triggers = {};
    };

    void Open(int device);
    void ReadAxis(const SDL_ControllerAxisEvent& axis, std::vector<Window::Event>& arrived);

    std::vector<Pad> pads_;
};

}  // namespace Desktop

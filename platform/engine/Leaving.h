#pragma once

#include <functional>

namespace Engine {

// Call it when the player closes the window or presses the game's button for leaving. It calls the farewell,
// if one is set, and quits the application otherwise. Main thread only.
void Leave();
// Sets a function that Leave calls in place of Application::Quit, for instance to ask the player first.
void SetFarewell(std::function<void()> farewell);

}  // namespace Engine

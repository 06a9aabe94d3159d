#pragma once

#include <functional>

namespace Engine {

// What the player does by closing the window, and by the game's own button for it. The application quits,
// unless somebody has something to say before. Main thread only.
void Leave();
// Until the application ends, `farewell` has the place of Quit.
void SetFarewell(std::function<void()> farewell);

}  // namespace Engine

#pragma once

#include <SDL2/SDL_events.h>
#include <vector>

#include "platform/desktop/window/PictureFit.h"
#include "platform/window/Event.h"

namespace Desktop {

// Adds to `arrived` what an event of keyboard, mouse, fingers or typed text says, if anything.
void ReadEvent(const SDL_Event& event, const PictureFit& fit, std::vector<Window::Event>& arrived);

// Where the mouse rests. It has another place in a picture of another size.
Window::PointerMove RestingPointer(const PictureFit& fit);

}  // namespace Desktop

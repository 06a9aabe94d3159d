#pragma once

#include <SDL2/SDL_events.h>
#include <vector>

#include "platform/desktop/window/PictureFit.h"
#include "platform/window/Event.h"

namespace Desktop {

// Converts an event of the keyboard, the mouse, a finger or typed text, and adds it to `arrived`. Ignores
// others.
void ReadEvent(const SDL_Event& event, const PictureFit& fit, std::vector<Window::Event>& arrived);

// The place of a key of the keyboard.
SDL_Scancode CodeOf(Window::Key key);

// The place of the mouse. It changes without a move when the picture gets another size.
Window::PointerMove RestingPointer(const PictureFit& fit);

}  // namespace Desktop

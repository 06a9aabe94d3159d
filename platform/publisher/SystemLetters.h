#pragma once

#include <functional>
#include <memory>

#include "platform/engine/JavaSide.h"
#include "platform/fonts/Font.h"

namespace Publisher {

// Gives the font of the phone, when a text is first measured.
using FontSource = std::function<std::shared_ptr<Fonts::Font>()>;

// Plays the class that writes with the font of the phone, a line at a time. It knows one face in one style.
// A text that is higher or wider than the expected size is cut off there. Rows of pixels lie from the bottom
// up. Without a font, every text fails. Main thread only.
std::shared_ptr<Engine::IJavaClass> PlaySystemLetters(FontSource source);

}  // namespace Publisher

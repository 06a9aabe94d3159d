#pragma once

#include <memory>

#include "platform/engine/JavaSide.h"
#include "platform/publisher/LetterPictures.h"

namespace Publisher {

// Plays the class that writes with the font of the phone, a line at a time. It knows one face in one style.
// A text that is higher or wider than the expected size is cut off there. Rows of pixels lie from the bottom
// up. Without a font, every text fails. Main thread only.
std::shared_ptr<Engine::IJavaClass> PlaySystemLetters(FontSource source);

}  // namespace Publisher

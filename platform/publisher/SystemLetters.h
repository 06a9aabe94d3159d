#pragma once

#include <memory>

#include "platform/engine/JavaSide.h"
#include "platform/publisher/LetterPictures.h"

namespace Publisher {

// Stands for the Java class that draws a line of text in the font of the phone. It knows one face. A text
// that is higher or wider than the expected size is cut off there. Rows of pixels lie from the bottom up.
// Without a font, every text fails. Main thread only.
std::shared_ptr<Engine::IJavaClass> PlaySystemLetters(FontSource source);

}  // namespace Publisher

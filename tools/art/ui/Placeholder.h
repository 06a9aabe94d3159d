#pragma once

#include <memory>
#include <string>

#include "platform/engine/assets/Texture.h"
#include "platform/fonts/Font.h"
#include "tools/art/Palette.h"

namespace Art {

// Stands for a picture that nobody has drawn yet: a card with its name, `side` pixels wide and high.
std::shared_ptr<Engine::Texture> DrawPlaceholder(Fonts::Font& font, const Palette& palette,
                                                 const std::string& name, int side);

}  // namespace Art

#pragma once

#include <optional>

#include "framework/core/base/Text.h"

namespace Quen {

// The number by which battles know a player, out of the text in his role. Nothing for what is no number:
// roles come from others.
std::optional<int> ToDigitId(const Varnis::Text& text);
// That of the player at this client; 0 when he has none.
int OwnDigitId();

}  // namespace Quen

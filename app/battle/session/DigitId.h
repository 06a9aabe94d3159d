#pragma once

#include <optional>

#include "framework/core/base/Text.h"

namespace Quen {

// The user id of a player in battles, from the text in his role. Empty when the text is no number: roles of
// other players come from outside.
std::optional<int> ToDigitId(const Varnis::Text& text);
// The user id of this client's player; 0 when it has none.
int OwnDigitId();

}  // namespace Quen

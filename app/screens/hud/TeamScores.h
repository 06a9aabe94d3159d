#pragma once

#include <array>
#include <optional>

#include "framework/uikit/nodes/Component.h"

namespace Quen {

// What the two teams of a ball game have scored, blue first. Empty in all other races.
std::optional<std::array<int, 2>> TeamScores();
// Shows it in the part "score" of a message, and which team is the player's own. The last goal ends the race,
// and the controls with their score are gone before one has seen it.
void ShowFinalScore(const Kui::Component& message);

}  // namespace Quen

#pragma once

// The windows that follow a match.
namespace Quen {

// Leaves a match before its end.
void LeaveBattle();
// Opens the results of the match. Each window of them leads to the next one.
void OpenResults();
// Opens the window in which the player had started to look for the match.
void OpenSelection();
void OpenTeamRoom();

}  // namespace Quen

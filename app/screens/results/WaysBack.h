#pragma once

// Where a match leads when it ends, whoever ends it.
namespace Quen {

// The player goes before the match is over.
void LeaveBattle();
// What it has brought him, window after window.
void OpenResults();
// Where he began to look for it.
void OpenSelection();
void OpenTeamRoom();

}  // namespace Quen

#pragma once

namespace Quen {

// The player goes before the match is over. What it has brought him shows next.
void LeaveBattle();

}  // namespace Quen

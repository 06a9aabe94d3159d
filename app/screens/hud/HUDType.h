#pragma once

namespace Quen {

// What the hub shows: the lobby, or a moment of a race.
enum class HUDType {
    Main = 0,
    Other = 1,
    None = 2,
    Gameoperate = 3,
    GameStart = 4,
    GameCountDown = 5,
    GameWeedOut = 6,
    GameWeedOutTransition = 7,
    GameRoundOver = 8,
    GameSuccess = 9,
    DressUp = 10,
    GameWatch = 11
};

}  // namespace Quen

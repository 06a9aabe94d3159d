#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/game/HomeServer.h"
#include "app/play/MatchScene.h"
#include "framework/core/base/Exceptions.h"

namespace Play {

// What the player has typed behind ./play.
struct Options {
    std::vector<std::string> Arguments;
    std::string Language;                                        // empty for the one of the last start
    std::string Address = Quen::HomeServer::Settings().Address;  // of the lobby on this machine
    std::string Server;        // the lobby of another player, in the place of one on this machine
    bool MeetsOthers = false;  // on other machines, so the game needs a display
    bool WantsMatch = false;   // plays a match of bots instead of the game
    MatchOptions Match;
};

// All words and options.
extern const std::string_view Usage;

// Something was typed that does not exist, or does not fit the rest. Whoever shows the message shows Usage,
// too.
DEFINE_EXCEPTION(UsageException, Varnis::ArgumentException, "");

// Raises UsageException, or an error that says what is wrong with an address or a file.
Options ReadOptions(const std::vector<std::string>& arguments);

}  // namespace Play

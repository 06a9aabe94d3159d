#include "app/play/Options.h"

#include "app/game/Languages.h"
#include "app/game/LobbyAddress.h"
#include "framework/core/util/NumberText.h"
#include "simulation/headless/ReplayFile.h"

namespace Play {

const std::string_view Usage =
    R"(play [LANGUAGE]                starts the game

  LANGUAGE            en or zh_cn (default: as last time, or as this machine)
  --address ADDRESS   opens the lobby to others on the network; 0.0.0.0 finds this machine's
  --server HOST:PORT  joins somebody else's lobby

play [LANGUAGE] OPTION...      lets bots play a match of three rounds, as it does without a display

  --seed NUMBER    which match to play (default: 1)
  --speed NUMBER   speed: 2 is twice real time, 0 as fast as possible (default: 1 in a window, 8 in a terminal,
                   0 elsewhere)
  --replay FILE    replays a recorded match, and checks that it ends the same
)";

Options ReadOptions(const std::vector<std::string>& arguments) {
    Options options;
    options.Arguments = arguments;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& option = arguments[i];
        if (!option.starts_with("-")) {
            if (!Quen::Languages::IsKnown(option))
                throw UsageException("\"" + option + "\" is neither a language (en or zh_cn) nor an option");
            options.Language = option;
            continue;
        }
        const bool isOfGame = option == "--address" || option == "--server";
        if (!isOfGame && option != "--seed" && option != "--speed" && option != "--replay")
            throw UsageException("there is no option " + option);
        if (++i == arguments.size()) throw UsageException(option + " needs a value");
        if (isOfGame) {
            options.MeetsOthers = true;
            if (option == "--address")
                options.Address = Quen::LobbyAddress::OfHost(arguments[i]);
            else
                options.Server = Quen::LobbyAddress::OfGuest(arguments[i]);
            continue;
        }
        options.WantsMatch = true;
        if (option == "--replay") {
            options.Match.Replay =
                std::make_shared<std::vector<std::uint8_t>>(Simulation::LoadReplay(arguments[i]));
            continue;
        }
        int& number = option == "--seed" ? options.Match.Seed : options.Match.Speed.emplace();
        if (!Varnis::TryParseNumber(arguments[i], number) || number < 0)
            throw UsageException("\"" + arguments[i] + "\" is not a number (0 or more)");
    }
    if (options.MeetsOthers && options.WantsMatch)
        throw UsageException("only bots play that match: it goes neither with --address nor with --server");
    if (!options.Server.empty() && options.Address != Options().Address)
        throw UsageException("--address opens your own lobby, and --server joins another one");
    return options;
}

}  // namespace Play

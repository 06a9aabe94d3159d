#include <fstream>
#include <iostream>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/session/MatchManager.h"
#include "app/headless/MatchClient.h"
#include "framework/core/util/Clock.h"
#include "framework/core/util/Help.h"
#include "framework/core/util/NumberText.h"
#include "framework/rooms/sockets/SocketNetwork.h"
#include "simulation/headless/MatchDriver.h"

using namespace std::chrono_literals;

namespace {

constexpr std::string_view Usage =
    R"(matchclient [OPTION...] ACCOUNT    logs in, looks for a match, and plays it to its end without a screen

  --address ADDRESS    its own server is at this address of the machine, so that others in the network reach it;
                       otherwise only this machine does
  --server HOST:PORT   goes to a server that somebody else has started
  --speed NUMBER       all clocks go so many times faster; only with a server of its own, and alone
  --checksums FILE     gets a line for each tick: its number, and the checksum of the frame behind it
  --log                prints what the client logs
)";

struct UsageError {
    std::string Text;
};

struct Options {
    std::string Account;
    std::string Address = "127.0.0.1";
    std::string Server;
    int Speed = 1;
    std::string Checksums;
    bool PrintsLog = false;
};

Options ReadOptions(const std::vector<std::string>& arguments) {
    Options options;
    auto next = arguments.begin();
    const auto text = [&] {
        if (next == arguments.end()) throw UsageError{arguments.back() + " needs a value"};
        return *next++;
    };
    const std::map<std::string_view, std::function<void()>> known = {
        {"--address", [&] { options.Address = text(); }},
        {"--server", [&] { options.Server = text(); }},
        {"--speed",
         [&] {
             if (!Varnis::TryParseNumber(text(), options.Speed) || options.Speed < 1)
                 throw UsageError{"the speed is a number from 1 on"};
         }},
        {"--checksums", [&] { options.Checksums = text(); }},
        {"--log", [&] { options.PrintsLog = true; }},
    };
    while (next != arguments.end()) {
        const std::string word = *next++;
        if (const auto option = known.find(word); option != known.end())
            option->second();
        else if (word.starts_with("-") || !options.Account.empty())
            throw UsageError{"there is no option " + word};
        else
            options.Account = word;
    }
    if (options.Account.empty()) throw UsageError{"who plays?"};
    if (options.Speed > 1 && !options.Server.empty()) throw UsageError{"the other server has its own speed"};
    return options;
}

void Say(const std::string& line) {
    std::cout << line << std::endl;
}

// Prints a line for each change in a match.
class Reporter {
public:
    void Look(const Simulation::Frame& frame) {
        const int round = frame.RuntimeConfig().RoundCount;
        const bool isPlayed = frame.Global().State == Simulation::EGameplayState::InProgress;
        if (isPlayed == wasPlayed_) return;
        wasPlayed_ = isPlayed;
        if (isPlayed) return Say("round " + std::to_string(round + 1) + " has begun");
        std::string best;
        for (const int user : Simulation::MatchDriver::Ranking(frame)) best += " " + std::to_string(user);
        Say("round " + std::to_string(round + 1) + " is over; the best first:" + best);
    }

private:
    bool wasPlayed_ = false;
};

void Play(const Options& options) {
    const auto now = [&] { return std::chrono::steady_clock::now().time_since_epoch() * options.Speed; };
    Varnis::Rooms::SocketNetwork network(options.Speed);

    const std::filesystem::path folder = "build/matchclient/" + options.Account;
    Quen::Game::Settings settings{
        .Machine = {.persistentData = std::filesystem::absolute(folder / "phone"),
                    .show = [](const std::string&) {}},
        .Lobby = {.Folder = folder,
                  .StandsAt = options.Speed > 1 ? Varnis::DateTime::UtcNow() : Varnis::DateTime(),
                  .Address = options.Address,
                  .BattleSpeed = options.Speed},
        .Server = options.Server};
    if (!options.PrintsLog) settings.Machine.log = [](Engine::LogLevel, const std::string&) {};
    Quen::Game game(settings);
    const bool isHost = options.Server.empty();
    if (isHost) Say("the server is at " + game.Lobby().Server().Info()->address.Str());

    std::ofstream checksums(options.Checksums);
    Quen::MatchClient client(game, options.Account);
    Quen::MatchManager::Instance().Room.Network = &network;
    Fight::BattleRuns::Instance().Runners().Callbacks().TickVerified.Add([&](const Lockstep::Game& game) {
        checksums << game.VerifiedFrame()->Number() << ' ' << game.VerifiedFrame()->Checksum() << '\n';
    });
    client.LookForMatch();
    Reporter reporter;
    for (auto last = now(); !client.IsOver();) {
        std::this_thread::sleep_for(16ms / options.Speed);
        const auto passed = now() - std::exchange(last, now());
        client.Step(passed);
        if (isHost && options.Speed > 1)
            game.Lobby().Server().Advance(
                Varnis::TimeSpan::FromSeconds(std::chrono::duration<double>(passed).count()));
        if (client.VerifiedFrame()) reporter.Look(*client.VerifiedFrame());
    }
    Say("the match is over");
}

}  // namespace

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    const std::vector<std::string> words(arguments + 1, arguments + count);
    try {
        Play(ReadOptions(words));
        return 0;
    } catch (const UsageError& error) {
        std::cerr << "matchclient: " << error.Text << "\n\n" << Usage;
    } catch (const std::exception& error) {
        std::cerr << "matchclient: " << error.what() << "\n";
    }
    return 1;
}

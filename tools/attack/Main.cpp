#include <algorithm>
#include <future>
#include <iostream>
#include <string_view>
#include <thread>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/rooms/sockets/SocketNetwork.h"
#include "gate/attacks/Attacks.h"
#include "gate/attacks/Stranger.h"
#include "gate/attacks/Witness.h"
#include "tools/attack/ServerMemory.h"

using namespace Varnis;
using namespace Gate::Attacks;

namespace {

constexpr std::string_view kUsual = "127.0.0.1:9200";

void ShowUsage() {
    std::cout
        << "attack NAME SECONDS [HOST:PORT]    for so long, against a lobby on this machine; without its "
           "gate,\n                                   that of ./play: "
        << kUsual << "\n\n";
    for (const Attack& attack : AllAttacks())
        std::cout << "    " << attack.Name << std::string(12 - attack.Name.size(), ' ') << attack.What
                  << "\n";
}

double Milliseconds(std::chrono::nanoseconds time) {
    return std::chrono::duration<double, std::milli>(time).count();
}

void Tell(std::string_view who, const Witness::Report& report) {
    std::cout << who << " waited usually " << Milliseconds(report.Usual) << " ms for an answer, and at most "
              << Milliseconds(report.Longest) << " ms"
              << (report.Failure.empty() ? "" : "; then he was alone: " + report.Failure) << "\n";
}

// The lobby should need less a minute after any attack.
constexpr std::int64_t kMegabyte = 1 << 20;
constexpr std::int64_t kUsualMemory = 100 * kMegabyte;

void TellWhatStays(const Target& target) {
    int seconds = 0;
    for (; seconds < 60 && MemoryOfServer(target.GatePort()) >= kUsualMemory; ++seconds)
        std::this_thread::sleep_for(std::chrono::seconds(1));
    std::cout << Format("{0} seconds later it has {1} MB\n", seconds,
                        MemoryOfServer(target.GatePort()) / kMegabyte);
}

// Runs the attack beside honest players, who report what they notice of it.
void Play(const Attack& attack, int seconds, const Target& target) {
    Witness inLobby(AskLobby(target));
    Witness atRooms(AskRooms(target, PortOfRooms(target)));
    Witness atGate(LogIn(target));
    Witness inQueue(EnterRace(target));
    const std::int64_t before = MemoryOfServer(target.GatePort());
    Outcome outcome;
    auto attacking =
        std::async(std::launch::async, [&] { attack.Play(target, std::chrono::seconds(seconds), outcome); });
    std::int64_t most = before;
    while (attacking.wait_for(std::chrono::milliseconds(100)) != std::future_status::ready)
        most = std::max(most, MemoryOfServer(target.GatePort()));
    attacking.get();

    std::cout << Format("{0} tries, {1} of them believed; thrown out {2} times", outcome.Tries,
                        outcome.Believed, outcome.TimesThrownOut)
              << (outcome.LastReason.empty() ? "" : ", the last time: " + outcome.LastReason) << "\n";
    Tell("a player in the lobby", inLobby.Leave());
    Tell("somebody at the rooms", atRooms.Leave());
    Tell("a player who logged in", atGate.Leave());
    Tell("a player who looked for a race", inQueue.Leave());
    std::cout << Format("the server had {0} MB before, and at most {1} MB more\n", before / kMegabyte,
                        (most - before) / kMegabyte);
    TellWhatStays(target);
}

}  // namespace

int main(int count, char** arguments) {
    const Attack* const attack = count >= 3 ? FindAttack(arguments[1]) : nullptr;
    int seconds = 0;
    if (attack == nullptr || !TryParseNumber(arguments[2], seconds) || seconds < 1) {
        ShowUsage();
        return count > 1 && std::string_view(arguments[1]) != "--help" ? 2 : 0;
    }
    try {
        Log::LoggerFactory::Silence();
        Play(*attack, seconds,
             Target(count > 3 ? arguments[3] : std::string(kUsual), Rooms::SocketNetwork::Instance()));
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "attack: " << error.what() << "\n";
        return 1;
    }
}

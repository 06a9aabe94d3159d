#pragma once

#include <gtest/gtest.h>
#include <iostream>
#include <list>
#include <map>
#include <memory>
#include <sstream>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "app/game/HomeServer.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/net/BadWay.h"
#include "gate/households/Household.h"
#include "gate/server/Courses.h"
#include "gate/server/Lobby.h"
#include "tests/app/headless/ClientProcess.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/tables/sheets/Changed.h"

namespace Quen {

// Clients that play at the same time, each in a process of its own, beside a server in this process. They
// reach it like players in a network, by another address than 127.0.0.1.
class Together {
public:
    static constexpr int Speed = 30;

    // Runs until all clients are done. `play` is what each client does, and `lead` what happens in this
    // process meanwhile. When a name comes a second time, that client starts once the former one with this
    // name has ended.
    void Play(
        const std::vector<std::string>& names, const std::function<void(ClientProcess&)>& play,
        const std::function<void(Gate::Server::LobbyServer&)>& lead = [](auto&) {}) {
        const int server = static_cast<int>(names.size());
        Facts.HasServer = false;
        // What the former server has left in the clock would hold it back.
        clock_.LeaveAll();
        for (auto& hasEnded : Facts.Ended) hasEnded = false;
        std::map<pid_t, int> clients;
        for (int number = 0; number < server; ++number) clients.emplace(Start(number, names, play), number);

        Engine::Application application({.log = [](Engine::LogLevel, const std::string&) {}});
        std::list<Changed<Varnis::Ref<Varnis::Array<std::int32_t>>>> courses;
        HomeServer home({.Folder = Folder / "server",
                         .KeepsPlayers = KeepsPlayers,
                         .StandsAt = Gate::Server::kUsualEvening,
                         .Address = kServer,
                         .BattleSpeed = Speed / 3,
                         .BattleClock = [&] { return clock_.Look(server); },
                         // A client that waits for a slower one sends nothing meanwhile.
                         .Silence = std::chrono::hours(1)});
        // The courses load here, since the first match would otherwise wait for them while the time of the
        // clients goes on.
        home.Server().WithPlayers([](const Gate::Server::Players& players) {
            players.Lobby().Get<Gate::Server::Courses>().All().wait();
        });
        if (RacesShortly)
            home.Server().WithPlayers([&](const Gate::Server::Players& players) {
                constexpr std::int32_t kRaces = 1;
                for (const auto& kind : players.Lobby().Tables().TeamTemplate.Values())
                    if (kind->MatchInfo == kRaces)
                        courses.emplace_back(kind->FixedMap, Varnis::ArrayOf(std::vector{ShortCourse}));
            });
        std::vector<std::vector<std::unique_ptr<Varnis::Net::BadWay>>> ways;
        if (HasWays) {
            for (int number = 0; number < server; ++number) {
                auto& own = ways.emplace_back();
                for (const std::uint16_t port :
                     {home.Server().GatePort(), home.Server().GamePort(), home.Server().BattlePort()})
                    own.push_back(std::make_unique<Varnis::Net::BadWay>(AddressOf(number), kServer, port));
            }
            Cut = [&ways](int number, bool isCut) {
                for (const auto& way : ways[static_cast<std::size_t>(number)]) way->Cut(isCut);
            };
        }
        Board::Write(Facts.Server, home.Server().Info()->address.View());
        Facts.HasServer = true;
        while (!clients.empty()) {
            if (clock_.Update())
                home.Server().Advance(Varnis::TimeSpan::FromMilliseconds(SharedClock::Step.count()));
            lead(home.Server());
            int status = 0;
            const pid_t ended = waitpid(-1, &status, WNOHANG);
            if (ended > 0) {
                const int number = clients[ended];
                const std::string& name = names[static_cast<std::size_t>(number)];
                if (Facts.Killed[static_cast<std::size_t>(number)])
                    clock_.Leave(number);
                else
                    ASSERT_EQ(status, 0) << name << "\n" << Folder.Read(name + ".log");
                clients.erase(ended);
                Facts.Ended[static_cast<std::size_t>(number)] = true;
            }
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    }

    // All races are of one short round. Ball games stay as they are.
    bool RacesShortly = false;
    std::int32_t ShortCourse = 1003;
    // Each client has a way of its own to the server, which `lead` can cut by `Cut`, with the client's
    // number. What a client does after some time without an answer then follows the shared clock, too.
    bool HasWays = false;
    std::function<void(int number, bool isCut)> Cut;

    // Lines of "tick checksum", as a client has written them.
    std::map<int, std::string> ReadChecksums(const std::string& name) const {
        std::map<int, std::string> checksums;
        std::istringstream lines(Folder.Read(name + ".checksums"));
        int tick = 0;
        for (std::string checksum; lines >> tick >> checksum;) {
            const auto [known, isNew] = checksums.emplace(tick, checksum);
            EXPECT_EQ(known->second, checksum) << name << " has two of tick " << tick;
        }
        return checksums;
    }
    // Expects the same checksums in all ticks that both have computed, and returns the number of these ticks.
    std::size_t CompareChecksums(const std::string& one, const std::string& other) const {
        const auto known = ReadChecksums(one);
        std::size_t compared = 0;
        for (const auto& [tick, checksum] : ReadChecksums(other)) {
            const auto same = known.find(tick);
            if (same == known.end()) continue;
            ++compared;
            EXPECT_EQ(checksum, same->second)
                << one << " and " << other << " differ from tick " << tick << " on";
            if (checksum != same->second) break;
        }
        return compared;
    }
    // Expects that both have seen this many rounds, with the same rankings, and somebody in each.
    void ExpectSameRankings(const std::string& one, const std::string& other, int rounds) const {
        const std::string rankings = Folder.Read(one + ".rankings");
        std::istringstream lines(rankings);
        int ranked = 0;
        for (std::string line; std::getline(lines, line);) ranked += !line.empty();
        EXPECT_EQ(ranked, rounds) << one;
        EXPECT_EQ(Folder.Read(other + ".rankings"), rankings);
    }
    // Expects that each of them has run, and has seen the others run.
    void ExpectAllRan(const std::vector<std::string>& names) const {
        for (const std::string& name : names) {
            const std::string runners = Folder.Read(name + ".runners");
            for (const std::string& other : names)
                EXPECT_NE(runners.find(other), std::string::npos) << name << " saw only " << runners;
        }
    }
    // The clock for processes that are no clients.
    const SharedClock& Clock() const noexcept { return clock_; }

    // Set it for a second Play with the same players, whose server starts anew.
    bool KeepsPlayers = false;
    const TempFolder Folder;
    Board& Facts = *new (SharedClock::SharedMemory(sizeof(Board))) Board;

private:
    static constexpr const char* kServer = "127.0.0.2";
    static std::string AddressOf(int number) { return "127.0.1." + std::to_string(number + 1); }

    // "host:port" of the gate, as this client reaches it.
    std::string GateOf(int number) {
        const std::string gate = Facts.Server.data();
        return HasWays ? AddressOf(number) + gate.substr(gate.find(':')) : gate;
    }

    pid_t Start(int number, const std::vector<std::string>& names,
                const std::function<void(ClientProcess&)>& play) {
        const std::string& name = names[static_cast<std::size_t>(number)];
        const auto former = std::find(names.rend() - number, names.rend(), name);
        const bool isAgain = former != names.rend();
        isAgain ? clock_.Leave(number) : void(clock_.Look(number));
        const pid_t child = fork();
        if (child != 0) return child;
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        const auto hasLeft = [&] {
            return Facts.Ended[static_cast<std::size_t>(names.rend() - former - 1)].load();
        };
        while (!Facts.HasServer || (isAgain && !hasLeft()))
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        clock_.Look(number);
        try {
            if (HasWays) clock_.KeepTicks();
            ClientProcess process(clock_, Facts, number, name, Folder.Path().string(), GateOf(number));
            play(process);
        } catch (const std::exception& error) {
            // Only the parent process goes on with the tests.
            std::cerr << name << " gives up: " << error.what() << std::endl;
            _exit(1);
        }
        clock_.Leave(number);
        _exit(0);
    }

    SharedClock clock_{Speed};
};

}  // namespace Quen

#pragma once

#include <gtest/gtest.h>
#include <map>
#include <random>

#include "framework/rooms/client/RoomClient.h"
#include "platform/lockstep/run/Runner.h"
#include "tests/platform/lockstep/TestGame.h"

namespace Varnis::Rooms::Testing {

// The checksum of each tick that a client has verified. Compare fails the test if two clients differ.
struct Ledger {
    std::map<int, std::uint64_t> Checksums;
    int Compared = 0;

    void Compare(const std::string& client, const Lockstep::FrameBase& frame) {
        const auto [known, isNew] = Checksums.emplace(frame.Number(), frame.Checksum());
        EXPECT_EQ(known->second, frame.Checksum()) << client << " in tick " << frame.Number();
        Compared += !isNew;
    }
};

// A client that enters a room, and gives random input as soon as a match has begun.
class RoomPlayer {
public:
    RoomPlayer(Network& network, std::string name, Ledger& ledger)
        : Name(std::move(name)),
          Client(network),
          ledger_(ledger),
          random_(static_cast<unsigned>(Name.back())) {
        auto simulation = std::make_shared<Lockstep::SimulationConfig>();
        simulation->Guid = Lockstep::SimulationConfig::Default;
        simulation->EntityCapacity = 50;
        assets_.Add(simulation);
        Runs.Callbacks().GameStarted.Add([this](auto& game) {
            Game = &game;
            ++Starts;
        });
        Runs.Callbacks().GameDestroyed.Add([this](auto&) { Game = nullptr; });
        Runs.Callbacks().PollInput.Add([this](Lockstep::InputPoll& poll) {
            if (random_() % 4 == 0)
                poll.Set(Lockstep::Testing::Input{Lockstep::Fixed(static_cast<int>(random_() % 9)),
                                                  random_() % 3 == 0, 0});
        });
        Client.OnDisconnected = [this](std::string_view reason) { Ends.emplace_back(reason); };
        Client.OnRequestFailed = [this](RoomError error) { Errors.push_back(error); };
    }

    bool Connect(std::uint16_t port = 1, std::function<void()> connected = nullptr) {
        return Client.Connect({.ApplicationId = std::to_string(port), .Server = "127.0.0.1"}, Name,
                              std::move(connected));
    }
    // `round` is the round for which the client starts, counted from 0.
    void Start(Lockstep::RunMode mode = Lockstep::RunMode::Multiplayer, int round = 0) {
        auto config = std::make_shared<Lockstep::Testing::Config>();
        config->RoundCount = round;
        config->Seed = 9;
        config->Length = 100;
        Lockstep::StartParameters parameters;
        parameters.RuntimeConfig = config;
        parameters.GameMode = mode;
        parameters.NetworkClient = Client.Match();
        Runs.Start(Name, parameters);
    }
    // Begins a round as the game does: gives its configuration to the frame, then sends the player's data.
    void Play(int round) {
        if (round > 0) {
            Lockstep::Testing::Config next;
            next.RoundCount = round;
            next.Length = 100;
            Game->BeginRound(next);
        }
        Lockstep::Testing::Player player;
        for (const int local : Game->LocalPlayers()) Game->SendPlayerData(local, player);
    }
    void Update(std::chrono::nanoseconds elapsed) {
        if (Client.IsConnected()) Client.Service();
        Runs.Update(elapsed);
        if (Game) ledger_.Compare(Name, *Game->VerifiedFrame());
    }
    const Lockstep::Testing::Frame& Verified() const {
        return static_cast<const Lockstep::Testing::Frame&>(*Game->VerifiedFrame());
    }
    int Tick() const { return Game ? Game->VerifiedFrame()->Number() : 0; }
    bool IsInRoomWith(int players) const {
        return Client.CurrentRoom() && Client.CurrentRoom()->PlayerCount == players;
    }

    const std::string Name;
    RoomClient Client;
    std::vector<std::string> Ends;
    std::vector<RoomError> Errors;
    std::vector<std::string> Lines;
    Lockstep::Game* Game = nullptr;
    int Starts = 0;

private:
    Lockstep::Testing::Definition definition_;
    Lockstep::AssetDatabase assets_;
    Ledger& ledger_;
    std::mt19937 random_;

public:
    // Declared last, so it is destroyed first: its destructor calls functions that use the other members.
    Lockstep::Runners Runs{definition_, assets_,
                           [this](Lockstep::LogLevel, std::string_view line) { Lines.emplace_back(line); }};
};

}  // namespace Varnis::Rooms::Testing

#pragma once

#include "framework/rooms/server/Host.h"
#include "framework/rooms/wire/Snapshots.h"
#include "platform/lockstep/run/Game.h"
#include "tests/platform/lockstep/TestGame.h"

namespace Varnis::Rooms::Testing {

// Computes the match along with the players.
class Judge final : public Referee {
public:
    Judge() {
        auto simulation = std::make_shared<Lockstep::SimulationConfig>();
        simulation->Guid = Lockstep::SimulationConfig::Default;
        simulation->EntityCapacity = 50;
        assets_.Add(simulation);
        Lockstep::Testing::Config config;
        config.Seed = 9;
        config.Length = 100;
        Lockstep::BitStream stream;
        definition_.WriteConfig(stream, config);
        start_.Schema = definition_.Schema();
        start_.Config = stream.ToBytes();
        game_ = std::make_unique<Lockstep::Game>(definition_, config, nullptr, assets_, 30, 0, silence_);
        game_->Initialize();
    }
    const Lockstep::StartData& Start() const override { return start_; }
    int PeopleCount() const override { return 1; }
    bool Knows(std::string_view) const override { return true; }
    bool Correct(std::string_view, Lockstep::PlayerData&) override { return true; }
    void OnTick(const Lockstep::ConfirmedTick& tick) override {
        game_->Simulate(tick);
        game_->DeliverEvents(events_, false);
        if (tick.Number % 30 == 0) checksum_ = {"the judge", tick.Number, game_->VerifiedFrame()->Checksum()};
    }
    std::shared_ptr<const Lockstep::Relay::Snapshot> FindSnapshot() override {
        std::vector<std::uint8_t> bytes;
        game_->VerifiedFrame()->Snapshot(bytes);
        return std::make_shared<Lockstep::Relay::Snapshot>(
            Lockstep::Relay::Snapshot{game_->VerifiedFrame()->Number(), PackSnapshot(bytes)});
    }
    std::optional<FrameChecksum> TakeChecksum() override { return std::exchange(checksum_, std::nullopt); }

    static HostSettings ForAll() {
        return {.FindReferee = [](const std::string&, auto answer) { answer(std::make_shared<Judge>()); }};
    }

private:
    const Lockstep::Testing::Definition definition_;
    const Lockstep::LogSink silence_ = [](Lockstep::LogLevel, std::string_view) {};
    Lockstep::AssetDatabase assets_;
    Lockstep::ViewEvents events_{silence_};
    Lockstep::StartData start_;
    std::unique_ptr<Lockstep::Game> game_;
    std::optional<FrameChecksum> checksum_;
};

}  // namespace Varnis::Rooms::Testing

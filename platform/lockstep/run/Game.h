#pragma once

#include "base/events/Event.h"
#include "platform/lockstep/commands/CommandBase.h"
#include "platform/lockstep/events/ViewEvents.h"
#include "platform/lockstep/frame/GameDefinition.h"
#include "platform/lockstep/numbers/FixedVector3.h"
#include "platform/lockstep/run/RecycledQueue.h"
#include "platform/lockstep/run/Transport.h"

namespace Lockstep {

// A match as one client computes it, tick by tick. It knows no clock and no other clients: Runner feeds it.
//
// The view reads frames and never writes them. Inputs, player data and commands go out to all clients and
// take effect in a later tick, the same for all.
class Game {
public:
    // `players` has a bit for each player of this client.
    Game(const GameDefinition& definition, const RuntimeConfigBase& config,
         std::shared_ptr<const AssetDatabase> dynamicAssets, const AssetDatabase& assets, int ticksPerSecond,
         std::uint32_t players, const LogSink& log);
    ~Game();
    Game(const Game&) = delete;
    Game& operator=(const Game&) = delete;

    // --- For the view ---
    // The frame after the last tick whose inputs are all confirmed.
    const FrameBase* VerifiedFrame() const noexcept { return frame_.get(); }
    // What this client's players see. In a match with others, this frame is ahead of the verified one by the
    // ticks for which this client's inputs are on the way. In those ticks the last inputs of all other
    // players hold, and nothing else happens that comes from outside. In other runs it is the verified frame.
    const FrameBase* PredictedFrame() const noexcept {
        return predicted_ && predicted_->Number() > frame_->Number() ? predicted_.get() : frame_.get();
    }
    // How much of the time to the next tick has passed, from 0 to 1. For smooth motion, the view shows things
    // at this share of the way from the last tick but one to the newest one.
    float TickShare() const noexcept { return tickShare_; }
    // Raised before each tick is computed, with the frame so far and the number of the newest tick on the
    // way. After a correction, the ticks are computed again, and this tells where things really were.
    Varnis::Event<const FrameBase&, int> Passing;
    const std::vector<int>& LocalPlayers() const noexcept { return localPlayers_; }

    // Sends what the player brings into the round, with the newest configuration, see BeginRound.
    void SendPlayerData(int player, RuntimePlayerBase& data);
    void SendCommand(int player, CommandBase& command);
    // Announces the next round to the other clients, and to this client's view, which reads the new
    // configuration at once. The rules get the configuration and its map in the same tick on all clients: the
    // first in which no round is played, some player's data for the next round are there, and most players
    // have announced the same configuration. After 15 seconds, the most frequent one is enough.
    void BeginRound(const RuntimeConfigBase& next);
    // Has no effect: everything is predicted, however far away it is.
    void SetPredictionArea(const FixedVector3& center, Fixed radius) noexcept {
        predictionCenter_ = center;
        predictionRadius_ = radius;
    }
    const FixedVector3& PredictionCenter() const noexcept { return predictionCenter_; }
    Fixed PredictionRadius() const noexcept { return predictionRadius_; }

    // --- For Runner ---
    void SetTransport(Transport* transport) noexcept { transport_ = transport; }
    void SetTickShare(float share) noexcept { tickShare_ = share; }
    // Starts a match from its beginning. A run that goes on from a snapshot calls Load instead.
    void Initialize() { frame_->InitializeSystems(); }
    void Load(std::span<const std::uint8_t> snapshot);
    // Whether the tick begins a round that this client's view does not know yet.
    bool IsAheadOfView(const ConfirmedTick& tick) const;
    void Simulate(const ConfirmedTick& tick);
    // Calls the listeners for the events of the last tick. Stops when one of them ends the run, which sets
    // `ended`.
    void DeliverEvents(const ViewEvents& events, const bool& ended);
    void BeginPrediction();
    // Keeps this client's inputs for a coming tick, for Predict.
    void ExpectInputs(int tick, std::span<const PlayerInput> inputs);
    // Computes the predicted frame anew when the verified one has changed, otherwise only what is missing.
    void Predict(const ViewEvents& events, const bool& ended);
    FrameBase& Frame() noexcept { return *frame_; }

private:
    struct ExpectedTick {
        int Number = 0;
        std::vector<PlayerInput> Inputs;
    };

    void SetNewestConfig(const RuntimeConfigBase& config);
    // Null when these are no configuration.
    std::unique_ptr<RuntimeConfigBase> ReadConfig(std::span<const std::uint8_t> bytes) const;
    bool IsForNextRound(std::span<const std::uint8_t> config) const;
    // Keeps the announcements and player data for the next round that came with this tick.
    void RememberNextRound(const ConfirmedTick& tick);
    // The configuration of the round that begins with this tick, or null.
    std::unique_ptr<RuntimeConfigBase> FindNextRound(const ConfirmedTick& tick) const;
    void SetPlayerData(int player, std::span<const std::uint8_t> data);
    void Warn(int player, std::string_view what) const;
    void TakeRound(const RuntimeConfigBase& next);
    void AnnounceRound(std::shared_ptr<const RuntimeConfigBase> next);
    // The last tick for which this client's inputs are on their way.
    int NewestExpected() const noexcept {
        return expected_.IsEmpty() ? 0 : expected_[expected_.Count() - 1].Number;
    }
    void PredictTick(std::span<const PlayerInput> inputs);
    bool IsNews(const EventBase& event);

    const GameDefinition& definition_;
    const LogSink& log_;
    SystemList systems_;
    EventPool events_;
    CommandFactory commands_;
    std::unique_ptr<const SimulationConfig> defaultSimulation_;
    std::unique_ptr<FrameBase> frame_;
    // Null as long as nothing is predicted. This frame logs nothing, since the verified one logs the same
    // errors.
    std::unique_ptr<FrameBase> predicted_;
    const LogSink silence_ = [](LogLevel, std::string_view) {};
    int predictedFrom_ = -1;  // the number of the verified frame from which predicted_ was copied
    RecycledQueue<ExpectedTick> expected_;
    std::vector<EventBase*> predictedEvents_;
    std::vector<EventKey> heard_;  // events that AtOnce has given, of ticks that are not verified yet
    std::vector<int> localPlayers_;
    std::vector<std::unique_ptr<CommandBase>> running_;
    std::vector<EventBase*> delivered_;
    std::vector<std::uint8_t> newestConfig_;
    int newestRound_ = 0;
    Transport* transport_ = nullptr;
    float tickShare_ = 1;
    FixedVector3 predictionCenter_;
    Fixed predictionRadius_;
};

}  // namespace Lockstep

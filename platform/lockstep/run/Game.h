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
// The view reads frames and never writes them. What it has to say goes out to all clients and comes back with
// a tick: inputs, player data, commands.
class Game {
public:
    // `players` are this client's, a bit each.
    Game(const GameDefinition& definition, const RuntimeConfigBase& config,
         std::shared_ptr<const AssetDatabase> dynamicAssets, const AssetDatabase& assets, int ticksPerSecond,
         std::uint32_t players, const LogSink& log);
    ~Game();
    Game(const Game&) = delete;
    Game& operator=(const Game&) = delete;

    // --- For the view ---
    // The last tick whose inputs are all confirmed.
    const FrameBase* VerifiedFrame() const noexcept { return frame_.get(); }
    // What this client's players see. In a match with others it runs ahead of the verified one, by the ticks
    // for which their inputs are on the way: there the last inputs of all others hold, and nothing else
    // happens that comes from outside. Otherwise it is the same frame.
    const FrameBase* PredictedFrame() const noexcept {
        return predicted_ && predicted_->Number() > frame_->Number() ? predicted_.get() : frame_.get();
    }
    // How much of the time to the next tick has passed, from 0 to 1. Smooth pictures lie so far between the
    // last tick but one and the newest one.
    float TickShare() const noexcept { return tickShare_; }
    // Each frame on the way to the newest one, before the tick that follows it, and the number of that newest
    // one. After a correction, this tells where things really were.
    Varnis::Event<const FrameBase&, int> Passing;
    const std::vector<int>& LocalPlayers() const noexcept { return localPlayers_; }

    // What this player brings into the round. With it goes the newest configuration, see BeginRound.
    void SendPlayerData(int player, RuntimePlayerBase& data);
    void SendCommand(int player, CommandBase& command);
    // Announces the next round, to the others as well. The view reads its configuration at once. The rules
    // get it, and its map, in the first tick in which there are player data for that round, no round is
    // played, and most players have announced the same one: in the same tick everywhere. Nobody waits for
    // ever until most agree.
    void BeginRound(const RuntimeConfigBase& next);
    // What is near enough to be predicted. It has no effect: that is always everything.
    void SetPredictionArea(const FixedVector3& center, Fixed radius) noexcept {
        predictionCenter_ = center;
        predictionRadius_ = radius;
    }
    const FixedVector3& PredictionCenter() const noexcept { return predictionCenter_; }
    Fixed PredictionRadius() const noexcept { return predictionRadius_; }

    // --- For whoever runs it ---
    void SetTransport(Transport* transport) noexcept { transport_ = transport; }
    void SetTickShare(float share) noexcept { tickShare_ = share; }
    // The first start of a match. One that begins with a snapshot is loaded instead.
    void Initialize() { frame_->InitializeSystems(); }
    void Load(std::span<const std::uint8_t> snapshot);
    // Whether the tick begins a round that this client's view does not know yet.
    bool IsAheadOfView(const ConfirmedTick& tick) const;
    void Simulate(const ConfirmedTick& tick);
    // Hands the events of the last tick out. Stops when a handler ends the game.
    void DeliverEvents(const ViewEvents& events, const bool& ended);
    void BeginPrediction();
    // This client's inputs for a tick that is still to come.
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
    // Keeps what came with this tick for the next round, as long as that does not begin.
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
    // Null as long as nothing is predicted. What goes wrong in it is logged once, by the verified frame.
    std::unique_ptr<FrameBase> predicted_;
    const LogSink silence_ = [](LogLevel, std::string_view) {};
    int predictedFrom_ = -1;  // the verified frame that it was made from
    RecycledQueue<ExpectedTick> expected_;
    std::vector<EventBase*> predictedEvents_;
    std::vector<EventKey> heard_;  // of ticks that are still to be verified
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

#pragma once

#include <chrono>
#include <memory>
#include <string>
#include <vector>

#include "platform/lockstep/run/Callbacks.h"
#include "platform/lockstep/run/Game.h"
#include "platform/lockstep/run/InputClock.h"
#include "platform/lockstep/run/RecycledQueue.h"
#include "platform/lockstep/run/Relay.h"

namespace Lockstep {

enum class RunMode { Multiplayer = 0, Local = 1, Replay = 2, Spectating = 3 };

struct SessionConfig {
    int TicksPerSecond = 30;
};

struct StartParameters {
    std::shared_ptr<const RuntimeConfigBase> RuntimeConfig;
    SessionConfig DeterministicConfig;
    std::shared_ptr<const std::vector<std::uint8_t>> ReplayProvider;  // what Runner::Recording gave
    RunMode GameMode = RunMode::Local;
    // To go on from a snapshot: the number of its frame, and its bytes. A client that comes back into a match
    // passes the last frame that it has, and gets the ticks since then from the others.
    int InitialFrame = 0;
    std::vector<std::uint8_t> FrameData;
    std::string RunnerId;
    int PlayerCount = MaxPlayers;  // how many can play
    int LocalPlayerCount = 1;      // how many of them play on this device
    int RecordingFlags = 0;        // anything but 0 records the run
    std::shared_ptr<Transport> NetworkClient;
    std::shared_ptr<const AssetDatabase> InitialDynamicAssets;
    float StartGameTimeoutInSeconds = 10;

    // The fields from here on have no effect on the run.
    int QuitBehaviour = 0;
    std::shared_ptr<void> ResourceManagerOverride;
    std::shared_ptr<void> InstantReplayConfig;
    int HeapExtraCount = 0;
    bool IsRejoin = false;
};

// What all runs of a client share. It has to outlive the runs.
struct RunnerServices {
    const GameDefinition& Definition;
    const AssetDatabase& Assets;
    LogSink Log;
    RunCallbacks Callbacks{};
    ViewEvents Events{Log};
};

// One run: it polls the view for inputs, exchanges them with the other clients, and lets the game compute the
// confirmed ticks. In a match with others, players see at once what they do: the game predicts the ticks for
// which inputs are on their way.
class Runner : private TransportListener {
public:
    Runner(RunnerServices& services, std::string client, StartParameters parameters);
    ~Runner() override;

    // Null until the run has started.
    Lockstep::Game* Game() const noexcept { return game_.get(); }
    const StartParameters& Parameters() const noexcept { return parameters_; }
    bool HasEnded() const noexcept { return ended_; }
    // All that happened so far, for StartParameters::ReplayProvider. Empty unless the run is recorded. A
    // replay ends with the first tick in which this client computes another frame.
    std::span<const std::uint8_t> Recording() const noexcept { return recording_.Written(); }

    // Computes at most one second of the match. Further ticks wait for the next call.
    void Update(std::chrono::nanoseconds elapsed);
    // Ends the run at once, also from inside a handler. Its game stays readable until Runners::Update is
    // done.
    void Shutdown();

private:
    void OnStarted(std::uint32_t players, const StartData& start) override;
    void OnTick(const ConfirmedTick& tick) override;
    void OnChecksum(const ClientChecksum& checksum) override;
    void OnClosed(std::string_view reason) override;

    StartData MakeStartData() const;
    void SendInputs(int tick);
    void Simulate();
    void CompareChecksums();

    RunnerServices& services_;
    const std::string client_;
    const StartParameters parameters_;
    std::unique_ptr<Relay> ownRelay_;
    std::shared_ptr<Transport> transport_;
    std::unique_ptr<Lockstep::Game> game_;
    bool ended_ = false;

    InputClock clock_;
    std::chrono::nanoseconds waited_{0};  // for the start, and later for the view
    bool waitsForView_ = false;
    int ticksPerSecond_ = 30;
    int ticksLeft_ = 0;  // how many ticks this update may still compute
    int newestTick_ = 0;
    RecycledQueue<ConfirmedTick> ticks_;
    std::vector<PlayerInput> inputs_;
    BitStream inputStream_;
    BitStream recording_;

    RecycledQueue<std::pair<int, std::uint64_t>> ownChecksums_;
    std::vector<ClientChecksum> checksums_;
    bool reportedDifference_ = false;
};

// The runs of one client. They know nothing of each other.
class Runners {
public:
    Runners(const GameDefinition& definition, const AssetDatabase& assets, LogSink log);
    ~Runners();

    Runner& Start(std::string client, StartParameters parameters);
    // The oldest run that has not ended, or null.
    Runner* Default() const noexcept;
    void ShutdownAll();
    // Updates all runs and destroys those that have ended. The main loop calls it.
    void Update(std::chrono::nanoseconds elapsed);

    RunCallbacks& Callbacks() noexcept { return services_.Callbacks; }
    ViewEvents& Events() noexcept { return services_.Events; }

private:
    RunnerServices services_;
    std::vector<std::unique_ptr<Runner>> runners_;
};

}  // namespace Lockstep

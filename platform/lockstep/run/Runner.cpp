#include "platform/lockstep/run/Runner.h"

#include <algorithm>

#include "platform/lockstep/run/Replay.h"

namespace Lockstep {
namespace {

// How long the simulation waits for its own view before it begins the next round.
constexpr std::chrono::seconds PatienceForView{30};
constexpr std::size_t KeptChecksums = 64;

}  // namespace

void InputPoll::SetBytes(std::span<const std::uint8_t> bytes, InputFlags flags) {
    if (bytes.size() > MaxInputSize) throw std::length_error("an input is too long");
    Input.Player = static_cast<std::uint8_t>(Player);
    Input.Flags = flags;
    Input.Size = static_cast<std::uint8_t>(bytes.size());
    std::copy(bytes.begin(), bytes.end(), Input.Data.begin());
    IsSet = true;
}

Runner::Runner(RunnerServices& services, std::string client, StartParameters parameters)
    : services_(services),
      client_(std::move(client)),
      parameters_(std::move(parameters)),
      transport_(parameters_.NetworkClient) {
    if (parameters_.GameMode == RunMode::Replay) {
        if (!parameters_.ReplayProvider) throw std::invalid_argument("a replay needs a recording");
        transport_ = std::make_shared<ReplayTransport>(parameters_.ReplayProvider);
    } else if (!parameters_.RuntimeConfig) {
        throw std::invalid_argument("a run needs a configuration");
    }
    if (parameters_.GameMode == RunMode::Local) {
        ownRelay_ = std::make_unique<Relay>();
        transport_ = ownRelay_->Connect();
    }
    if (!transport_) throw std::invalid_argument("a run with others needs a network client");
    const bool plays = parameters_.GameMode == RunMode::Multiplayer || parameters_.GameMode == RunMode::Local;
    transport_->Join(client_, plays ? std::max(parameters_.LocalPlayerCount, 0) : 0,
                     parameters_.GameMode == RunMode::Replay ? StartData{} : MakeStartData());
}

Runner::~Runner() {
    Shutdown();
}

StartData Runner::MakeStartData() const {
    StartData start;
    start.Schema = services_.Definition.Schema();
    start.Data = services_.Assets.Digest;
    start.TicksPerSecond = parameters_.DeterministicConfig.TicksPerSecond;
    start.PlayerCount = parameters_.PlayerCount;
    start.Frame = parameters_.InitialFrame;
    start.Snapshot = parameters_.FrameData;
    BitStream stream;
    services_.Definition.WriteConfig(stream, *parameters_.RuntimeConfig);
    start.Config = stream.ToBytes();
    // A local run uses the assets as they are. Only a recording needs their bytes.
    if (parameters_.GameMode != RunMode::Local || parameters_.RecordingFlags != 0) {
        stream.Clear();
        services_.Definition.WriteAssets(stream, parameters_.InitialDynamicAssets.get());
        start.Assets = stream.ToBytes();
    }
    return start;
}

void Runner::OnStarted(std::uint32_t players, const StartData& start) {
    const GameDefinition& definition = services_.Definition;
    const bool hasLead = parameters_.GameMode == RunMode::Multiplayer && players != 0;
    try {
        if (start.Schema != definition.Schema()) throw std::invalid_argument("another version of the game");
        if (start.Data != services_.Assets.Digest) throw std::invalid_argument("other data of the game");
        if (start.TicksPerSecond < 1 || start.TicksPerSecond > 1000)
            throw std::invalid_argument("a broken start");
        BitStream configStream(start.Config);
        const std::unique_ptr<RuntimeConfigBase> config = definition.ReadConfig(configStream);
        std::shared_ptr<const AssetDatabase> assets = parameters_.InitialDynamicAssets;
        if (!start.Assets.empty()) {
            BitStream assetStream(start.Assets);
            assets = definition.ReadAssets(assetStream);
        }
        ticksPerSecond_ = start.TicksPerSecond;
        auto game = std::make_unique<Lockstep::Game>(definition, *config, std::move(assets), services_.Assets,
                                                     ticksPerSecond_, players, services_.Log);
        if (!start.Snapshot.empty())
            game->Load(start.Snapshot);
        else if (start.Frame > 0)
            game->Load(parameters_.FrameData);
        else
            game->Initialize();
        if (game->Frame().Number() != start.Frame) throw std::invalid_argument("a snapshot of another tick");
        if (hasLead) game->BeginPrediction();
        // A client that comes back may bring the configuration of the next round.
        if (parameters_.RuntimeConfig && parameters_.RuntimeConfig->Round() > game->Frame().Config().Round())
            game->BeginRound(*parameters_.RuntimeConfig);
        game->SetTransport(transport_.get());
        game_ = std::move(game);
    } catch (const std::exception& exception) {
        return OnClosed(exception.what());
    }
    newestTick_ = start.Frame;
    clock_.Begin(start.Frame, ticksPerSecond_, hasLead);
    if (parameters_.RecordingFlags != 0) {
        StartData copy = start;
        if (copy.Frame > 0 && copy.Snapshot.empty()) copy.Snapshot = parameters_.FrameData;
        copy.Serialize(recording_);
    }
    services_.Callbacks.GameStarted.CallEach(LogListenerErrors{services_.Log}, *game_);
}

void Runner::OnTick(const ConfirmedTick& tick) {
    if (!game_ || tick.Number != newestTick_ + 1) return OnClosed("a tick is missing");
    newestTick_ = tick.Number;
    clock_.OnArrival(tick.Arrival);
    ticks_.Push() = tick;
}

void Runner::OnClosed(std::string_view reason) {
    if (ended_) return;
    services_.Log(LogLevel::Warning, "the run has ended: " + std::string(reason));
    services_.Callbacks.Closed.CallEach(LogListenerErrors{services_.Log}, reason);
    Shutdown();
}

void Runner::Shutdown() {
    if (std::exchange(ended_, true)) return;
    if (game_) {
        game_->SetTransport(nullptr);
        services_.Callbacks.GameDestroyed.CallEach(LogListenerErrors{services_.Log}, *game_);
    }
    transport_->Leave();
}

void Runner::Update(std::chrono::nanoseconds elapsed) {
    if (ended_) return;
    transport_->Poll(*this);
    if (ended_) return;
    waited_ = game_ && !waitsForView_ ? std::chrono::nanoseconds(0) : waited_ + elapsed;
    waitsForView_ = false;
    if (!game_) {
        const std::chrono::duration<float> patience(parameters_.StartGameTimeoutInSeconds);
        if (waited_ > patience) OnClosed("nobody started it");
        return;
    }
    clock_.Pass(elapsed);
    ticksLeft_ = ticksPerSecond_;
    while (!ended_) {
        const std::optional<int> tick = clock_.Next(newestTick_);
        if (!tick) break;
        SendInputs(*tick);
        transport_->Poll(*this);
        Simulate();
    }
    if (!ended_) Simulate();
    // While confirmed ticks wait, a prediction would begin from a frame that is too old.
    if (!ended_ && ticks_.IsEmpty()) game_->Predict(services_.Events, ended_);
    game_->SetTickShare(clock_.Share());
}

void Runner::SendInputs(int tick) {
    inputs_.clear();
    for (const int player : game_->LocalPlayers()) {
        InputPoll poll{*game_, player, tick, inputStream_, {}, false};
        services_.Callbacks.PollInput.CallEach(LogListenerErrors{services_.Log}, poll);
        if (ended_) return;
        if (poll.IsSet) inputs_.push_back(poll.Input);
    }
    transport_->SendInputs(tick, inputs_);
    game_->ExpectInputs(tick, inputs_);
}

void Runner::Simulate() {
    for (; !ended_ && ticksLeft_ > 0 && !ticks_.IsEmpty(); --ticksLeft_) {
        ConfirmedTick& tick = ticks_.Front();
        if (game_->IsAheadOfView(tick) && waited_ < PatienceForView) {
            waitsForView_ = true;
            return;
        }
        if (parameters_.RecordingFlags != 0) tick.Serialize(recording_);
        game_->Simulate(tick);
        ticks_.Pop();

        const FrameBase& frame = *game_->VerifiedFrame();
        if (parameters_.RecordingFlags != 0) {
            std::uint64_t checksum = frame.Checksum();
            recording_.Serialize(checksum);
        }
        // A recording has the checksum of each tick.
        const int interval = parameters_.GameMode == RunMode::Replay ? 1 : ticksPerSecond_;
        const bool isDue = frame.Number() % interval == 0;
        if (isDue && parameters_.GameMode != RunMode::Local) {
            if (ownChecksums_.Count() == KeptChecksums) ownChecksums_.Pop();
            ownChecksums_.Push() = {frame.Number(), frame.Checksum()};
        }
        CompareChecksums();
        services_.Callbacks.TickVerified.CallEach(LogListenerErrors{services_.Log}, *game_);
        game_->DeliverEvents(services_.Events, ended_);
    }
}

void Runner::OnChecksum(const ClientChecksum& checksum) {
    checksums_.push_back(checksum);
}

void Runner::CompareChecksums() {
    const FrameBase& frame = *game_->VerifiedFrame();
    std::erase_if(checksums_, [&](const ClientChecksum& received) {
        if (received.Tick > frame.Number()) return false;
        for (std::size_t i = 0; i < ownChecksums_.Count(); ++i) {
            const auto& [tick, checksum] = ownChecksums_[i];
            if (tick != received.Tick || checksum == received.Checksum || reportedDifference_) continue;
            reportedDifference_ = true;
            const std::string place = "tick " + std::to_string(tick);
            if (parameters_.GameMode == RunMode::Replay) {
                OnClosed(place + " differs from the recording");
                continue;
            }
            services_.Log(LogLevel::Error, place + ": " + received.Client + " computed another frame");
            services_.Definition.OnChecksumsDiffer(frame, tick, received.Client);
        }
        return true;
    });
}

Runners::Runners(const GameDefinition& definition, const AssetDatabase& assets, LogSink log)
    : services_{definition, assets, std::move(log)} {}

Runners::~Runners() {
    ShutdownAll();
}

Runner& Runners::Start(std::string client, StartParameters parameters) {
    return *runners_.emplace_back(
        std::make_unique<Runner>(services_, std::move(client), std::move(parameters)));
}

Runner* Runners::Default() const noexcept {
    for (const auto& runner : runners_)
        if (!runner->HasEnded()) return runner.get();
    return nullptr;
}

void Runners::ShutdownAll() {
    for (std::size_t i = 0; i < runners_.size(); ++i) runners_[i]->Shutdown();
}

void Runners::Update(std::chrono::nanoseconds elapsed) {
    // By index, since handlers may start other runs meanwhile.
    for (std::size_t i = 0; i < runners_.size(); ++i) runners_[i]->Update(elapsed);
    std::erase_if(runners_, [](const auto& runner) { return runner->HasEnded(); });
}

}  // namespace Lockstep

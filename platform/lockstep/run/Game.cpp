/*
 * Runs a game from confirmed ticks and, if wanted, predicts ahead of them. Simulate advances the
 * verified frame, and DeliverEvents hands its events to the view. Predict copies that frame and
 * goes on with the inputs from ExpectInputs; both do nothing before BeginPrediction. The two
 * frames share the systems and the event pool, and heard_ keeps the view from getting an event at
 * once twice. A new round is announced by BeginRound, chosen in FindNextRound and taken over in
 * TakeRound.
 */
#include "platform/lockstep/run/Game.h"

#include <algorithm>

namespace Lockstep {
namespace {

// In seconds. How long a client that is ready for the next round waits until most agree on it. The others may
// still look at the results of the last one.
constexpr int PatienceForRound = 15;

}  // namespace

Game::Game(const GameDefinition& definition, const RuntimeConfigBase& config,
           std::shared_ptr<const AssetDatabase> dynamicAssets, const AssetDatabase& assets,
           int ticksPerSecond, std::uint32_t players, const LogSink& log)
    : definition_(definition), log_(log) {
    definition.AddCommands(commands_);
    const AssetGuid id = config.SimulationConfig ? config.SimulationConfig.Id : SimulationConfig::Default;
    // The cast gives null for a missing asset and for one of another type. Both lead to a default
    // configuration that the game itself owns.
    const auto* simulation = dynamic_cast<const SimulationConfig*>(assets.Find(id));
    if (!simulation) {
        defaultSimulation_ = std::make_unique<SimulationConfig>();
        simulation = defaultSimulation_.get();
    }
    // The systems come first because the frame is created with them.
    systems_ = definition.CreateSystems(config, *simulation);
    frame_ = definition.CreateFrame({definition, systems_, assets, *simulation, std::move(dynamicAssets),
                                     ticksPerSecond, log, events_, this},
                                    config);
    frame_->SetLocalPlayers(players);
    delivered_.reserve(UsualEvents);
    // Bit n stands for player n: a value of 5 means players 0 and 2.
    for (int player = 0; player < MaxPlayers; ++player)
        if (players >> player & 1) localPlayers_.push_back(player);
    SetNewestConfig(config);
}

Game::~Game() = default;

// Keeps the bytes and the round number in step: the bytes go out with player data, and the number
// tells whether the view or the frame is ahead.
void Game::SetNewestConfig(const RuntimeConfigBase& config) {
    BitStream stream;
    definition_.WriteConfig(stream, config);
    newestConfig_ = stream.ToBytes();
    newestRound_ = config.Round();
}

void Game::Load(std::span<const std::uint8_t> snapshot) {
    frame_->Load(snapshot);
    // The snapshot brings its own configuration, which may be of a later round than the one given
    // at the start.
    SetNewestConfig(frame_->Config());
}

// The newest configuration goes along so that the receivers can tell which round the data are for.
// Without a transport nothing is sent.
void Game::SendPlayerData(int player, RuntimePlayerBase& data) {
    BitStream stream;
    data.SerializeUserData(stream);
    if (transport_)
        transport_->SendPlayerData({static_cast<std::uint8_t>(player), stream.ToBytes(), newestConfig_});
}

void Game::SendCommand(int player, CommandBase& command) {
    BitStream stream;
    commands_.Write(stream, command);
    if (transport_) transport_->SendCommand({static_cast<std::uint8_t>(player), stream.ToBytes()});
}

void Game::BeginRound(const RuntimeConfigBase& next) {
    SetNewestConfig(next);
    // The frame may have reached that round before the view.
    if (newestRound_ <= frame_->Config().Round()) return;
    // Empty data mean that the player agrees on this configuration but is not yet ready.
    // FindNextRound counts the vote, but does not begin a round for it alone.
    for (const int player : localPlayers_)
        if (transport_) transport_->SendPlayerData({static_cast<std::uint8_t>(player), {}, newestConfig_});
    // The view reads what the rules will have: TakeRound leaves some fields as they were.
    std::unique_ptr<RuntimeConfigBase> announced = definition_.CopyConfig(frame_->Config());
    announced->TakeRound(next);
    AnnounceRound(std::move(announced));
}

void Game::AnnounceRound(std::shared_ptr<const RuntimeConfigBase> next) {
    // The predicted frame gets its copy first, since the next line moves the pointer away.
    if (predicted_) predicted_->AnnounceRound(next);
    frame_->AnnounceRound(std::move(next));
}

void Game::TakeRound(const RuntimeConfigBase& next) {
    FrameBase& frame = *frame_;
    // Copied before the frame changes, so that the announced configuration can be applied to the
    // same starting point and compared with the real outcome.
    const std::unique_ptr<RuntimeConfigBase> own = definition_.CopyConfig(frame.Config());
    frame.TakeRound(next);
    const int round = frame.Config().Round();
    // Only comparable if this client announced the very round that now begins.
    if (const auto announced = ReadConfig(newestConfig_); announced && newestRound_ == round) {
        own->TakeRound(*announced);
        const std::string difference = definition_.DifferenceOf(*own, frame.Config());
        if (!difference.empty())
            log_(LogLevel::Warning, "round " + std::to_string(round) +
                                        " is not the one that this client announced: " + difference);
    }
    // The frame has caught up with the view, so nothing is left to announce. If the view is
    // already a round further, its announcement stays.
    if (round >= newestRound_) AnnounceRound(nullptr);
}

// Returns null for bytes that are too long or that throw while being read, so callers need no
// handling of their own.
std::unique_ptr<RuntimeConfigBase> Game::ReadConfig(std::span<const std::uint8_t> bytes) const {
    if (bytes.size() > LongestPart) return nullptr;
    try {
        BitStream stream(bytes);
        return definition_.ReadConfig(stream);
    } catch (const std::exception&) {
        return nullptr;
    }
}

bool Game::IsForNextRound(std::span<const std::uint8_t> bytes) const {
    const std::unique_ptr<RuntimeConfigBase> config = ReadConfig(bytes);
    return config && config->Round() == frame_->Config().Round() + 1;
}

// Decides from the verified frame and the tick alone, not from what this client announced, so that
// clients with the same state choose the same round. Null means that no round begins in this tick.
std::unique_ptr<RuntimeConfigBase> Game::FindNextRound(const ConfirmedTick& tick) const {
    if (!frame_->IsBetweenRounds()) return nullptr;
    std::array<std::span<const std::uint8_t>, MaxPlayers> announced;
    bool isWanted = false, isLate = false;
    for (int player = 0; player < MaxPlayers; ++player) {
        const FrameBase::NextRound& known = frame_->NextRounds()[static_cast<std::size_t>(player)];
        announced[static_cast<std::size_t>(player)] = known.Config;
        // A vote without data is counted below, but makes nobody wait.
        if (known.Data.empty()) continue;
        isWanted = true;
        // At 20 ticks per second, 15 seconds are 300 ticks after the player's first data.
        isLate |= frame_->Number() - known.Since >= PatienceForRound * frame_->Context().TicksPerSecond;
    }
    for (const PlayerData& data : tick.Data) {
        if (data.Player >= MaxPlayers || !IsForNextRound(data.Config)) continue;
        // What comes with this tick replaces the player's earlier vote.
        announced[data.Player] = data.Config;
        isWanted |= !data.Data.empty();
    }
    if (!isWanted) return nullptr;
    std::ptrdiff_t most = 0, there = 0;
    std::span<const std::uint8_t> ofMost;
    for (int player = 0; player < MaxPlayers; ++player) {
        const std::span<const std::uint8_t> config = announced[static_cast<std::size_t>(player)];
        there += frame_->IsPlayerConnected(player);
        // Counts the players whose bytes are exactly the same as this player's.
        const auto agree = std::ranges::count_if(
            announced, [&](const auto& other) { return std::ranges::equal(other, config); });
        // An empty vote cannot win. On a tie the lowest player number stays ahead.
        if (!config.empty() && agree > most) most = agree, ofMost = config;
    }
    // More than half of the connected players must agree: of 4, 2 are too few and 3 enough. Once
    // someone has waited too long, the largest group suffices.
    return 2 * most > there || isLate ? ReadConfig(ofMost) : nullptr;
}

// Stores votes and data in the frame, where FindNextRound sees them in later ticks and Simulate
// picks up the data when the round begins.
void Game::RememberNextRound(const ConfirmedTick& tick) {
    if (!frame_->IsBetweenRounds()) return;
    for (const PlayerData& data : tick.Data) {
        if (data.Player >= MaxPlayers || data.Data.size() > LongestPart || !IsForNextRound(data.Config))
            continue;
        FrameBase::NextRound& known = frame_->NextRounds()[data.Player];
        known.Config = data.Config;
        // A vote without data changes the configuration but keeps data that came earlier.
        if (data.Data.empty()) continue;
        // Only the first data start the wait; sending again does not restart it.
        if (known.Data.empty()) known.Since = frame_->Number();
        known.Data = data.Data;
    }
}

void Game::SetPlayerData(int player, std::span<const std::uint8_t> data) {
    try {
        // Thrown into the catch below, so that data too long and data unreadable end in the same
        // warning.
        if (player >= MaxPlayers || data.size() > LongestPart) throw std::out_of_range("too much data");
        frame_->SetPlayerData(player, data);
    } catch (const std::exception&) {
        Warn(player, "player data that nobody can read");
    }
}

// Tells before Simulate whether this tick would begin a round that the view has not announced.
// Without local players there is no view to wait for.
bool Game::IsAheadOfView(const ConfirmedTick& tick) const {
    if (localPlayers_.empty()) return false;
    const std::unique_ptr<RuntimeConfigBase> next = FindNextRound(tick);
    return next && next->Round() > newestRound_;
}

void Game::Warn(int player, std::string_view what) const {
    log_(LogLevel::Warning, "player " + std::to_string(player) + " sent " + std::string(what));
}

void Game::Simulate(const ConfirmedTick& tick) {
    FrameBase& frame = *frame_;
    Passing(frame, std::max(frame.Number() + 1, NewestExpected()));
    // Chosen before BeginTick and before NextRounds is emptied, as it reads both the tick number
    // and the stored votes. The result is an object of its own and survives both.
    const std::unique_ptr<RuntimeConfigBase> next = FindNextRound(tick);
    // Player data that come after the end of a round must not take effect: the others are on their way to the
    // next one.
    const bool isTooLate = !next && frame.IsRoundOver();
    if (!next) RememberNextRound(tick);
    frame.BeginTick();
    if (next) {
        // Taken out of the frame before the round begins, which leaves no old votes for the round
        // after. The stored data then count as data of the new round.
        const auto waiting = std::exchange(frame.NextRounds(), {});
        TakeRound(*next);
        for (int player = 0; player < MaxPlayers; ++player)
            if (const auto& data = waiting[static_cast<std::size_t>(player)].Data; !data.empty())
                SetPlayerData(player, data);
    }
    // Leaving is reported before joining, so a player with both bits set in one tick ends up
    // connected.
    for (int player = 0; player < MaxPlayers; ++player) {
        if (tick.Disconnected >> player & 1) frame.ReportConnection(player, false);
        if (tick.Connected >> player & 1) frame.ReportConnection(player, true);
    }
    // Broken data, commands and inputs are left out, by all clients alike.
    for (const PlayerData& data : tick.Data) {
        // Only warns: the data themselves are still used below.
        if (!ReadConfig(data.Config)) Warn(data.Player, "a configuration that nobody can read");
        if (data.Data.empty()) continue;
        if (!isTooLate)
            SetPlayerData(data.Player, data.Data);
        else if (!IsForNextRound(data.Config))
            Warn(data.Player, "data for a round that is over");
    }
    for (const PlayerCommand& sent : tick.Commands) {
        try {
            if (sent.Player >= MaxPlayers || sent.Command.size() > LongestPart)
                throw std::out_of_range("too long a command");
            BitStream stream(sent.Command);
            // The frame gets a bare pointer, so running_ must own the command until Update is
            // done. If Read throws, nothing was added.
            running_.push_back(commands_.Read(stream));
            frame.SetCommand(sent.Player, running_.back().get());
        } catch (const std::exception&) {
            Warn(sent.Player, "a command that nobody knows");
        }
    }
    for (const PlayerInput& input : tick.Inputs)
        if (input.Player < MaxPlayers) frame.SetInput(input.Player, input.Bytes(), input.Flags);

    frame.Update();
    // Only after Update, which may still use the commands.
    for (auto& command : running_) commands_.Return(std::move(command));
    running_.clear();
}

// A listener can end the run during the loop. The flag is a reference and is read again before
// each call; the remaining events then only go back to the pool.
void Game::DeliverEvents(const ViewEvents& events, const bool& ended) {
    // Leaves the frame an empty list, so the loop does not run over one that the frame adds to.
    delivered_.swap(frame_->Events());
    for (EventBase* const event : delivered_) {
        // Skips events that prediction has already delivered at once. Deliver below still gets
        // them.
        if (!ended && IsNews(*event)) events.DeliverAtOnce(*event);
        if (!ended) events.Deliver(*event);
        events_.Return(event);
    }
    delivered_.clear();
    // Prediction starts after the verified tick, so keys up to it cannot come again.
    std::erase_if(heard_, [&](const EventKey& key) { return key.Tick <= frame_->Number(); });
}

// Not a mere question: it records the key, so a second call for the same event returns false.
bool Game::IsNews(const EventBase& event) {
    if (!predicted_) return true;
    const EventKey key = event.Key();
    if (std::ranges::find(heard_, key) != heard_.end()) return false;
    heard_.push_back(key);
    return true;
}

void Game::BeginPrediction() {
    const FrameContext& context = frame_->Context();
    // Shares the systems and the event pool with the verified frame, but has a log of its own.
    predicted_ = definition_.CreateFrame({definition_, systems_, context.Assets, context.Simulation, nullptr,
                                          context.TicksPerSecond, silence_, events_, this},
                                         frame_->Config());
    predicted_->SetPredicted(true);
    std::uint32_t players = 0;
    for (const int player : localPlayers_) players |= 1u << player;
    predicted_->SetLocalPlayers(players);
    predictedEvents_.reserve(UsualEvents);
    heard_.reserve(UsualEvents);
}

// Ticks must come in rising order, as Predict drops them from the front and runs them in sequence.
void Game::ExpectInputs(int tick, std::span<const PlayerInput> inputs) {
    if (!predicted_) return;
    ExpectedTick& expected = expected_.Push();
    expected.Number = tick;
    expected.Inputs.assign(inputs.begin(), inputs.end());
}

void Game::Predict(const ViewEvents& events, const bool& ended) {
    if (!predicted_) return;
    const int verified = frame_->Number();
    while (!expected_.IsEmpty() && expected_.Front().Number <= verified) expected_.Pop();
    // Starts over only when a new tick has been verified. Otherwise the predicted frame continues
    // from where it stopped.
    if (predictedFrom_ != verified) predicted_->CopyFrom(*frame_);
    predictedFrom_ = verified;
    // With tick 10 verified and inputs for 12 and 14, this runs 11 without inputs, 12 with them,
    // 13 without and 14 with. Ticks predicted by an earlier call are passed over.
    for (std::size_t i = 0; i < expected_.Count(); ++i) {
        const ExpectedTick& expected = expected_[i];
        // No inputs were sent for ticks that the clock left out.
        while (predicted_->Number() < expected.Number - 1) PredictTick({});
        if (predicted_->Number() < expected.Number) PredictTick(expected.Inputs);
    }
    // Delivered only after all ticks have run, so that no listener acts in the middle of the
    // prediction.
    for (EventBase* const event : predictedEvents_) {
        if (!ended) events.DeliverAtOnce(*event);
        events_.Return(event);
    }
    predictedEvents_.clear();
}

void Game::PredictTick(std::span<const PlayerInput> inputs) {
    Passing(*predicted_, NewestExpected());
    predicted_->BeginTick();
    for (const PlayerInput& input : inputs) predicted_->SetInput(input.Player, input.Bytes(), input.Flags);
    predicted_->Update();
    for (EventBase* const event : predicted_->Events()) {
        // Synced events wait for the verified tick. They are tested first because IsNews would
        // record their keys, and DeliverEvents would then not deliver them at once.
        if (!event->IsSynced() && IsNews(*event))
            predictedEvents_.push_back(event);
        else
            events_.Return(event);
    }
    // Each event now belongs to predictedEvents_ or the pool, so the frame must not keep the
    // pointers.
    predicted_->Events().clear();
}

}  // namespace Lockstep

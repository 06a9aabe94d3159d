#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/lockstep/frame/FrameBase.h"

namespace Lockstep {

constexpr std::chrono::nanoseconds TickLength(int ticksPerSecond) noexcept {
    return std::chrono::nanoseconds(std::chrono::seconds(1)) / ticksPerSecond;
}

// What one player's device says in one tick.
struct PlayerInput {
    std::uint8_t Player = 0;
    InputFlags Flags = InputFlags::None;
    std::uint8_t Size = 0;
    std::array<std::uint8_t, MaxInputSize> Data{};

    std::span<const std::uint8_t> Bytes() const noexcept { return {Data.data(), Size}; }
    void Serialize(BitStream& stream);
};

// What a player brings into a round, with the newest configuration that the player's client knows.
struct PlayerData {
    std::uint8_t Player = 0;
    std::vector<std::uint8_t> Data;
    std::vector<std::uint8_t> Config;

    void Serialize(BitStream& stream);
};

struct PlayerCommand {
    std::uint8_t Player = 0;
    std::vector<std::uint8_t> Command;

    void Serialize(BitStream& stream);
};

// How a client's inputs arrive where ticks are confirmed. Its clock follows from this.
struct InputArrival {
    std::int32_t Tick = 0;   // the newest one for which inputs came; 0 for no news
    std::int32_t Early = 0;  // how long before the time of that tick, in microseconds
};

// All that comes into the simulation from outside in one tick, the same for all clients.
struct ConfirmedTick {
    std::int32_t Number = 0;  // the first one is 1
    std::vector<PlayerInput> Inputs;
    std::vector<PlayerData> Data;         // by player
    std::vector<PlayerCommand> Commands;  // at most one for each player
    std::uint32_t Connected = 0;          // who came, a bit each
    std::uint32_t Disconnected = 0;       // who left

    // For this client alone, and no part of a recording.
    bool WantsSnapshot = false;  // of the frame after this tick
    bool WantsChecksum = false;  // of the same, also between two that are sent anyway
    InputArrival Arrival;

    void Serialize(BitStream& stream);
};

// What a client computed, for the others to compare.
struct ClientChecksum {
    std::string Client;
    int Tick = 0;
    std::uint64_t Checksum = 0;
};

// What a run begins with, alike for all clients.
struct StartData {
    std::uint64_t Schema = 0;
    std::uint64_t Data = 0;  // AssetDatabase::Digest
    std::int32_t TicksPerSecond = 30;
    std::int32_t PlayerCount = MaxPlayers;
    std::vector<std::uint8_t> Config;
    std::vector<std::uint8_t> Assets;  // those made for this match
    // A run that goes on from a snapshot: the number of its frame, and its bytes.
    std::int32_t Frame = 0;
    std::vector<std::uint8_t> Snapshot;
    std::uint64_t Checksum = 0;  // which most clients gave for that frame; 0 when nobody did

    void Serialize(BitStream& stream);
};

// Why a match does not take a client in, as TransportListener::OnClosed tells it.
constexpr std::string_view OtherProgram = "the match is played with another version of the game";
constexpr std::string_view OtherData = "the match is played with other data of the game";

// Hears what a transport received, from within Transport::Poll.
class TransportListener {
public:
    virtual ~TransportListener() = default;

    // `players` are those of this client, a bit each. A client that joins a run that is under way gets a
    // snapshot, unless it still has that frame, and then the ticks after it.
    virtual void OnStarted(std::uint32_t players, const StartData& start) = 0;
    // In order and without a gap.
    virtual void OnTick(const ConfirmedTick& tick) = 0;
    virtual void OnChecksum(const ClientChecksum& checksum) = 0;
    // Nothing comes any more.
    virtual void OnClosed(std::string_view reason) = 0;
};

// Joins the clients of a match. Whatever stands behind it collects what the clients send, and tells all of
// them the same ticks. No call waits.
class Transport {
public:
    virtual ~Transport() = default;

    // With a number of own players; 0 to look on. The data of whoever joins first count for all. Joining once
    // more, also from within OnStarted, refuses the snapshot: the next one comes from another client. Whoever
    // has been in the match names the frame that he still has, and starts from there if it is not too old.
    virtual void Join(std::string_view client, int players, const StartData& start) = 0;
    // Once for each tick, also when there is nothing to tell. `tick` is the first that can still hear of it.
    virtual void SendInputs(int tick, std::span<const PlayerInput> inputs) = 0;
    virtual void SendPlayerData(const PlayerData& data) = 0;
    virtual void SendCommand(const PlayerCommand& command) = 0;
    virtual void SendChecksum(int tick, std::uint64_t checksum) = 0;
    // When a tick asked for it.
    virtual void SendSnapshot(int tick, std::span<const std::uint8_t> snapshot) = 0;
    virtual void Leave() = 0;

    virtual void Poll(TransportListener& listener) = 0;
};

}  // namespace Lockstep
